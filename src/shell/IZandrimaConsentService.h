// The player's consents: the answers given on this device, and the backend's record of them. The start of the
// backend's session wakes both.
#pragma once

#include <string>
#include <vector>

// An answer given on this device.
struct UserResponse {
  std::string type;
  bool accepted = false;
  std::string ToJson() const;  // the body that posts it
};

class IUserResponseStore {
 public:
  virtual ~IUserResponseStore() = default;
  virtual std::vector<UserResponse> ConsentRequestResponses() const = 0;
  virtual void Init() = 0;
};

class IZandrimaConsentService {
 public:
  virtual ~IZandrimaConsentService() = default;
  virtual bool IsUpdating() const = 0;
  virtual bool HasConsentBeenGiven(const std::string& type) const = 0;  // as far as the server has told
  virtual void SetConsent(const std::string& type, bool accepted) = 0;
  virtual void Init() = 0;
  virtual void UpdateConsents() = 0;
};
