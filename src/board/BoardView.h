// Shows and sounds what the board tells (BoardLook.h): the frame, each brick's pictures, what breaks, what
// flies. Stands beside GameControl; the rules don't need it. In look/:
//
//   BoardView.cpp          the frame, groups and explosions, next bricks, marks, celebrations
//   BoardView.Bricks.cpp   what happens to a single brick
//   BrickView.h            the pictures that a brick is made of
//   FlightFx.h             the effects that follow a record of the board
#pragma once

#include "board/BoardLook.h"
#include "engine/Scene.h"
#include "framework/ServiceLocator.h"
#include "fx/Pools.h"

class Animator;
class BrickView;
class FxMatch4ZoomOut;
class FxPlokieJump;
class GameControl;
class IWildBrickConfig;
class ParticleSystem;
class PlokBricksConfigurator;

class BoardView final : public Component, public BoardLook {
 public:
  static inline Once<BoardView> Instance;

  Ref<SceneObject> BricksLayer() const override { return canvasBricksboard; }
  void NoRoom(int column) override;
  void OnBoard(BoardEvent event) override;
  void OnBrick(GameBrickControl& brick, BrickEvent event, int value) override;
  void GroupMatched(const std::vector<Ref<GameBrickControl>>& group) override;
  void ScoreShown(int points, Vec2 place, float delay) override;

  void NextMade(Next& next) override;
  void NextChanged(Next& next, bool celebrate) override;
  void NextFell(Next& next) override;
  void NextReplaced(Next& next) override;

  void ItemRose(GameRiseAndDrop& item, GameBrickControl& from) override;
  void ItemRestored(GameRiseAndDrop& item) override;
  void CometStarted(BoosterComet& comet) override;
  void NewBlasterStarted(NewBlaster& blaster) override;
  void JarBrickStarted(JarBrick& brick) override;
  void HomingBlasterStarted(HomingBlaster& blaster) override;
  void UndoStarted(UndoRun& undo) override;
  void CountdownStarted(BonusCountdown& countdown) override;
  void Arrived(NewBlaster& blaster) override;
  void Arrived(JarBrick& brick) override;

  void OnCreate() override;
  void Bind(Fields& f) override;

  // ---- Set by the scene: the layers, for effects and lessons too
  Ref<SceneObject> canvasBackground;
  Ref<SceneObject> canvasGame;         // full-screen effects of the board
  Ref<SceneObject> canvasFrontboard;   // over the bricks
  Ref<SceneObject> canvasActionboard;  // blasters and boosters
  Ref<SceneObject> canvasBottom;       // over the panels: what starts or lands on a booster's button
  Ref<SceneObject> canvasTop;          // over everything
  Ref<SceneObject> fxFadeToBlack;
  Ref<SceneObject> touchScreenLevelClearOb;
  Ref<SceneObject> gameUndoIconPrefab, gameUndoStripePrefab;

 private:
  void FitToPart();
  void BuildFrame();
  void HideFeed();
  void MarkHelp(bool show);
  void Burn(Next& next, bool burns);
  void Fireworks(bool on);
  void Mascot(bool jumps);
  void Explode(const GameBrickControl& middle, Ref<GameBrickControl> first, int count);
  void PlayAndStore(Ref<SceneObject> original, Ref<SceneObject> explosion);  // back into the pool at its end
  BrickType ExplosionColor(int color) const;

  // ---- BoardView.Bricks.cpp
  void BrickMade(GameBrickControl& brick, SpawnType spawn);
  void BrickHit(GameBrickControl& brick);
  void BlasterFired(GameBrickControl& brick, BoosterType type);
  // A booster's animation at a place, from the pool.
  void PlayBoosterAnimation(BoosterAnimationType type, ExplosionType size, Vec2 place);
  void BodyFell(GameBrickControl& brick, BrickView& view, int kind);
  void BalloonPopped(GameBrickControl& brick, BrickView& view);
  void IceBroke(GameBrickControl& brick, BrickView& view, int left);
  void SimonLit(GameBrickControl& brick, BrickView& view, int color);
  void CloneColoured(GameBrickControl& brick, BrickView& view, int color);
  Routine ColourChanged(Ref<BrickView> view, int color);
  void CheckShadow(GameBrickControl& brick, BrickView& view);

  Vec2 At(const GameBrickControl& brick) const;
  void Shake(float strength) const;  // adds a little, up to 2

  Ref<SceneObject> gameCanvas, backgroundIm, fireworksRt;
  Ref<SceneObject> gameBoardInOut;     // moves the board in and out
  Ref<Animator> feedInOut;             // takes the line of next bricks away when the level is over
  Ref<SceneObject> canvasGameBoard;    // the board's frame
  Ref<SceneObject> canvasBoard;        // what scrolls
  Ref<SceneObject> canvasBackboard;    // tiles
  Ref<SceneObject> canvasBricksboard;  // bricks
  Ref<SceneObject> canvasTouchboard;   // takes the taps
  Ref<SceneObject> gameBackboardPrefab, gameZorbexPrefab, gameBoosterPrefab, gameCountdownPrefab,
      gameMatch4Prefab, gameScorePopupPrefab;

  Ref<GameControl> board;
  LazySLV<PlokBricksConfigurator> sprites;
  LazySLV<IObjectPool> pool;
  LazySLV<PlokAnimConfig> animations;
  LazySLV<IWildBrickConfig> wildBrick;
  std::vector<Ref<SceneObject>> assistantRts;  // marks of the match helper, used again and again
  Ref<ParticleSystem> fire1, fire2;
  Ref<FxPlokieJump> plokie;                 // the mascot that jumps when a level is won
  Ref<FxMatch4ZoomOut> gathering;           // takes the bodies of the present group
  std::vector<Ref<SceneObject>> jarBricks;  // of the jar just opened; the last one flies first
};
