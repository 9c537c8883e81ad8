#include "economy/rewards/RewardChestFx.h"

static const Register<FxRewardChestClosedBounce> closedType;
static const Register<FxRewardChestOpenBounce> openType;
static const Register<FxRewardDailyOpenBounce> dailyType;
static const Register<FxRewardChestOpenRays> raysType;

FxRewardChestClosedBounce::FxRewardChestClosedBounce() {
  height = 1;
  pause = {0.5f, 0.5f};
  squash.x = 0.3f;
  stretch.x = -0.25f;
  waitsForBreeze = true;
}

// ---- Opening

void FxRewardChestOpenBounce::OnCreate() {
  Effect::OnCreate();
  position = rt->position;
  SetEnabled(false);
}

void FxRewardChestOpenBounce::Init() {
  h = 1;
  angle = lerp = 0;
  bouncing = false;
  rt->position = position;
  SetEnabled(true);
}

void FxRewardChestOpenBounce::Reset() {
  SetEnabled(false);
  FxRewardChestOpenBounce::OnDisable();
}

void FxRewardChestOpenBounce::OnDisable() {
  if (!rt) return;
  rt->position = position;
  SetScale(1);
}

void FxRewardChestOpenBounce::Place(float height, Vec2 stretch, float degrees) {
  rt->position = position + Vec2(0, height);
  rt->scale = Vec2(1, 1) + stretch;
  rt->angle = degrees * tilt;
}

void FxRewardChestOpenBounce::OnUpdate() {
  if (!bouncing) {
    const float nearTheTop = 2 * (0.5f - std::abs(lerp - 0.5f));
    lerp = std::min(lerp + Time::Delta() * (3 - nearTheTop), 1.0f);
    const float s = Sin(180 * lerp);
    Place(1.5f * s, Vec2(0.1f, -0.1f) * s, -8 * s);
    bouncing = lerp >= 1;
    return;
  }
  angle += 1000 * Time::Delta();
  if (angle >= 180) {
    angle = 0;
    h /= 10;
  }
  const float hs = h * Sin(angle);
  Place(hs / 1.5f, Vec2(-0.25f, 0.25f) * hs, hs);
  if (h < 0.02f) SetEnabled(false);
}

void FxRewardDailyOpenBounce::Init() {
  topOb->SetActive(false);
  isOpen = true;
  FxRewardChestOpenBounce::Init();
}

void FxRewardDailyOpenBounce::Reset() {
  position = Owner()->position;
  FxRewardChestOpenBounce::Reset();
  topOb->SetActive(true);
  isOpen = false;
}

// ---- Rays

namespace {
struct Flare {
  Vec2 size;
  float alpha;
};
constexpr Flare Flares[] = {{{1, 1}, 0}, {{1.5f, 3}, 1}, {{2, 2.5f}, 1}, {{2, 2}, 1}, {{2, 1}, 0}};
}  // namespace

void FxRewardChestOpenRays::OnCreate() {
  Effect::OnCreate();
  Reset();
}

void FxRewardChestOpenRays::Reset() {
  SetAlpha(0);
  SetEnabled(false);
}

void FxRewardChestOpenRays::Init() {
  SetAlpha(0);
  step = 0;
  lerp = 0;
  SetEnabled(true);
}

void FxRewardChestOpenRays::OnUpdate() {
  if (Waits(delay)) return;
  lerp = std::min(lerp + speed * Time::Delta(), 1.0f);
  const Flare &from = Flares[step], &to = Flares[step + 1];
  rt->size = Lerp(from.size, to.size, lerp);
  SetAlpha(Lerp(from.alpha, to.alpha, lerp));
  if (lerp < 1) return;
  lerp = 0;
  if (++step + 1 == std::size(Flares)) Reset();
}
