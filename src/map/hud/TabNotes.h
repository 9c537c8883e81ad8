// Notes to the player on the map: the welcome, a booster that has just been unlocked, the end of the road,
// the hat trick. Only the popup queue opens it, and goes on when it closes.
#pragma once

#include "framework/ServiceLocator.h"
#include "shell/IQueueManager.h"
#include "shell/StackableWindow.h"

class FxLanguage;
class Image;
class PlokBricksConfigurator;

class TabNotes final : public StackableWindow {
 public:
  static inline Once<TabNotes> Instance;

  void Open(QueueTab tab);
  void Continue();
  void CloseX() override;
  void Close();

  void OnCreate() override { Instance.Claim(*this); }
  void Bind(Fields& f) override;

 private:
  void OnWelcomeNoteClose();

  LazySLV<PlokBricksConfigurator> _configurator;
  Ref<FxLanguage> titleTx, headTx, infoTx, continueTx;
  Ref<Image> welcomeOb, BoosterObj;
  Ref<SceneObject> WallOb, hatTrickOb;
  Ref<SceneObject> buttonClose;
};
