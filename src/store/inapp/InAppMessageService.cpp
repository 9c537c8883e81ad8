#include "store/inapp/InAppMessageService.h"

#include <algorithm>

#include "backend/ILoginService.h"
#include "backend/IZkvEnvironment.h"
#include "engine/Prefs.h"
#include "framework/Async.h"
#include "framework/HybridDebug.h"

namespace {

constexpr int TimeLimit = 10'000;

std::vector<int> StoredIds(const std::string& key) {
  std::vector<int> ids;
  FromJson(Prefs::GetString(key, "[]"), ids);
  return ids;
}

}  // namespace

// ---- Requests

IPromise<JsonValue> InAppMessageService::GetList(std::string path, std::string subject) {
  HybridDebug::AddHistory("Getting InApp message state for " + subject);
  ZkvApiResult answer;
  try {
    answer = co_await _httpUtils->SendRequest({.Url = _environment->BaseUrl() + path}, true, TimeLimit);
  } catch (const std::exception& e) {
    HybridDebug::Log(DebugLogType::Exception, "Failed to get InApp message data for {}. {}", subject,
                     e.what());
    throw;
  }
  JsonValue list = answer.IsOk() ? JsonValue::Parse(answer.Data) : JsonValue();
  if (list.IsArray()) co_return list;
  HybridDebug::Log(DebugLogType::Log, "Failed to get InApp message data for {}", subject);
  throw Exception(fmt::format("the answer ({}) is no list", answer.ResponseCode));
}

IPromise<std::vector<InAppMessage>> InAppMessageService::GetInAppMessage(std::string messageTypeId) {
  HybridDebug::AddHistory("In app message request, create in app message request");
  const JsonValue list =
      co_await GetList("/plok-inapps/public/client/events/" + messageTypeId, messageTypeId);
  std::vector<InAppMessage> messages;
  for (auto& item : list.Items()) {
    InAppMessage message;
    if (std::string error; !FromJson(item, message, &error))
      HybridDebug::Log(DebugLogType::Warning, "a message for {} is left out: {}", messageTypeId, error);
    else if (!IsClaimed(message.id))
      messages.push_back(std::move(message));
  }
  co_return messages;
}

IPromise<std::size_t> InAppMessageService::Count(std::string messageTypeId) {
  try {
    co_return (co_await GetInAppMessage(messageTypeId)).size();
  } catch (const std::exception& e) {
    HybridDebug::Log(DebugLogType::Warning, "DownloadMessagesOfType {} failed {}", messageTypeId, e.what());
  }
  co_return 0;
}

IPromise<std::vector<InAppImageData>> InAppMessageService::GetInAppImage(int inappId) {
  HybridDebug::AddHistory("In app message request, create in app message image request");
  const std::string id = std::to_string(inappId);
  const JsonValue assets = co_await GetList("/assets-service/public/assets?assetIds=InApp_" + id, id);
  std::vector<InAppImageData> images;
  for (auto& asset : assets.Items())
    for (auto& image : asset["data"].Items())
      if (const std::string url = image["data"].Text(); !url.empty())
        images.push_back({image["name"].Text(), url});
  co_return images;
}

IPromise<bool> InAppMessageService::SendMessagesViewed(std::vector<int> inAppIds) {
  HybridDebug::AddHistory("Sending InApp messages viewed");
  HybridDebug::AddHistory("In app message request, send in app messages viewed");
  const ZkvApiRequest request{.Url = _environment->BaseUrl() + "/plok-inapps/public/client/viewed",
                              .Method = "POST",
                              .bodyData = fmt::format("{{\"inAppIds\":{}}}", ToJson(inAppIds))};
  try {
    if ((co_await _httpUtils->SendRequest(request, true, TimeLimit)).ResponseCode / 100 == 2) co_return true;
    HybridDebug::Log(DebugLogType::Log, "Failed to send InApp message viewed");
  } catch (const std::exception& e) {
    HybridDebug::Log(DebugLogType::Exception, "Failed to send InApp message viewed. {}", e.what());
  }
  co_return false;
}

// ---- Gifts

std::string InAppMessageService::ClaimedKey() const { return "inAppsClaimed_" + _loginService->UserId(); }

bool InAppMessageService::IsClaimed(int id) const {
  const std::string key = ClaimedKey();
  return heard.contains({key, id}) || std::ranges::count(StoredIds(key), id);
}

void InAppMessageService::NoteClaimed(int id) {
  auto ids = StoredIds(ClaimedKey());
  ids.push_back(id);
  Prefs::SetString(ClaimedKey(), ToJson(ids));
}

void InAppMessageService::ReportClaimed() {
  const std::string key = ClaimedKey();
  const auto sent = StoredIds(key);
  if (sent.empty()) return;
  SendMessagesViewed(sent)->Then(*this, [this, key, sent](bool arrived) {
    if (!arrived) return;
    auto left = StoredIds(key);
    for (int id : sent) {
      heard.insert({key, id});
      std::erase(left, id);
    }
    left.empty() ? Prefs::DeleteKey(key) : Prefs::SetString(key, ToJson(left));
  });
}
