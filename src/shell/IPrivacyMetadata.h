// What the service for rewarded videos is told about the player's consent.
#pragma once

#include <string>

class IPrivacyMetadata {
 public:
  virtual ~IPrivacyMetadata() = default;
  virtual void SetMetadata(const std::string& category, const std::string& key, const std::string& value) = 0;
};
