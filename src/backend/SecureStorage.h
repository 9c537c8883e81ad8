// Small secrets in the preference store, encrypted. The key is the local setting "secure-storage-key" (16
// characters); an installation without one draws its own and keeps it in a file only its owner may read.
// Main thread.
#pragma once

#include <memory>
#include <optional>
#include <string>

class ISystem;

class ISecureStorage {
 public:
  virtual ~ISecureStorage() = default;
  virtual std::optional<std::string> Get(const std::string& key) = 0;  // throws for what can't be decrypted
  virtual void Set(const std::string& key, const std::string& value) = 0;
  virtual void Remove(const std::string& key) = 0;
};

// Base64 of a random vector and the AES-256-CBC of the text. Text and key count as their UTF-16LE bytes.
namespace CryptoService {
std::string Encrypt(std::string_view text, std::string_view keyText);
std::string Decrypt(std::string_view base64, std::string_view keyText);
}  // namespace CryptoService

class SharedPreferencesSecureStorage final : public ISecureStorage {
 public:
  explicit SharedPreferencesSecureStorage(std::shared_ptr<ISystem> system) : _system(std::move(system)) {}
  std::optional<std::string> Get(const std::string& key) override;
  void Set(const std::string& key, const std::string& value) override;
  void Remove(const std::string& key) override;

 private:
  const std::string& KeyText();

  std::shared_ptr<ISystem> _system;
  std::string keyText;
};
