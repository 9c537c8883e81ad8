// Fetches the operators' messages and keeps them, by their PlokInAppMessageType, until they have been shown.
#pragma once

#include <memory>
#include <string>
#include <vector>

struct InAppMessageInformation;

class IInAppMessageManager {
 public:
  using Messages = std::vector<std::shared_ptr<InAppMessageInformation>>;

  virtual ~IInAppMessageManager() = default;
  virtual void Init() = 0;  // each time the map starts
  virtual void UpdateInAppMessages(const std::vector<std::string>& messageTypes) = 0;
  virtual bool IsUpdating(const std::string& messageType) const = 0;  // a message or picture is on its way
  virtual Messages GetInAppMessages(const std::vector<std::string>& messageTypes) = 0;  // by priority
  virtual Messages GetInAppMessages() = 0;
  virtual bool IsTypeEnabled(const std::string& type) const = 0;
  virtual void SetTypeEnabled(const std::string& type, bool value) = 0;
  virtual void RemoveMessages(const std::vector<std::string>& ids) = 0;
};
