#include "backend/SecureStorage.h"

#include "engine/Files.h"
#include "engine/Prefs.h"
#include "framework/Base64.h"
#include "framework/Exception.h"
#include "framework/StringExtensions.h"
#include "framework/Unicode.h"
#include "platform/Crypto.h"
#include "platform/LocalSettings.h"
#include "platform/System.h"

using StringExtensions::ToUtf16Bytes;

namespace {

constexpr std::size_t VectorSize = 16, KeyLength = 16;

std::string OwnKeyText() {
  const std::string file = Files::DataFolder() + "/secure-storage-key";
  if (auto kept = Files::Read(file); kept && kept->size() == KeyLength) return *kept;
  if (Files::Exists(file)) Files::KeepAside(file);
  std::string drawn = Base64::Encode(Crypto::RandomBytes(KeyLength)).substr(0, KeyLength);
  if (!Files::WritePrivate(file, drawn)) throw FileException("the key of the secure storage can't be kept");
  return drawn;
}

}  // namespace

std::string CryptoService::Encrypt(std::string_view text, std::string_view keyText) {
  const std::string vector = Crypto::RandomBytes(VectorSize);
  return Base64::Encode(vector + Crypto::EncryptAes256Cbc(ToUtf16Bytes(text), ToUtf16Bytes(keyText), vector));
}

std::string CryptoService::Decrypt(std::string_view base64, std::string_view keyText) {
  const auto bytes = Base64::Decode(base64);
  if (!bytes || bytes->size() < VectorSize) throw ArgumentException("text", "is no encrypted value");
  return StringExtensions::FromUtf16Bytes(Crypto::DecryptAes256Cbc(
      bytes->substr(VectorSize), ToUtf16Bytes(keyText), bytes->substr(0, VectorSize)));
}

const std::string& SharedPreferencesSecureStorage::KeyText() {
  if (!keyText.empty()) return keyText;
  const std::string set = LocalSettings::Get("secure-storage-key");
  if (!set.empty() && ToUtf16(set).size() != KeyLength)
    throw ArgumentException("secure-storage-key", "must have 16 characters");
  return keyText = set.empty() ? OwnKeyText() : set;
}

std::optional<std::string> SharedPreferencesSecureStorage::Get(const std::string& key) {
  if (!Prefs::HasKey(key)) return std::nullopt;
  const std::string stored = Prefs::GetString(key);
  return stored.empty() ? stored : CryptoService::Decrypt(stored, KeyText());
}

void SharedPreferencesSecureStorage::Set(const std::string& key, const std::string& value) {
  Prefs::SetString(key, value.empty() ? value : CryptoService::Encrypt(value, KeyText()));
  _system->DataChanged();
}

void SharedPreferencesSecureStorage::Remove(const std::string& key) {
  Prefs::DeleteKey(key);
  _system->DataChanged();
}
