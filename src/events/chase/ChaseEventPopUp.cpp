// The chase's window: where the medals lie, what each brings, and the time left. It stands in the map's
// scene, and opens when the popup queue says so.
#include "engine/Widgets.h"
#include "events/chase/ChaseEventManager.h"
#include "framework/MessageHub.h"
#include "fx/FxLanguage.h"
#include "fx/GoodsIcons.h"
#include "messages/Events.h"
#include "shell/IQueueManager.h"
#include "shell/StackableWindow.h"

namespace {

// The card of one medal.
class ChaseMedalCard final : public Component {
 public:
  void Show(const std::vector<ChaseMedal>& medals) {
    const auto medal = std::ranges::find(medals, metal, &ChaseMedal::type);
    Owner()->SetActive(medal != medals.end());
    if (medal == medals.end()) return;
    level->SetTagTextAndValue("LEVEL", medal->level);
    wonMark->SetActive(medal->won);
    for (std::size_t i = 0; i < goods.size(); i++) {
      const SpriteRef sprite =
          i < medal->prizes.size() ? sprites->GetRewardSprite(medal->prizes[i].SkuId, false) : nullptr;
      goods[i]->SetActive(bool(sprite));
      if (sprite) ShowGood(*goods[i], sprite, medal->prizes[i]);
    }
  }

  void Bind(Fields& f) override { f("metal", metal)("level", level)("wonMark", wonMark)("goods", goods); }

 private:
  static void ShowGood(SceneObject& good, SpriteRef sprite, const ChaseConfig::Prize& prize) {
    good.GetInChildren<Image>()->sprite = sprite;
    good.GetInChildren<Text>()->text =
        std::to_string(prize.SkuData.amount) + (Sku(prize.SkuId) == Sku::UnlimitedLives ? "h" : "");
  }

  ChasePrizeType metal = ChasePrizeType::Gold;
  Ref<FxLanguage> level;
  Ref<SceneObject> wonMark;
  std::vector<Ref<SceneObject>> goods;  // of more prizes the first are shown
  LazySLV<IGetSpriteBySkuId> sprites;
};
const Register<ChaseMedalCard> cardType;

class ChaseEventPopUp final : public StackableWindow {
 public:
  void OnCreate() override {
    if (!chase) return;
    chase->ActivatePopUp.Add(*this, &ChaseEventPopUp::TriggerPopUp);
    LazySLV<IMessageHub>("Game")->Subscribe<OpenTheChasePopupMessage>(*this, &ChaseEventPopUp::OnOpenPopup);
  }

  void OnUpdate() override {
    if (!IsOpen()) return;
    timerText->text = eventEndTimer.Countdown();
    if (eventEndTimer.HasCome()) CloseX();
  }

  void Bind(Fields& f) override {
    StackableWindow::Bind(f);
    f("timerText", timerText)("cards", cards);
  }

 private:
  void TriggerPopUp(ChaseEnd end, bool activate) {
    eventEndTimer = end;
    if (activate) queue->AddToQueue(QueueTab::DORRA_TREASURE_TRAIL, true);
  }

  void OnOpenPopup() {
    if (eventEndTimer.HasCome()) return queue->OnContinueQueue();  // while it waited for its turn
    Enter();
    const auto medals = chase->Medals();
    for (auto& card : cards) card->Show(medals);
  }

  Ref<Text> timerText;
  std::vector<Ref<ChaseMedalCard>> cards;
  LazySLV<ChaseEventManager> chase;
  LazySLV<IQueueManager> queue;
  ChaseEnd eventEndTimer;
};
const Register<ChaseEventPopUp> type;

}  // namespace
