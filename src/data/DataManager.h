// The world and the player's place in it: sections, levels, the player, the friends. Reads the level files,
// moves progress between the stored records, the level records and the game's state. Everybody reaches it as
// DataManager::Instance(); it exists once and outlives the scenes.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "data/Level.h"

class PlokPlayerProgress;

class IDataManager {
 public:
  virtual ~IDataManager() = default;

  std::vector<std::shared_ptr<Level>> levelList;      // every normal level; index = worldLevelId
  std::vector<std::shared_ptr<Section>> sectionList;  // index = id
  std::shared_ptr<UserProfile> player;
  std::vector<std::shared_ptr<UserProfile>> friends;

  virtual PlokPlayerProgress& UserProgress() = 0;

  // ---- Level files. Parts of a level are read when it is about to be shown or played.
  virtual void LoadSectionsData() = 0;
  virtual void ReloadLevelTags(Level& level) = 0;
  // False: the level's file is missing or its board could not be played; the level stays not `loaded`.
  virtual bool LoadLevelData(Level& level) = 0;

  // ---- Progress
  virtual void LoadPlayerFile() = 0;
  virtual void SaveItemsFile() = 0;
  virtual void LoadPlayerMapAndLevels() = 0;
  virtual void SaveLevels() = 0;
  virtual void SavePlayerFile() = 0;
  virtual void SavePlayerLevel(int levelNum, const LevelStatus& status, bool saveToDisk) = 0;
  virtual void ResetPlayerLevels() = 0;
  virtual void RefreshMap() = 0;
  virtual void ForceRefreshMap() = 0;
  virtual bool UserDataReadyToBeLoaded() const = 0;

  // ---- Friends and score tables
  virtual void SetPlayerProfileFacebookData() = 0;
  virtual void ResetPlayerProfileFacebookData() = 0;
  virtual void LoadPlayerFacebookFriendsFile() = 0;
  virtual void SavePlayerFacebookFriendsFile() = 0;
  virtual void SetPlayerLevelScoreTable(Level& level) = 0;
  virtual void SortFriendsByLevelAndCups() = 0;
  virtual void RemoveFriendProfile(const std::string& friendId) = 0;
  virtual std::shared_ptr<UserProfile> GetUserProfile(const std::string& id) = 0;  // or none
  virtual void GetFriendsProgress() = 0;
};
