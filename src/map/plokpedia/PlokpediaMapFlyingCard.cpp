#include "map/PlokpediaMapFlyingCard.h"

#include "fx/FxLanguage.h"
#include "fx/GeneralFx.h"
#include "fx/Sounds.h"
#include "map/Plokpedia.h"
#include "map/plokpedia/MapGUIPlokpediaButton.h"

static const Register<PlokpediaMapFlyingCard> type;

static float Advance(float lerp, float speed) { return std::min(lerp + speed * Time::Delta(), 1.0f); }

void PlokpediaMapFlyingCard::Bind(Fields& f) {
  f("frontRt", frontRt)("backRt", backRt)("monumentT", monumentT)("nameTx", nameTx)("dir", dir);
}

void PlokpediaMapFlyingCard::Open(int cardId) {
  backRt->SetActive(true);
  frontRt->SetActive(false);
  nameTx->SetText(Plokpedia::Instance->MonumentName(cardId));
  Plokpedia::CreateFigure(cardId, monumentT);
  StartRoutine(Fly());
}

Routine PlokpediaMapFlyingCard::Fly() {
  if (Sounds::Instance) Sounds::Instance->Play_Score_Reward_Fly();
  co_await Rise();
  co_await Seconds(0.1f);
  co_await TurnOver();
  co_await Seconds(0.2f);
  co_await FlyToTheAlbum();
  if (Sounds::Instance) Sounds::Instance->Play_Coin_Box();
  GeneralFx::FallingStars(rt->Parent(), rt->WorldPosition(), 10, 1);
  MapGUIPlokpediaButton::Instance->Bounce();
  Plokpedia::Instance->CountCards();
  DestroyElement();
}

Routine PlokpediaMapFlyingCard::Rise() {
  const Vec2 start = rt->WorldPosition();
  for (float lerp = 0, speed = 4; lerp < 1; speed -= 3 * Time::Delta()) {
    lerp = Advance(lerp, speed);
    rt->SetWorldPosition(start + Vec2(0, 2.5f * lerp));
    SetScale(Lerp(0.2f, 1.0f, lerp * lerp * lerp));
    co_await NextFrame();
  }
}

Routine PlokpediaMapFlyingCard::TurnOver() {
  const Vec2 start = rt->WorldPosition();
  for (float lerp = 0; lerp < 1;) {
    lerp = Advance(lerp, 5);
    const float edgeOn = 0.5f - std::abs(lerp - 0.5f), size = Lerp(1.0f, 1.2f, lerp);
    rt->SetWorldPosition(start + Vec2(0, 0.2f * lerp * lerp));
    rt->scale = {size - edgeOn, size};
    rt->angle = dir * 20 * edgeOn;
    backRt->SetActive(lerp < 0.5f);
    frontRt->SetActive(lerp >= 0.5f);
    backRt->scale.x = frontRt->scale.x = 1 - 2 * edgeOn;
    co_await NextFrame();
  }
}

Routine PlokpediaMapFlyingCard::FlyToTheAlbum() {
  const Vec2 start = rt->WorldPosition(), aim = MapGUIPlokpediaButton::Instance->Owner()->WorldPosition();
  for (float lerp = 0; lerp < 1;) {
    lerp = Advance(lerp, 2);
    const float way = lerp * lerp * lerp;
    rt->SetWorldPosition(Lerp(start, aim, way) - Vec2(0, 2 * Sin(lerp * 180)));
    SetScale(Lerp(1.2f, 0.25f, way));
    co_await NextFrame();
  }
}
