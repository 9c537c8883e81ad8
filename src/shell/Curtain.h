// Changes the scene, and covers the screen meanwhile: a mosaic, the logo, and before a level a tip. It waits
// for a pause, and until it may flow on. In "Home" it opens the consent screens and the title instead.
#pragma once

#include "data/state/ProgramState.h"
#include "engine/Scene.h"
#include "framework/ServiceLocator.h"
#include "shell/CCPAManager.h"

class FxFade;
class FxMoveInOutTabRadial;
class Image;
class IConfigurationDataHolder;
class IMessageHub;
class IQueueManager;
class PlokBricksConfigurator;

class Curtain final : public Component {
 public:
  static inline Once<Curtain> Instance;

  // `flow` false: it stays until FlowToScene is called, which may find that there is no need to change.
  void GoToScene(const std::string& scene, bool flow);
  // Shows the game; true: not before the player's data is there.
  void FlowToScene(bool waitingUserData);
  bool LeadsToLevel() const { return ActiveAndEnabled() && goToScene == SceneName::Game; }

  void OnCreate() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void ShowTheGame();
  void ShowTip();
  void SendMapSceneOpeningMessage();
  Routine WaitTillDataReady();
  void Flow();
  void ConsentChain();
  void LoadScene();
  void OnFadeOut();

  Ref<FxMoveInOutTabRadial> logoInOut, tipInOut, loadingInOut;
  Ref<FxFade> fadeMosaic;
  Ref<SceneObject> undoTipOb, match4TipOb;
  Ref<Image> match4Im, blasterIm;
  Ref<Image> logoIm;
  float pause = 0;
  std::string goToScene = SceneName::Map;
  bool flowToScene = false, mustChange = false;
  CCPAManager ccpaManager;
  LazySLV<PlokBricksConfigurator> _configurator;
  LazySLV<IQueueManager> _queueManager;
  LazySLV<IConfigurationDataHolder> _configurationDataHolder;
  LazySLV<IMessageHub> _inGameMessageBus{"Game"};
};
