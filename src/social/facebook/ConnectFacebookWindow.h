// One window with four faces: the gift for liking the game's page, the invitation to connect, how a login or
// logout has ended, and the question before a logout.
#pragma once

#include <optional>

#include "social/TabConnectFacebook.h"

class FxLanguage;

class ConnectFacebookWindow final : public TabConnectFacebook {
 public:
  void OpenLike() override;
  void OpenPlayWithFriends(float delay) override;
  void ShowFacebookConnection(QueueTab tab) override;
  void FacebookLogoutAsk() override;
  void SetLikeCoinsReward(int coinsReward) override;

  // ---- Buttons
  void CloseX() override;
  void Continue();
  void Yes();
  void ConnectToFacebook();
  void Like();

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;

  static inline std::optional<int> likeCoinsReward;  // the operators' word, which holds in every scene

 private:
  void Show(std::string_view info, std::initializer_list<Ref<SceneObject>> buttons, float delay = 0);
  bool Close() { return Leave({.mapButtonsDelay = 0.5f}); }
  Routine LikeCR();

  Ref<FxLanguage> infoTx, buttonLikeCoinsTx;
  Ref<SceneObject> continueOb, connectOb, yesOb, noOb, closeOb, likeOb, facebookLikeCoinsOb;
  Ref<SceneObject> gladOb, sadOb;  // the mascot
  RoutineHandle liking;
  int likeCoins = 0;  // as the button says
};
