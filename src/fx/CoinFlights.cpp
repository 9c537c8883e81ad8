#include "fx/CoinFlights.h"

#include "data/GameState.h"
#include "fx/FxLanguage.h"
#include "fx/Sounds.h"

static const Register<FxMapCoinToCoins> mapType;
static const Register<FxStreakCoinToCoins> streakType;
static const Register<FxMapCoinToCoinsTextAmount> textType;

// ---- A coin

static constexpr float Small = 0.1f, Large = 0.6f;  // scale before and after it has grown
static constexpr float Dip = 3;                     // how far the flight hangs below the straight line

void FxMapCoinToCoins::OnCreate() {
  Effect::OnCreate();
  SetScale(0);
}

void FxMapCoinToCoins::Init(int newCoins, float newDelay, float newAngle, float newDistance) {
  coins = newCoins;
  delay = newDelay;
  angle = newAngle;
  distance = newDistance;
  SetScale(0);
  Vec2 place = rt->WorldPosition();
  if (distance <= 0) {
    float x = Chance().Range(-0.2f, 0.2f);
    place += {x, Chance().Range(-0.2f, 0.2f)};
    rt->SetWorldPosition(place);
  }
  pI = pF = place;
  speed = 10;
  if (distance > 0) pF = pI + Direction(angle) * distance, speed = 5;
}

void FxMapCoinToCoins::OnUpdate() {
  if (delay >= 0) {
    delay -= Time::Delta();
    return;
  }
  if (pumpIn) return Grow();
  lerp = std::min(lerp + Time::Delta(), 1.0f);
  rt->SetWorldPosition(Lerp(pI, pF, lerp) + Vec2(turn * Sin(lerp * lerp * 180), -Dip * Sin(lerp * 180)));
  if (lerp >= 1) Land();
}

void FxMapCoinToCoins::Grow() {
  lerp = std::min(lerp + speed * Time::Delta(), 1.0f);
  SetScale(Lerp(Small, Large, lerp));
  if (distance > 0) rt->SetWorldPosition(Lerp(pI, pF, lerp * lerp * lerp));
  if (lerp < 1) return;
  pumpIn = false;
  lerp = 0;
  turn = Chance().Range(-1.0f, 0.0f);
  delay = 0.2f;
  pI = pF = rt->WorldPosition();
  if (auto counter = FindLoaded<ICoinCounter>()) pF = counter->CoinPlace();
  if (pF.x < 0) turn = -turn;  // not off the screen
  if (Sounds::Instance) Sounds::Instance->Play_Coin_Drop();
}

void FxMapCoinToCoins::Land() {
  int& flying = mainState.flyingCoins;
  flying = std::max(0, flying - coins);
  for (auto& counter : FindAll<ICoinCounter>()) counter->IncVirtual(coins);
  DestroyElement();
}

// ---- The amount

void FxMapCoinToCoinsTextAmount::Bind(Fields& f) { f("tx", tx); }

void FxMapCoinToCoinsTextAmount::OnCreate() {
  Effect::OnCreate();
  SetScale(0);
}

void FxMapCoinToCoinsTextAmount::Init(std::string text, float newDelay, float newTimer) {
  if (tx) tx->SetText(text);
  delay = newDelay;
  timer = newTimer;
}

void FxMapCoinToCoinsTextAmount::OnUpdate() {
  if (Waits(delay)) return;
  if (!pumpIn && timer > 0) {
    rt->position.y += Time::Delta() / 5;
    timer -= Time::Delta();
    return;
  }
  lerp = std::min(lerp + 5 * Time::Delta(), 1.0f);
  SetScale((pumpIn ? lerp : 1 - lerp) + 0.5f * Sin(lerp * 180));
  if (lerp < 1) return;
  if (!pumpIn) return DestroyElement();
  pumpIn = false;
  lerp = 0;
}
