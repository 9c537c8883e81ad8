#include "data/Encrypter.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <filesystem>
#include <stdexcept>

#include "data/disk/Rijndael.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "framework/Base64.h"
#include "platform/Crypto.h"

namespace {

constexpr std::size_t Size = Encrypter::Keysize / 8;
static_assert(Size == Rijndael::BlockSize && Size == Rijndael::KeySize);

std::uint8_t* Bytes(std::string& s) { return reinterpret_cast<std::uint8_t*>(s.data()); }

void Add(std::uint8_t* block, const std::uint8_t* other) {
  for (std::size_t i = 0; i < Size; i++) block[i] ^= other[i];
}

Rijndael Cipher(std::string_view passPhrase, std::string_view salt) {
  if (passPhrase.empty()) throw std::runtime_error("there is no pass phrase");
  return Rijndael(Crypto::DeriveKey(passPhrase, salt, Encrypter::DerivationIterations, Size));
}

constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

// 32 letters and digits.
std::string DrawPhrase() {
  std::string phrase;
  while (phrase.size() < 32)
    for (char c : Crypto::RandomBytes(32))
      if (std::size_t i = std::uint8_t(c) & 63; i < letters.size() && phrase.size() < 32)
        phrase += letters[i];
  return phrase;
}

bool IsPhrase(std::string_view text) {
  return text.size() == 32 && text.find_first_not_of(letters) == text.npos;
}

// Kept twice, since nothing can be read without it.
std::array<std::string, 2> PhraseFiles() {
  return {Files::DataFolder() + "/phrase", Files::DataFolder() + "/UserProgress/phrase"};
}

// One wrong phrase in 256 gets past the padding, but what it gives is no text.
std::optional<std::string> TryPhrase(std::string_view cipherText, std::string_view phrase) {
  try {
    auto text = Encrypter::DecryptRijndael(cipherText, phrase);
    auto control = [](char c) { return std::uint8_t(c) < ' ' && c != '\n' && c != '\r' && c != '\t'; };
    if (text && std::ranges::none_of(*text, control)) return text;
  } catch (const std::exception&) {
  }
  return {};
}

bool OpensARecord(std::string_view phrase) {
  const std::string folder = Files::DataFolder() + "/UserProgress/";
  return std::ranges::any_of(Files::List(folder), [&](const std::string& name) {
    auto text = name.ends_with(".json") ? Files::Read(folder + name) : std::nullopt;
    return text && TryPhrase(*text, phrase);
  });
}

[[maybe_unused]] std::string OwnPhrase() {
  auto kept = Encrypter::KeptPhrases();
  if (Encrypter::KeptPhraseIsOutOfReach()) return {};
  // Of two that differ one is damaged. The records tell which.
  std::vector<std::string> inUse = kept;
  if (kept.size() > 1) std::erase_if(inUse, [](auto& phrase) { return !OpensARecord(phrase); });
  if (inUse.empty()) inUse = kept;
  const std::string phrase = inUse.empty() ? DrawPhrase() : inUse.front();
  bool safe = !kept.empty();
  for (auto& file : PhraseFiles()) {
    auto text = Files::Read(file);
    bool stays = text ? std::ranges::count(inUse, *text) > 0 : Files::Exists(file);
    if (!stays) safe |= Files::WritePrivate(file, phrase);
    std::error_code refused;  // earlier versions let everybody read it
    if (text && stays) std::filesystem::permissions(file, std::filesystem::perms(0600), refused);
  }
  return safe ? phrase : std::string();
}

}  // namespace

std::string Encrypter::PassPhrase() {
#ifdef PLOK_PASS_PHRASE
  return PLOK_PASS_PHRASE;
#else
  return OwnPhrase();
#endif
}

std::vector<std::string> Encrypter::KeptPhrases() {
  std::vector<std::string> phrases;
  for (auto& file : PhraseFiles())
    if (auto text = Files::Read(file); text && IsPhrase(*text) && std::ranges::count(phrases, *text) == 0)
      phrases.push_back(*text);
  return phrases;
}

bool Encrypter::KeptPhraseIsOutOfReach() {
  auto unreadable = [](auto& file) { return Files::Exists(file) && !Files::Read(file); };
  return KeptPhrases().empty() && std::ranges::any_of(PhraseFiles(), unreadable);
}

std::optional<std::string> RijandelEncrypter::Decrypt(std::string_view text) {
  if (std::ranges::any_of(_keptPhrases, [this](auto& kept) { return kept != PassPhrase; })) {
    if (auto plain = TryPhrase(text, PassPhrase)) return plain;
    for (auto& kept : _keptPhrases)
      if (auto plain = TryPhrase(text, kept)) return plain;
  }
  return Encrypter::DecryptRijndael(text, PassPhrase);
}

std::string Encrypter::Generate256BitsOfRandomEntropy() { return Crypto::RandomBytes(Size); }

std::string Encrypter::EncryptRijndael(std::string_view plainText, std::string_view passPhrase) {
  std::string salt = Generate256BitsOfRandomEntropy();
  Rijndael cipher = Cipher(passPhrase, salt);
  std::string bytes = salt + Generate256BitsOfRandomEntropy();
  std::size_t padding = Size - plainText.size() % Size;
  bytes.reserve(2 * Size + plainText.size() + padding);
  bytes.append(plainText).append(padding, char(padding));
  for (std::uint8_t *block = Bytes(bytes) + 2 * Size, *end = Bytes(bytes) + bytes.size(); block != end;
       block += Size) {
    Add(block, block - Size);
    cipher.Encrypt(block);
  }
  return Base64::Encode(bytes);
}

std::optional<std::string> Encrypter::DecryptRijndael(std::string_view cipherText,
                                                      std::string_view passPhrase) {
  auto bytes = Base64::Decode(cipherText);
  if (!bytes) throw std::runtime_error("the text is not Base64");
  if (bytes->size() < 8) {
    LogError("can't decrypt: {} bytes are too few for a salt", bytes->size());
    return {};
  }
  if (bytes->size() < 3 * Size || bytes->size() % Size)
    throw std::runtime_error("the text does not consist of whole blocks");
  Rijndael cipher = Cipher(passPhrase, std::string_view(*bytes).substr(0, Size));
  // From the end, because each block needs the one before it as it was.
  for (std::uint8_t* block = Bytes(*bytes) + bytes->size() - Size; block != Bytes(*bytes) + Size;
       block -= Size) {
    cipher.Decrypt(block);
    Add(block, block - Size);
  }
  std::size_t padding = std::uint8_t(bytes->back());
  if (padding == 0 || padding > Size || bytes->find_last_not_of(char(padding)) + padding >= bytes->size())
    throw std::runtime_error("the text was not encrypted with this phrase, or is damaged");
  return bytes->substr(2 * Size, bytes->size() - 2 * Size - padding);
}

bool Encrypter::IsEncryptedFileContent(std::string_view fileContent, std::string_view passPhrase) {
  try {
    auto text = DecryptRijndael(fileContent, passPhrase);
    return text && !text->empty();
  } catch (const std::exception&) {
    return false;
  }
}
