// The player's Facebook account in the game. Its start, login and logout end by letting the curtain go on.
#pragma once

#include <memory>
#include <string>

#include "engine/Ref.h"

class Image;
struct UserProfile;

class IFacebookManager {
 public:
  virtual ~IFacebookManager() = default;
  virtual void Init() = 0;
  virtual void LogInWithReadPermissions() = 0;
  virtual void Logout() = 0;
  // Shows the profile's picture on the image as soon as there is one, unless the image was given to another
  // profile, or to none, by then.
  virtual void LoadFacebookUserImage(std::shared_ptr<UserProfile> profile, Ref<Image> icon) = 0;
  virtual void LoadFacebookNotifications() = 0;  // the requests of friends; the map's button counts them then
  virtual std::string TomorrowInSeconds() const = 0;  // the next midnight of the game clock
};
