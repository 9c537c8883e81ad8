// The login screen of the desktop's social network: whoever sits here says who they are. It lies over
// everything, the curtain too, and the game's time stands still meanwhile: so nothing in it moves.
#pragma once

#include "engine/Callback.h"
#include "shell/StackableWindow.h"
#include "social/facebook/GraphRecords.h"

class SocialLoginDialog final : public StackableWindow {
 public:
  using Choice = Callback<const std::string&>;  // the person's id; empty: none
  static void Ask(const std::vector<FUserData>& people, Choice chosen);

  void CloseX() override { End({}); }
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void Offer(const FUserData& person);
  void End(std::string id);

  Ref<SceneObject> personTemplate;  // a button with a "Label" and a "Portrait"
  Choice chosen;
};
