// The player or a friend, as high scores, the map and requests show them. The data manager owns the profiles;
// rows of a score table belong to a profile by identity, not by its id.
#pragma once

#include <memory>
#include <string>

struct Sprite;

struct UserProfile {
  std::string userID;  // of Facebook, or empty
  std::string userName;
  std::string imageURL;
  std::shared_ptr<const Sprite> userSpr;
  bool loadingImage = false;
  int worldLevelNum = 1;
  int score = 0;
  int cups = 0;
};

// A row of a level's score table.
struct UserLevelScore {
  std::shared_ptr<UserProfile> profile;
  int score = 0;
};
