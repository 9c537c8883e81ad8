// Shows the messages of one trigger and answers their buttons. Its passes and its popup keep it alive, so
// whoever asked for it may go meanwhile.
#pragma once

#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "store/IInAppMessageCommand.h"
#include "store/inapp/InAppMessage.h"

class ICoroutineExecutor;
class IInAppMessageManager;
class InAppMessageService;
class IPlokAnalytics;
class IStoreCatalogue;
struct HardCurrencyPurchaseCompleteMessage;
struct OnInAppPurchaseFromStoreMessage;

class PlokInAppMessageCommand final : public IInAppMessageCommand,
                                      public Tracked,
                                      public std::enable_shared_from_this<PlokInAppMessageCommand> {
 public:
  explicit PlokInAppMessageCommand(std::shared_ptr<IMessageHub> hub);

  IPromise<bool> ShowInAppMessages(std::string messageType, Callback<> additionSteps) override;
  Routine ShowMultipleInAppMessages(std::vector<std::string> messageTypes) override;
  void HandleOkButtonPressed(int appId) override;
  void HandleCloseButtonPressed(int appId) override;
  void TriggeredFromIcon(bool fromMap, const InAppMessage& message) override;

 private:
  // `unasked`: the player has done nothing to bring them, so they wait for whatever window he has opened.
  IPromise<bool> StartPass(const std::string& type, bool unasked = false);
  Routine Pass(std::string type, bool unasked, IPromise<bool> shown);
  bool MayShow(const InAppMessage& message, const std::string& type);
  Routine WhilePlayerIsBusy();
  void ReportViewed(const std::vector<int>& ids);

  void Act(const InAppMessage& message);
  void Claim(const InAppMessage& message);
  bool BuyWithCoins(const InAppMessage& message);
  void OpenStoreForCoins(const InAppMessage& message);
  void OnBackFromStore(const OnInAppPurchaseFromStoreMessage& message);
  void BuyWithMoney(const InAppMessage& message);
  void OnPurchaseEnded(const HardCurrencyPurchaseCompleteMessage& purchase);
  void GrantGoods(const InAppMessage& message);

  InAppMessage current;
  std::string trigger;  // of the pass
  Callback<> inAppAdditionalSteps;
  std::optional<InAppMessage> waitingForCoins;
  bool askingForStore = false;
  bool inAppTriggeredFromIcon = false;
  bool _inAppPurchased = false;  // in this pass; for money: handed over, whatever became of it

  std::shared_ptr<IMessageHub> _gameMessageHub;
  LazySLV<IStoreCatalogue> _catalogue;
  LazySLV<InAppMessageService> _inAppMessageService;
  LazySLV<IInAppMessageManager> _inAppMessageManager;
  LazySLV<ICoroutineExecutor> _coroutineExecutor;
  LazySLV<IPlokAnalytics> _plokAnalytics;
};
