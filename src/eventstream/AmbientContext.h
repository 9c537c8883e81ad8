// Values of the host that events may refer to, and the seed by which users are sampled. Not guarded: it is
// read on the threads that send events.
#pragma once

#include <functional>
#include <map>

#include "framework/Json.h"

namespace eventstream {

class IAmbientContext {
 public:
  virtual ~IAmbientContext() = default;
  virtual int UserSeed() const = 0;
  virtual JsonValue GetValue(const std::string& key) const = 0;  // null: there is none
};

class AmbientContext final : public IAmbientContext {
 public:
  int UserSeed() const override { return userSeed; }
  JsonValue GetValue(const std::string& key) const override {
    if (auto* value = dynamicValues.Find(key)) return *value;
    auto function = evaluatedValues.find(key);
    return function == evaluatedValues.end() ? JsonValue() : function->second();
  }

  void SetUserSeed(int seed) { userSeed = seed; }
  void SetUserId(std::string id) { dynamicValues.Set("user_id", std::move(id)); }
  void ClearUserId() { dynamicValues.Remove("user_id"); }
  void SetSessionToken(std::string token) { dynamicValues.Set("sessionToken", std::move(token)); }
  void ClearSessionToken() { dynamicValues.Remove("sessionToken"); }
  void SetLoginMode(std::string mode) { dynamicValues.Set("login_mode", std::move(mode)); }
  void ClearLoginMode() { dynamicValues.Remove("login_mode"); }
  void SetAppVersion(std::string version) { dynamicValues.Set("app_version", std::move(version)); }
  void ClearAppVersion() { dynamicValues.Remove("app_version"); }
  void SetOsName(std::string name) { dynamicValues.Set("os_name", std::move(name)); }
  void ClearOsName() { dynamicValues.Remove("os_name"); }
  void SetOsVersion(std::string version) { dynamicValues.Set("os_version", std::move(version)); }
  void ClearOsVersion() { dynamicValues.Remove("os_version"); }
  void SetTimestampFunc(std::function<std::int64_t()> now) { evaluatedValues["timestamp"] = std::move(now); }
  void ClearTimestampFunc() { evaluatedValues.erase("timestamp"); }

 private:
  JsonValue dynamicValues;
  std::map<std::string, std::function<JsonValue()>> evaluatedValues;  // asked anew at each read
  int userSeed = 0;
};

}  // namespace eventstream
