// The requests about messages. It also keeps a gift from being given twice: a claimed message is remembered
// on the disk until the server has heard of it, and is in no list from then on.
#pragma once

#include <set>

#include "backend/IHttpUtils.h"
#include "framework/ServiceLocator.h"
#include "store/inapp/InAppMessage.h"

class ILoginService;
class IZkvEnvironment;

class InAppMessageService final : public Tracked {
 public:
  // The lists fail on any other answer. What can't be read in one is left out.
  IPromise<std::vector<InAppMessage>> GetInAppMessage(std::string messageTypeId);
  IPromise<std::vector<InAppImageData>> GetInAppImage(int inappId);
  IPromise<std::size_t> Count(std::string messageTypeId);        // 0 when the server does not say
  IPromise<bool> SendMessagesViewed(std::vector<int> inAppIds);  // whether the server has heard; never fails

  void NoteClaimed(int id);  // inside the `Wallet::Together` of its goods
  void ReportClaimed();
  bool IsClaimed(int id) const;

 private:
  IPromise<JsonValue> GetList(std::string path, std::string subject);
  std::string ClaimedKey() const;

  std::set<std::pair<std::string, int>> heard;  // by player; a list that was under way may still hold them
  LazySLV<IHttpUtils> _httpUtils;
  LazySLV<IZkvEnvironment> _environment;
  LazySLV<ILoginService> _loginService;
};
