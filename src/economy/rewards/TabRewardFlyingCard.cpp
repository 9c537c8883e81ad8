#include "economy/rewards/TabRewardFlyingCard.h"

#include "data/state/LooksState.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxDisappear.h"
#include "fx/GeneralFx.h"
#include "fx/Prefabs.h"
#include "fx/Sounds.h"

static const Register<TabRewardFlyingCard> type;

static constexpr float Small = 0.3f, Large = 1.25f;

void TabRewardFlyingCard::Bind(Fields& f) { f("front", front)("back", back)("cardItem", cardItem); }

void TabRewardFlyingCard::Open(RewardCard card, float dir) {
  cardItem->Set(card);
  back->SetActive(true);
  front->SetActive(false);
  flight = StartRoutine(Fly(dir));
}

void TabRewardFlyingCard::Remove() {
  flight.Stop();
  Owner()->GetOrAdd<FxDisappear>()->Init(115, 0, 400);
}

Routine TabRewardFlyingCard::Fly(float dir) {
  auto rt = Owner();
  auto advance = [](float& lerp, float speed) { lerp = std::min(lerp + speed * Time::Delta(), 1.0f); };
  if (Sounds::Instance) Sounds::Instance->Play_Score_Reward_Fly();

  // Up, and towards the player.
  Vec2 from = rt->position;
  rt->scale = {Small, Small};
  for (float lerp = 0, speed = 4; lerp < 1; speed -= 3 * Time::Delta()) {
    co_await NextFrame();
    advance(lerp, speed);
    rt->position = Lerp(from, Vec2(0, 2), lerp);
    rt->scale = Vec2(1, 1) * Lerp(Small, Large, lerp * lerp * lerp);
  }
  co_await Seconds(0.1f);

  // The turn.
  from = rt->position;
  for (float lerp = 0; lerp < 1;) {
    co_await NextFrame();
    advance(lerp, 5);
    const float edgeOn = 0.5f - std::abs(lerp - 0.5f);
    rt->position = Lerp(from, Vec2(-dir, 2.2f), lerp * lerp);
    back->SetActive(lerp < 0.5f);
    front->SetActive(lerp >= 0.5f);
    back->scale.x = front->scale.x = 1 - 2 * edgeOn;
    rt->angle = dir * 20 * edgeOn;
    rt->scale.x = Large - edgeOn;
  }

  // Into its place.
  from = rt->position;
  for (float lerp = 0; lerp < 1;) {
    co_await NextFrame();
    advance(lerp, 5);
    rt->position = Lerp(from, Vec2(2.1f * dir, 3.5f), lerp * lerp * lerp);
    rt->scale = Vec2(1, 1) * Lerp(Large, 1.0f, lerp);
  }
  auto halo = Prefabs::CreatePrefab(rt, AtlasGUI2::state.sprHaloCard);
  halo->size = {2, 2.6f};
  halo->Get<Image>()->mode = ImageMode::SLICED;
  halo->SetFirst();
  halo->Add<FxWave>()->Init({}, 1, 1.2f, 5, 0, false);
  looksState.shakeCamera = 1;
  if (Sounds::Instance) Sounds::Instance->Play_Game_Bonus_Timeup();
}
