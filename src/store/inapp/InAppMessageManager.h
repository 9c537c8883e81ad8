// Downloads the messages of each trigger with their pictures, after the login and at each start of the map. A
// message is kept only when all its pictures are there.
#pragma once

#include <map>
#include <set>

#include "framework/Cacher.h"
#include "framework/Downloader.h"
#include "framework/ServiceLocator.h"
#include "store/IInAppMessageManager.h"
#include "store/inapp/InAppMessage.h"

class IAuthenticatedServiceInitializer;
class InAppMessageService;
class IStoreCatalogue;

class InAppMessageManager final : public IInAppMessageManager, public Tracked {
 public:
  void Init() override;
  void UpdateInAppMessages(const std::vector<std::string>& messageTypes) override;
  bool IsUpdating(const std::string& messageType) const override { return _downloads.contains(messageType); }
  Messages GetInAppMessages(const std::vector<std::string>& messageTypes) override;
  Messages GetInAppMessages() override;
  bool IsTypeEnabled(const std::string& type) const override;
  void SetTypeEnabled(const std::string& type, bool value) override { _enabled[type] = value; }
  void RemoveMessages(const std::vector<std::string>& ids) override;

 private:
  void OnLogin(const std::string& userId);
  void GetInitialiseInapps();
  Routine GetPostInitialiseInapps();
  IPromise<> Counted(const std::string& type, IPromise<> download);
  IPromise<> DownloadMessagesOfType(std::string type);
  void ForgetWithdrawn(const std::string& type, const std::vector<InAppMessage>& listed);
  IPromise<> DownloadInAppMessageImages(std::string type, InAppMessage message);
  IPromise<SpriteRef> TryGetTexture(const std::string& url, std::int64_t expiration);
  IPromise<SpriteRef> Download(std::string url, std::int64_t expiration);

  std::optional<std::string> player;  // whose messages these are
  std::unique_ptr<FileDownloader> _fileDownloader;
  std::map<std::string, IPromise<SpriteRef>> _textures;        // by address: there, on their way, or failed
  Cacher<std::shared_ptr<InAppMessageInformation>> _messages;  // by id, in the group of their trigger
  std::map<std::string, bool> _enabled;
  std::multiset<std::string> _downloads;  // the triggers of those under way

  LazySLV<IAuthenticatedServiceInitializer> _logins;
  LazySLV<InAppMessageService> _service;
  LazySLV<IStoreCatalogue> _catalogue;
  LazySLV<ICoroutineExecutor> _executor;
};
