#include "level/moves/TabGameLevelOutOfMovesOld.h"

#include "board/GameControl.h"
#include "data/PlokConfigurations.h"
#include "data/Spending.h"
#include "data/records/FeatureFlags.h"
#include "data/state/ProgressState.h"
#include "economy/CardItem.h"
#include "fx/Sounds.h"
#include "level/Bunny.h"
#include "level/Plokie.h"
#include "messages/Level.h"
#include "messages/Store.h"
#include "shell/MainManager.h"
#include "store/ICoinOfferManager.h"
#include "store/IStoreCatalogue.h"
#include "store/PlokInAppMessageType.h"

static const Register<TabGameLevelOutOfMovesOld> type;

namespace {
constexpr int AdviceFromLevelId = 5, AdviceUpToMoves = 5;
}  // namespace

void TabGameLevelOutOfMovesOld::Bind(Fields& f) {
  using T = TabGameLevelOutOfMovesOld;
  OutOfMovesWindow::Bind(f);
  f("_card1", _card1)("_card2", _card2)("_card3", _card3)("Yes", &T::Yes)("Undo", &T::Undo);
}

void TabGameLevelOutOfMovesOld::OnEnable() {
  OutOfMovesWindow::OnEnable();
  if (hub) hub->Subscribe<InAppPurchasedMessage>(*this, &TabGameLevelOutOfMovesOld::OnInAppPurchased);
}

bool TabGameLevelOutOfMovesOld::Answers() const {
  return !MainManager::configurations().FeatureFlags()->nonBlockingEndFlow;
}

// ---- Opening

void TabGameLevelOutOfMovesOld::OnShow(const ShowLevelOutOfMoves& message) {
  if (!message.IsFromStore) return Open(0);
  if (!message.IsContinue) return Undo(false);
  if (!ContinueGame()) Open(0.3f);
}

void TabGameLevelOutOfMovesOld::Open(float delay) {
  Offer(delay);
  _isEGPActive = true;
  plokieShowed = false;
  SetCards();
}

void TabGameLevelOutOfMovesOld::SetCards() {
  using enum CardItemType;
  std::vector<RewardCard> gifts{{MOVES, ladder.moves}};
  if (ladder.GivesStarBlaster()) gifts.push_back({STAR, 1});
  if (ladder.ExtraScore() > 0) gifts.push_back({SCORE, ladder.ExtraScore()});
  if (ladder.GivesRowBlaster()) gifts.push_back({ROW, 1});
  if (showInfiniteLivesReward) gifts.push_back({LIFETIME, 1});
  auto gift = gifts.begin();
  for (auto& card : {_card1, _card2, _card3}) {
    card->Owner()->SetActive(gift != gifts.end());
    if (gift != gifts.end()) card->Set(*gift++);
  }
}

// ---- Continue and undo

void TabGameLevelOutOfMovesOld::Yes(bool sound) {
  if (sound && !TakesTaps()) return;
  if (sound) ClickSound();
  if (ContinueGame() || !_storeCatalogue->StoreAvailable()) return;
  ReportStoreForContinue();
  MakeWayFor(
      _coinOfferManager->CheckOffers(PlokInAppMessageType::egpOutOfCoins, TabPath::GAME_OOMOVES_CONTINUE, 0));
}

// From their cards; on the way back from the store these are out of sight.
void TabGameLevelOutOfMovesOld::GiveBlasters() {
  auto send = [this](const Ref<CardItem>& card, BoosterType booster) {
    _boosterAnimations->PlayBoosterComet(IsOpen() ? card->Owner() : Owner(), booster);
  };
  if (ladder.GivesStarBlaster()) send(_card2, BoosterType::RAINBOW_STAR_BLASTER);
  if (ladder.GivesRowBlaster()) send(_card3, BoosterType::RAINBOW_ROW_BLASTER);
}

void TabGameLevelOutOfMovesOld::Undo(bool sound) {
  if (sound && !TakesTaps()) return;
  if (sound) ClickSound();
  if (MainManager::undo() >= 1) return UseUndo();
  if (!undo->price) return MakeWayFor(OpenBoosterStoreForUndo());
  if (MainManager::coins() > undo->price.value()) return UseUndo();
  if (!_storeCatalogue->StoreAvailable()) {
    if (!IsOpen()) ComeBack();
    return;
  }
  ReportStoreForUndo();
  MakeWayFor(_coinOfferManager->CheckOffers(PlokInAppMessageType::egpOutOfCoins, TabPath::GAME_OOMOVES_UNDO,
                                            undo->price.value()));
}

// ---- Giving up: first the mascot's advice, then the operators' offers, then the rabbit's warning.

void TabGameLevelOutOfMovesOld::CloseX() {
  if (!TakesTaps()) return;
  const bool close = GameControl::Instance->missionEvents.missionMovesToComplete <= AdviceUpToMoves;
  if (close && progressState.worldLevelId >= AdviceFromLevelId && !std::exchange(plokieShowed, true)) {
    _isEGPActive = false;
    Plokie::Instance->StandAt(Plokie::Below);
    return Plokie::Instance->newBubble("OUT_OF_MOVES_CONTINUE_PLOKIE", true, false, PlokieState::NONE);
  }
  if (!_egpClosePurchased && ShowClosingOffers()) return;
  if (hasHatTrickOn && !std::exchange(bunnyShowed, true)) {
    Plokie::Instance->Close();
    return Bunny::Instance->Show(true, false);
  }
  ClickCloseSound();
  if (Sounds::Instance) Sounds::Instance->Reset_FuseCounter();
  Close();
}

void TabGameLevelOutOfMovesOld::OnInAppPurchased(const InAppPurchasedMessage& message) {
  if (_isEGPActive && message.Type == PlokInAppMessageType::egpClose) _egpClosePurchased = message.Purchased;
}

void TabGameLevelOutOfMovesOld::HideMascots() {
  _isEGPActive = false;
  Plokie::Instance->Close();
  Bunny::Instance->Hide();
}
