// The game screen without a window: the real board with the real panels around it, for one level at a time.
#pragma once

#include "../board/BoardTest.h"
#include "board/BoosterMessages.h"
#include "board/StreakMessages.h"
#include "economy/Spending.h"
#include "engine/Resources.h"
#include "engine/Widgets.h"
#include "framework/CoroutineExecutor.h"
#include "fx/FxFade.h"
#include "fx/FxLanguage.h"
#include "fx/PlokBricksConfigurator.h"
#include "level/GameServices.h"
#include "level/LevelPanels.h"
#include "level/Plokie.h"

class GameScreen : public BoardTest {
 protected:
  GameScreen() {
    auto main = NewObject("Main");
    main->Add<MainManager>();
    executor = main->Add<CoroutineExecutor>();
    MainManager::Instance->simplePrefab = NewObject("Plain", main);
    MainManager::Instance->simplePrefab->Add<Image>();
    Provide([](ContainerBuilder&) {});
    MainManager::coins() = 100;
  }
  ~GameScreen() override {
    if (root) Destroy(root);
    ServiceLocator::state = {};
  }
  // The screen's services, and more. Before the screen opens.
  void Provide(const std::function<void(ContainerBuilder&)>& more) {
    ContainerBuilder builder;
    builder.RegisterInstance(hub).As<IMessageHub>();
    builder.RegisterInstance(*executor).As<ICoroutineExecutor>();
    builder.RegisterInstance(std::make_shared<PlokBricksConfigurator>());
    RegisterGameServices(builder);
    more(builder);
    ServiceLocator::state.container = builder.Build();
  }

  // Opens the screen. Its lesson, if any, has not begun yet.
  void Open(std::shared_ptr<Level> level) {
    MainManager::state.currentLevel = std::move(level);
    root = NewObject("Game");
    root->Fill();
    root->Add<LevelPanels>();
    root->Add<GamePotline>();
    board = root->Add<GameControl>();
    auto dimmer = NewObject("Dimmer", root);
    dimmer->Add<Image>();
    dimmer->Add<FxFade>();
    board->fxFadeToBlack = dimmer;
    for (auto piece : {"TopPanel", "BottomPanel", "CoinButton", "StreakBar", "Banner", "Guide", "News", "MatchHelpOffer"})
      pieces[piece] = Instantiate(LoadTemplate(std::string("Game/") + piece), root);
    Run(0.05f);
  }
  void Open(const Rows& rows, const std::string& next, int pot = 30, int tutorial = 0) {
    auto level = MakeLevel({Part(rows, next)}, pot);
    level->tutorial = tutorial;
    Open(level);
  }

  void Run(float seconds) {
    for (int frames = int(std::lround(seconds * 60)); frames > 0; frames--) engine.Frame(1.0 / 60);
  }
  bool Until(const std::function<bool()>& condition, float seconds = 10) {
    for (int frames = int(seconds * 60); frames > 0 && !condition(); frames--) engine.Frame(1.0 / 60);
    return condition();
  }
  bool Ready() const { return board->AcceptsTap() && board->Rests() && board->Flights().empty(); }
  void Throw(int column) {
    EXPECT_TRUE(Until([this] { return Ready(); })) << "before column " << column;
    board->TapColumn(column);
    EXPECT_TRUE(Until([this] { return board->Rests(); }));
    Run(0.1f);
  }

  Ref<SceneObject> Find(const char* piece, const char* path) {
    auto found = pieces[piece]->Find(path);
    if (!found) throw std::runtime_error(std::string(piece) + " has no " + path);
    return found;
  }
  std::string Label(const char* piece, const char* path) { return Find(piece, path)->GetInChildren<Text>()->text; }
  void Press(const char* booster) { Find("BottomPanel", booster)->Get<Button>()->Click(); }
  GamePotline& Line() { return *GamePotline::Instance; }

  MessageHub hub;
  Ref<CoroutineExecutor> executor;
  Ref<SceneObject> root;
  Ref<GameControl> board;
  std::map<std::string, Ref<SceneObject>> pieces;
};
