// The player's Facebook account in the game. Its start, login and logout end by letting the curtain go on.
#pragma once

class IFacebookManager {
 public:
  virtual ~IFacebookManager() = default;
  virtual void Init() = 0;
  virtual void LogInWithReadPermissions() = 0;
};
