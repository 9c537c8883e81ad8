// Files that the operators put out for download, beside the synced records. A configuration file named
// after the game's version tells the newest version, and names two files that replace single levels and set
// ads and gifts. All are encrypted, are kept in the player's folder, and apply again at the next start.
#pragma once

#include <string>

#include "engine/Routine.h"
#include "framework/Json.h"
#include "framework/ServiceLocator.h"
#include "framework/Singleton.h"

class IAdsManager;
class IQueueManager;

class IDataServerManager {
 public:
  virtual ~IDataServerManager() = default;
  virtual void CheckForUpdate() = 0;  // once a day, as soon as there is a network
  virtual void GetUpdate() = 0;       // at the start
  virtual void LoadUpdateFile(bool fromPause, bool downloaded) = 0;
};

class DataServerManager final : public Singleton<IDataServerManager, DataServerManager> {
 public:
  // Where the files lie: an https address that ends in "/". Without one nothing is downloaded.
  std::string PLOK_S3_URL;

  void OnCreate() override;
  void CheckForUpdate() override;
  void GetUpdate() override;
  void LoadUpdateFile(bool fromPause, bool downloaded) override;
  void LoadGameData(const JsonValue& json);

 private:
  Routine GetUpdateFile(bool fromPause);
  using Load = void (DataServerManager::*)(const std::string& name);
  Routine GetFile(std::string name, Load load);
  void LoadSagaFile(const std::string& name);
  void LoadGameFile(const std::string& name);
  void IsThereANewAppVersion(const JsonValue& json);

  int askedOn = 0;  // the day; 0: not yet in this run
  std::string configFilename;
  std::string lastServerVersion, lastSagaFile, lastGameFile;  // already acted on
  LazySLV<IQueueManager> _queueManager;
  LazySLV<IAdsManager> _adManager;
};
