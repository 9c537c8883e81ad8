// The encrypted text files of the game: settings and progress on the device, and downloaded settings. One
// line of Base64 holds salt, initialisation vector and cipher text. The salt and a pass phrase give the key;
// each text gets its own salt and vector. Keeps honest players honest: who has the program can read the
// files. Any thread.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Encrypter {
 public:
  static constexpr int Keysize = 256;  // bits of key, salt and vector
  static constexpr int DerivationIterations = 14;

  // The phrase of this build (the setting PLOK_PASS_PHRASE). A build without one draws its own at the first
  // start and keeps it in the player's folder. Empty: neither could be had.
  static std::string PassPhrase();
  static std::vector<std::string> KeptPhrases();  // those in the player's folder
  static bool KeptPhraseIsOutOfReach();           // there is one, but it can't be read at the moment

  // All throw without a pass phrase.
  static std::string EncryptRijndael(std::string_view plainText, std::string_view passPhrase);
  // None for a text that is too short to hold a salt, which is logged. Throws for any other text that was not
  // encrypted with this phrase.
  static std::optional<std::string> DecryptRijndael(std::string_view cipherText, std::string_view passPhrase);
  static bool IsEncryptedFileContent(std::string_view fileContent, std::string_view passPhrase);
  static std::string Generate256BitsOfRandomEntropy();
};

// The same with the build's phrase, for those who are handed their way to encrypt.
class IEncrypter {
 public:
  virtual ~IEncrypter() = default;
  virtual std::string Encrypt(std::string_view text) = 0;
  virtual std::optional<std::string> Decrypt(std::string_view text) = 0;
};

// It also reads what was written with a phrase kept in the player's folder: by a build without the setting.
class RijandelEncrypter final : public IEncrypter {
 public:
  RijandelEncrypter() = default;
  explicit RijandelEncrypter(std::string passPhrase) : PassPhrase(std::move(passPhrase)) {}

  std::string Encrypt(std::string_view text) override { return Encrypter::EncryptRijndael(text, PassPhrase); }
  std::optional<std::string> Decrypt(std::string_view text) override;

 private:
  const std::string PassPhrase = Encrypter::PassPhrase();
  const std::vector<std::string> _keptPhrases = Encrypter::KeptPhrases();
};
