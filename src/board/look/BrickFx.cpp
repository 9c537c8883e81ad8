#include "board/look/BrickFx.h"

#include "data/state/LooksState.h"
#include "engine/Particles.h"
#include "fx/FxBoing.h"

static const Register<FxFallBrick> fallBrickType;
static const Register<FxBalloonPump> balloonPumpType;
static const Register<FxFallNextBrick> fallNextType;
static const Register<ColourChangingParticle> colourType;

// ---- FxFallBrick

void FxFallBrick::OnCreate() {
  Effect::OnCreate();
  rotate = Chance().Range(-1.0f, 1.0f);
  if (auto wobble = Get<FxBoing>()) Destroy(Ref<Component>(wobble));
}

void FxFallBrick::Init(bool isMatched, bool isFloor) {
  if (!isMatched) rotate = Chance().Range(2.0f, 5.0f) * (Chance().Range(0, 1) ? 1.0f : -1.0f);
  pI = rt->WorldPosition();
  pF = {pI.x + Chance().Range(-0.5f, 0.5f), -10};
  DistanceY = pF.y - pI.y;
  radioX = pF.x - pI.x;
  angleBounce = 90 + std::max(0.0f, 4 * radioX) + 5 * std::max(0.0f, DistanceY + 10);
  radioY = DistanceY / Sin(angleBounce);
  lerp = 0;
  inc = std::max(0.0f, 1 - (pF - pI).Length() / 12);
  scale = rt->scale.x;
  scaleF = 0.85f;
  if (isFloor) rotate /= 2;
}

void FxFallBrick::OnUpdate() {
  float dt = Time::Delta();
  if (reduce) {  // a short squeeze before the fall
    scale = std::max(scaleF, scale - 3 * dt);
    SetScale(scale);
    reduce = scale > scaleF;
    return;
  }
  lerp = std::min(1.0f, lerp + inc * dt);
  inc += 2 * dt;
  rt->SetWorldPosition(
      {SmoothStep(pI.x, pF.x, std::sqrt(lerp)), pF.y - radioY * Sin(angleBounce * (1 - lerp))});
  rt->angle += rotate * dt * 100;
  if (lerp >= 1) DestroyElement();
}

// ---- FxBalloonPump

void FxBalloonPump::Bind(Fields& f) { f("pump", pump)("speed", speed)("startPumped", startPumped); }

void FxBalloonPump::OnCreate() {
  Effect::OnCreate();
  scale = rt->scale;
}

void FxBalloonPump::Init(bool remove) {
  removeAtEnd = remove;
  angle = startPumped ? 90 : 0;
  rt->scale = scale;
  SetEnabled(true);
}

void FxBalloonPump::OnUpdate() {
  if (angle < 180) {
    angle = MoveTowards(angle, 180, speed * Time::Delta());
    rt->scale = scale * (1 + pump * Sin(angle));
    return;
  }
  rt->scale = scale;
  if (removeAtEnd)
    RemoveSelf();
  else
    SetEnabled(false);
}

// ---- FxFallNextBrick

void FxFallNextBrick::OnStart() {
  rotation = float(Chance().Range(-50, 49));
  v = {Chance().Range(-5.0f, 5.0f), 1};
}

void FxFallNextBrick::OnUpdate() {
  float dt = Time::Delta();
  v.y = MoveTowards(v.y, 20, 100 * dt);
  rt->position -= v * dt;
  rt->angle += rotation * dt * 10;
  rt->scale = {std::max(0.0f, rt->scale.x - dt / 2), std::max(0.0f, rt->scale.y - dt / 2)};
  if (rt->WorldPosition().y < -10) DestroyElement();
}

// ---- ColourChangingParticle

void ColourChangingParticle::Bind(Fields& f) { f("_mainParticleSystem", _mainParticleSystem); }

void ColourChangingParticle::OnCreate() {
  _allParticleSystems = Owner()->GetAllInChildren<ParticleSystem>(true);
}

void ColourChangingParticle::PlayParticle() {
  if (_mainParticleSystem) _mainParticleSystem->Play();
}

Color ColourChangingParticle::GetColour(int colourIndex) {
  auto& colors = looksState.bricksColorsArray;
  return colors[std::size_t(std::clamp(colourIndex, 0, int(colors.size()) - 1))];
}

void ColourChangingParticle::SetParticlesColour(Color colour) {
  for (auto& p : _allParticleSystems)
    if (p) p->startColor = colour;
}
