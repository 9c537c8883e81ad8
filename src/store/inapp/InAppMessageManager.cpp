#include "store/inapp/InAppMessageManager.h"

#include <algorithm>

#include "analytics/DeltaDNAManager.h"
#include "backend/AuthenticatedServiceInitializer.h"
#include "framework/Async.h"
#include "framework/HybridDebug.h"
#include "framework/StableSort.h"
#include "store/IStoreCatalogue.h"
#include "store/PlokInAppMessageType.h"
#include "store/inapp/InAppMessageService.h"

namespace {

using Trigger = PlokInAppMessageType;

constexpr float POST_INITIALISE_DELAY = 60;
constexpr const char* FlowStage = "InAppMessageManager.DownloadMessagesOfType";

IInAppMessageManager::Messages ByPriority(IInAppMessageManager::Messages messages) {
  StableSort(messages, {}, [](auto& kept) { return kept->Message.priority; });
  return messages;
}

}  // namespace

// ---- When

void InAppMessageManager::Init() {
  if (_fileDownloader) {
    if (player) GetInitialiseInapps();
    return;
  }
  auto cache = std::make_shared<FileCacher>("InAppMessagesImages");
  Guard("the pictures of old messages", [&] { cache->DeleteAllExpiredFiles(); });
  _fileDownloader = std::make_unique<FileDownloader>(_executor.Shared(), cache);
  _fileDownloader->Start();
  using enum AuthenticationType;
  _logins->AddLoginListener({"GetInitialiseInapps", 1, {*this, &InAppMessageManager::OnLogin}},
                            {UserChange, FirstTimeLogin});
}

void InAppMessageManager::OnLogin(const std::string& userId) {
  if (std::exchange(player, userId) != userId) _messages.Clear();
  GetInitialiseInapps();
}

void InAppMessageManager::GetInitialiseInapps() {
  _service->ReportClaimed();
  UpdateInAppMessages({Trigger::Login, Trigger::egpOutOfCoins, Trigger::map});
  _executor->Run(GetPostInitialiseInapps());
}

Routine InAppMessageManager::GetPostInitialiseInapps() {
  co_await RealSeconds(POST_INITIALISE_DELAY);
  UpdateInAppMessages({Trigger::finishLevel, Trigger::closeShop, Trigger::mapIcon, Trigger::egpClose});
}

// ---- Downloading

void InAppMessageManager::UpdateInAppMessages(const std::vector<std::string>& messageTypes) {
  HybridDebug::AddHistory("In app message manager, update in app messages");
  for (auto& type : messageTypes)
    Counted(type, DownloadMessagesOfType(type))->Catch(*this, [type](const ExceptionPtr& e) {
      const std::string text = fmt::format("DownloadMessagesOfType {} failed {}", type, e->what());
      HybridDebug::Log(DebugLogType::Warning, text);
      DeltaDNAManager::EventLoginFlow(FlowStage, false, text);
    });
}

IPromise<> InAppMessageManager::Counted(const std::string& type, IPromise<> download) {
  _downloads.insert(type);
  download->WhenSettled(*this, [this, type] { _downloads.erase(_downloads.find(type)); });
  return download;
}

IPromise<> InAppMessageManager::DownloadMessagesOfType(std::string type) {
  HybridDebug::AddHistory("In app message manager, download in app messages");
  const auto askedFor = player;
  auto messages = co_await _service->GetInAppMessage(type);
  if (player != askedFor) co_return;
  for (auto& message : messages)
    if (auto& configuration = message.data.configuration; configuration.paymentPageId >= 1)
      configuration.productStoreEntries = _catalogue->RegisterOfferPage(configuration.PaymentPage);
  std::erase_if(messages, [](auto& message) { return !message.IsValid(); });
  ForgetWithdrawn(type, messages);
  for (auto& message : messages)
    Counted(type, DownloadInAppMessageImages(type, message))
        ->Catch(*this, [type, id = message.id](const ExceptionPtr& e) {
          HybridDebug::Log(DebugLogType::Warning,
                           "DownloadInAppMessagesImages failed type {} message id {}: {}", type, id,
                           e->what());
        });
  if (!messages.empty()) DeltaDNAManager::EventLoginFlow(FlowStage, true);
}

void InAppMessageManager::ForgetWithdrawn(const std::string& type, const std::vector<InAppMessage>& listed) {
  for (auto& kept : _messages.GetAllElementsInGroups({type}))
    if (!std::ranges::count(listed, kept->Message.id, &InAppMessage::id))
      _messages.RemoveElement(std::to_string(kept->Message.id));
}

IPromise<> InAppMessageManager::DownloadInAppMessageImages(std::string type, InAppMessage message) {
  const auto askedFor = player;
  const auto images = co_await _service->GetInAppImage(message.id);
  auto information = std::make_shared<InAppMessageInformation>(type, message);
  for (auto& image : images) {
    HybridDebug::Log(DebugLogType::Log, "TryGetTexture inap id {} data {}", message.id, image.url);
    const SpriteRef texture = co_await TryGetTexture(image.url, message.expiration);
    information->Textures.push_back({image.name, texture});
  }
  if (player == askedFor && !_service->IsClaimed(message.id))
    _messages.Add(std::to_string(message.id), information, type);
}

// One download serves all who want the same address; one that has failed is tried again by the next.
IPromise<SpriteRef> InAppMessageManager::TryGetTexture(const std::string& url, std::int64_t expiration) {
  auto& texture = _textures[url];
  if (!texture || texture->State() == PromiseState::Failed) texture = Download(url, expiration);
  return texture;
}

IPromise<SpriteRef> InAppMessageManager::Download(std::string url, std::int64_t expiration) {
  if (!_fileDownloader) throw Exception("no map has started yet");
  if (!url.starts_with("http://") && !url.starts_with("https://")) throw Exception("no web address: " + url);
  auto job = std::make_shared<ImageDownloader>(url, expiration, 0);
  _fileDownloader->AddElement(job);
  try {
    co_await job->OutCame();
  } catch (const std::exception&) {
    HybridDebug::Log(DebugLogType::Warning, "failed to load image {}", url);
    throw;
  }
  if (job->DownloadedTexture().Empty()) throw Exception("image data is empty from url " + url);
  HybridDebug::AddHistory("In app message manager, add new texture");
  co_return Sprite::From(job->DownloadedTexture());
}

// ---- The cache

InAppMessageManager::Messages InAppMessageManager::GetInAppMessages(
    const std::vector<std::string>& messageTypes) {
  return ByPriority(_messages.GetAllElementsInGroups(messageTypes));
}

InAppMessageManager::Messages InAppMessageManager::GetInAppMessages() {
  return ByPriority(_messages.GetAllElementsInGroups());
}

bool InAppMessageManager::IsTypeEnabled(const std::string& type) const {
  return !_enabled.contains(type) || _enabled.at(type);
}

void InAppMessageManager::RemoveMessages(const std::vector<std::string>& ids) {
  for (auto& id : ids) _messages.RemoveElement(id);
}
