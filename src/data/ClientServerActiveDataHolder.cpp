#include "data/ClientServerActiveDataHolder.h"

#include "framework/HybridDebug.h"

namespace {

constexpr int TimeLimit = 200000;  // milliseconds

struct FriendRequestBodyData {
  std::string keyName;
  std::vector<std::string> facebookUserIds;
  void Bind(auto& f) { f("keyName", keyName)("facebookUserIds", facebookUserIds); }
};

}  // namespace

// ---- From the game

void ClientServerActiveDataHolder::Save(const Keys& keys) {
  for (auto& key : keys)
    if (auto* member = GetMember(key)) {
      member->SetUpdateTime();
      member->IsDirty = true;
      StoreAndSend(*member);
    }
}

void ClientServerActiveDataHolder::EraseData(const Keys& keys) {
  for (auto& key : keys)
    if (auto* member = GetMember(key)) {
      member->Reset();
      StoreAndSend(*member);
    }
}

void ClientServerActiveDataHolder::StoreAndSend(IMemberInfoDecorator& member) {
  std::string record = StoreData(member);
  if (member.Attribute.StoringOption == DataStoringOption::LocalAndServer)
    UpdateServerData(member, record, 0);
}

// ---- From the server

IPromise<> ClientServerActiveDataHolder::SaveDataFromServer(IMemberInfoDecorator& member,
                                                            const JsonValue& element, int round) {
  auto& data = element["data"];
  if (data.IsNone()) throw Exception("Error on creating object " + member.Key());
  if (element["version"].Type() != JsonValue::Kind::WHOLE)
    throw Exception("the server sent " + member.Key() + " without a version");
  std::int64_t serverVersion = element["version"].Long();
  auto record = member.Read(data);
  if (member.Version != -1) record = member.Merge(record, serverVersion);
  if (member.SetValue(record)) member.Version = serverVersion;
  std::string text = StoreData(member);
  if (member.Attribute.StoringOption != DataStoringOption::LocalAndServer) return Promise<>::Resolved();
  return UpdateServerData(member, text, round);
}

IPromise<> ClientServerActiveDataHolder::UpdateServerData(IMemberInfoDecorator& member,
                                                          const std::string& record, int round) {
  if (!_internetConnectivity->IsOnline()) return Promise<>::Failed(Exception("No Internet connection"));
  // The record is JSON already.
  return SendingDataToServer(fmt::format(R"({{"data":[{{"key":"{}","data":{},"version":{}}}]}})",
                                         member.Key(), record, member.Version),
                             round)
      ->Catch(*this, [key = member.Key()] {
        HybridDebug::Log(DebugLogType::Log, "Server UpdatedData error  for {}", key);
      });
}

IPromise<> ClientServerActiveDataHolder::SendingDataToServer(std::string body, int round) {
  std::string url = _zkvEnvironment->BaseUrl() + SendingDataUrlPath();
  HybridDebug::AddHistory("SendingDataRequest " + body.substr(0, 500));
  auto sent = NewPromise<>("SendingDataToServer");
  auto fail = [sent](const std::string& message) {
    HybridDebug::Log(DebugLogType::Log, message);
    sent->Fail(Exception(message));
  };
  _httpUtils->SendRequest({.Url = url, .Method = "POST", .bodyData = std::move(body)}, true, TimeLimit)
      ->Then(*this,
             [this, sent, fail, url, round](const ZkvApiResult& result) {
               if (result.IsOk()) {
                 UpdateVersions(result.Data);
                 sent->Resolve();
               } else if (result.ResponseCode == VersionMismatchError && round < RetryNumber) {
                 try {
                   UpdateLocalData(result.Data, round + 1);
                   sent->Resolve();
                 } catch (const std::exception&) {
                   fail("Updated localData failed for " + url);
                 }
               } else {
                 fail("Failed to send data for " + url);
               }
             })
      ->Catch(*this, [fail, url](const ExceptionPtr& e) {
        fail(fmt::format("Failed to send data for {}. {}", url, e->Message()));
      });
  return sent;
}

void ClientServerActiveDataHolder::UpdateVersions(const std::string& json) {
  auto answer = JsonValue::Parse(json);
  for (auto& element : answer["data"].Items()) {
    auto* member = element.Has("key") ? GetMember(element["key"].Text()) : nullptr;
    if (!member || element["version"].Type() != JsonValue::Kind::WHOLE) continue;
    std::int64_t version = element["version"].Long();
    if (version < member->Version)
      HybridDebug::Log(DebugLogType::Warning,
                       "Got version {} from the server for key {} but the memberInfo already has version {}.",
                       version, member->Key(), member->Version);
    member->Version = version;
  }
}

// ---- Friends

IPromise<JsonValue> ClientServerActiveDataHolder::RequestFriendsData(const std::string& key,
                                                                     std::vector<std::string> facebookIds) {
  std::string url = _zkvEnvironment->BaseUrl() + GetFriendDataUrlPath();
  auto received = NewPromise<JsonValue>("GetFriendsData");
  auto fail = [received](const std::string& message) {
    HybridDebug::Log(DebugLogType::Log, message);
    received->Fail(Exception(message));
  };
  ZkvApiRequest request{.Url = url, .Method = "POST"};
  request.bodyData = ToJson(FriendRequestBodyData{key, std::move(facebookIds)});
  _httpUtils->SendRequest(request, true, TimeLimit)
      ->Then(*this,
             [received, fail, url](const ZkvApiResult& result) {
               auto answer = JsonValue::Parse(result.Data);
               if (!result.IsOk())
                 fail("Failed to send data for " + url);
               else if (result.Data.empty())
                 fail("message data is null or empty " + url);
               else if (!answer["data"].IsArray())
                 fail("message data array is null " + url);
               else
                 received->Resolve(answer["data"]);
             })
      ->Catch(*this, [fail, url](const ExceptionPtr& e) {
        fail(fmt::format("Failed to send data for {}. {}", url, e->Message()));
      });
  return received;
}
