// The buttons of the game services on the title and in the settings, and the looks of the one for Apple's
// sign-in.
#pragma once

#include "engine/Component.h"
#include "engine/Sprite.h"

class FxLanguage;
class Image;
class Text;

// Follows the sign-in from its start on.
class SignInView : public Component {
 public:
  void OnStart() override;

 protected:
  virtual void Show(bool isSignedIn) = 0;
};

// Signs in; after that it shows the achievements.
class GPGSHomeButton final : public SignInView {
 public:
  void OnClick();
  void Bind(Fields& f) override;

 private:
  void Show(bool isSignedIn) override;
  SpriteRef notSignedIn, signedIn;
  Ref<Image> im;
};

// Signs in and out.
class GPGSSettingsButton final : public SignInView {
 public:
  void OnClick();
  void Bind(Fields& f) override;

 private:
  void Show(bool isSignedIn) override;
  Ref<FxLanguage> buttonTx;
};

// Makes room for the achievements' button while the player is signed in.
class GPGSSettingsButtonController final : public SignInView {
 public:
  void Bind(Fields& f) override;

 private:
  void Show(bool isSignedIn) override;
  Ref<SceneObject> LongButton, ShortButton, AchievementButton;
};

class GPGSAchievementsButton final : public Component {
 public:
  void OnClick();
  void Bind(Fields& f) override;
};

// Hides itself: no platform of the game offers that sign-in.
class SignInWithAppleButton final : public Component {
 public:
  void SetButtonState(bool isActive);  // not in use
  void OnCreate() override { Owner()->SetActive(false); }
  void Bind(Fields& f) override;

 private:
  Ref<Image> AppleIcon;
  Ref<Text> label;
  float DisabledAlpha = 0.5f;
};
