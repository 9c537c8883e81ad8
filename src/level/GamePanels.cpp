// The fixed panels around the board.
#include "board/GameControl.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/Widgets.h"
#include "fx/FxLanguage.h"
#include "fx/WindowFx.h"
#include "level/GameBanner.h"
#include "level/GameBonusTimerAndCoins.h"
#include "level/GameBottomPanel.h"
#include "level/GameTopPanel.h"
#include "level/panels/GameScore.h"
#include "messages/Level.h"

static const Register<GameTopPanel> topType;
static const Register<GameBottomPanel> bottomType;
static const Register<GameBanner> bannerType;
static const Register<LevelClearButton> clearType;
static const Register<ShowHideAnimatorTrigger> triggerType;

// ---- GameTopPanel

void GameTopPanel::Bind(Fields& f) { f("tabInOut", tabInOut); }

void GameTopPanel::Open(float delay) {
  if (tabInOut) tabInOut->Open(delay);
  if (GameScore::Instance) GameScore::Instance->Owner()->SetActive(!BonusLevel());
  if (GameBonusTimerAndCoins::Instance) GameBonusTimerAndCoins::Instance->Owner()->SetActive(BonusLevel());
  if (hub) hub->SendMessage(TopPannelTransitionMessage(*this, true));
}

void GameTopPanel::Close(float delay) {
  if (tabInOut) tabInOut->Close(delay);
  if (hub) hub->SendMessage(TopPannelTransitionMessage(*this, false));
}

// ---- GameBottomPanel

void GameBottomPanel::Bind(Fields& f) {
  f("tabInOut", tabInOut)("timerTabInOut", timerTabInOut)("configInOut", configInOut);
  f("undoBrickBoosterButtonPositions", undoBrickBoosterButtonPositions);
  f("rowBrickBoosterButtonPositions", rowBrickBoosterButtonPositions);
  f("colBrickBoosterButtonPositions", colBrickBoosterButtonPositions);
  f("starBrickBoosterButtonPositions", starBrickBoosterButtonPositions);
  f("wildBrickBoosterButtonPositions", wildBrickBoosterButtonPositions);
}

void GameBottomPanel::OnCreate() {
  if (Instance.Claim(*this) && hub)
    hub->Subscribe<ShowGameBottomPanelMessage>(*this, &GameBottomPanel::OnShowBottomPanel);
}

void GameBottomPanel::OnShowBottomPanel(const ShowGameBottomPanelMessage& message) {
  if (!tabInOut) return;
  if (!message.ShouldShow) return Close(message.Delay, message.ShowInstantly);
  if (hasTab) OpenTab(message.Delay);
  OpenConfig(message.Delay);
}

Ref<FxMoveInOutTab> GameBottomPanel::Tab() const { return BonusLevel() ? timerTabInOut : tabInOut; }

void GameBottomPanel::OpenTab(float delay) {
  hasTab = true;
  if (auto tab = Tab()) tab->Open(delay);
}

void GameBottomPanel::Close(float delay, bool showInstantly) {
  if (auto tab = Tab(); tab && hasTab) tab->Close(delay, showInstantly);
  if (configInOut) configInOut->Close(delay);
}

void GameBottomPanel::OpenConfig(float delay) {
  if (!BonusLevel() && configInOut) configInOut->Open(delay);
}

Vec2 GameBottomPanel::GetButtonPosition(BoosterType type) const {
  Ref<SceneObject> button;
  switch (type) {
    case BoosterType::UNDO: button = undoBrickBoosterButtonPositions; break;
    case BoosterType::ROW_BLASTER: button = rowBrickBoosterButtonPositions; break;
    case BoosterType::COL_BLASTER: button = colBrickBoosterButtonPositions; break;
    case BoosterType::STAR_BLASTER: button = starBrickBoosterButtonPositions; break;
    case BoosterType::WILD_BRICK: button = wildBrickBoosterButtonPositions; break;
    default: break;
  }
  return button ? button->WorldPosition() : Vec2();
}

// ---- GameBanner

void GameBanner::Bind(Fields& f) { f("labelTx", labelTx)("bannerInOut", bannerInOut); }

void GameBanner::ShowTagText(std::string_view key, float timer) {
  if (labelTx) labelTx->SetTagText(key);
  if (bannerInOut) bannerInOut->Open(0.1f, true, false, timer);
}

void GameBanner::Close() {
  if (bannerInOut) bannerInOut->Close();
}

// The start banner has gone: what the map scene left behind can go, too, while the player thinks.
void GameBanner::OnDisable() {
  if (++onDisableCounter == 2) Resources::UnloadUnused();
}

// ---- Small ones

void LevelClearButton::OnCreate() {
  if (auto button = Get<Button>()) button->onClick.Add({*this, &LevelClearButton::OnTouchScreen});
}
void LevelClearButton::OnTouchScreen() {
  if (GameControl::Instance) GameControl::Instance->TouchScreenLevelClear();
}

void ShowHideAnimatorTrigger::Bind(Fields& f) {
  using T = ShowHideAnimatorTrigger;
  f("_extraObj1", _extraObj1);
  f("Show", &T::Show)("Hide", &T::Hide)("SendShowLevelOutOfMoves", &T::SendShowLevelOutOfMoves);
}
void ShowHideAnimatorTrigger::Set(bool visible) {
  Time::SetTargetFrameRate(60);
  Owner()->SetActive(visible);
  if (_extraObj1) _extraObj1->SetActive(visible);
}
void ShowHideAnimatorTrigger::SendShowLevelOutOfMoves() {
  LazySLV<IMessageHub> hub{"Game"};
  if (hub) hub->SendMessage(ShowLevelOutOfMoves(*this, true, false, false, false, false, true));
}
