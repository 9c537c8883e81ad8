#include "fx/BrickFx.h"

#include "board/BoardView.h"
#include "data/state/LooksState.h"
#include "engine/Particles.h"
#include "framework/ServiceLocator.h"
#include "fx/FxBounce.h"
#include "fx/GeneralFx.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/Sounds.h"

static const Register<FxFallBrick> fallBrickType;
static const Register<FxPlokieJump> plokieJumpType;
static const Register<FxBlob> blobType;
static const Register<FxBoing> boingType;
static const Register<FxZorbex> zorbexType;
static const Register<FxAlphaGlow> alphaGlowType;
static const Register<FxRotate> rotateType;
static const Register<FxBump> bumpType;
static const Register<FxHeartBrokenBeat> heartType;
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
  rt->SetWorldPosition({SmoothStep(pI.x, pF.x, std::sqrt(lerp)), pF.y - radioY * Sin(angleBounce * (1 - lerp))});
  rt->angle += rotate * dt * 100;
  if (lerp >= 1) DestroyElement();
}

// ---- FxPlokieJump

void FxPlokieJump::Bind(Fields& f) { f("hMin", hMin)("speed", speed); }

void FxPlokieJump::OnCreate() {
  Effect::OnCreate();
  Show(false);
}

void FxPlokieJump::NextJump(float spread, Vec2 radii) {
  h = hMin + Chance().Range(0.0f, 2.0f);
  pos.x = posx + Chance().Range(-spread, spread);
  radius = Chance().Range(radii.x, radii.y);
  rt->scale = {-dir, 1};
  angle = 0;
  delay = Chance().Range(0.0f, 0.2f);
}

void FxPlokieJump::Init() {
  pos = rt->WorldPosition();
  height = pos.y;
  posx = pos.x;
  dir = Chance().Range(0, 1) ? 1.0f : -1.0f;
  NextJump(0.5f, {0.5f, 1});
  rt->SetWorldPosition({pos.x, height});
  jump = true;
  stop = false;
  Show(true);
}

void FxPlokieJump::OnUpdate() {
  if (!jump) return Show(false);
  if (Waits(delay)) return;
  angle = std::min(180.0f, angle + Time::Delta() * (speed - speedA));
  speedA = 0.5f * speed * std::pow(Sin(angle), 3.0f);  // slower at the top
  rt->SetWorldPosition({pos.x + Cos(angle) * radius * dir, height + Sin(angle) * h});
  if (angle < 180) return;
  if (stop) return DestroyElement();
  dir = -dir;
  NextJump(1, {0.5f, 1.5f});
}

// ---- FxBlob

void FxBlob::Bind(Fields& f) { f("scale", scale)("speed", speed); }

void FxBlob::TakeRest() {
  scaleCurrent = rt->scale;
  angle = float(Chance().Range(0, 359));
}

void FxBlob::OnCreate() {
  Effect::OnCreate();
  TakeRest();
}

void FxBlob::Init(float newScale, float newSpeed) {
  TakeRest();
  Set(newScale, newSpeed);
}

void FxBlob::OnUpdate() {
  angle = std::fmod(angle + speed * Time::Delta(), 360.0f);
  rt->scale = scaleCurrent + Vec2(Sin(2 * angle), Sin(3 * angle)) * scale;
}

// ---- FxBoing

void FxBoing::Init(float newSizeF, float newRadius, bool newWithin, float newSpeed, bool newDestroyMe) {
  sizeI = rt->scale.x;
  sizeF = newSizeF;
  radius = newRadius;
  within = newWithin;
  speed = newSpeed;
  destroyMe = newDestroyMe;
  zooming = sizeF != sizeI;
  SetEnabled(true);
}

void FxBoing::OnUpdate() {
  float dt = Time::Delta();
  if (zooming) {
    sizeI = MoveTowards(sizeI, sizeF, 2 * dt);
    if (std::abs(sizeI - sizeF) <= 0.001f) {
      sizeI = sizeF;
      zooming = false;
    }
    return SetScale(sizeI);
  }
  if (radius > 0) {
    angle += speed * dt;
    radius = std::max(0.0f, radius - dt / 5);
    return SetScale(sizeF * (within ? (1 - radius) + radius * Cos(angle) : 1 + radius * Sin(angle)));
  }
  SetScale(sizeF);
  if (destroyMe) RemoveSelf();
  else SetEnabled(false);
}

// ---- FxZorbex

void FxZorbex::Bind(Fields& f) { f("im", banner)("scaleI", scaleI)("scaleF", scaleF)("color", color); }

void FxZorbex::OnStart() {
  if (banner) im = banner;
  rt->angle = float(Chance().Range(-5, 5));
  SetScale(scaleI);
  if (im) im->color = color;
  Fade(0);
  delay = 0.2f;
}

void FxZorbex::OnUpdate() {
  if (Waits(delay)) {
    if (delay > 0 || close || !Sounds::Instance) return;
    Sounds::Instance->Play_Double_Reward();
    Sounds::Instance->Play_Game_Zorbex();
    return;
  }
  float dt = Time::Delta();
  if (!close) {
    lerp = std::min(1.0f, lerp + 8 * dt);
    SetScale(Lerp(scaleI, scaleF, lerp));
    Fade(lerp < 0.25f ? 4 * lerp : 1);
    if (lerp >= 1) Open();
    return;
  }
  lerp = std::max(0.0f, lerp - 12 * dt);
  SetScale(Lerp(scaleI, scaleF, lerp));
  Fade(lerp * lerp);
  if (lerp == 0) DestroyElement();
}

// With all that stands on it.
void FxZorbex::Fade(float alpha) { rt->GetOrAdd<CanvasGroup>()->alpha = alpha; }

void FxZorbex::Open() {
  close = true;
  delay = 0.8f;  // the banner holds
  looksState.shakeCamera = 2;
  auto canvas = BoardView::Instance ? BoardView::Instance->canvasActionboard : rt->Parent();
  auto sprites = ServiceLocator::Resolve<PlokBricksConfigurator>();
  if (!canvas || !sprites) return;
  GeneralFx::Wave(canvas, rt->WorldPosition(), {}, sprites->sprHalo2, 3, 7, 3);
  GeneralFx::RazireRays(canvas, rt->WorldPosition(), sprites->sprElipse, 1, 0.4f, 360, false, false);
}

// ---- FxAlphaGlow

void FxAlphaGlow::Bind(Fields& f) { f("aI", aI)("aD", aD)("speed", speed)("color", color)("delay", delay); }

void FxAlphaGlow::Init(float newAI, float aF, float newSpeed, Color newColor, float newDelay) {
  aI = newAI;
  aD = aF - aI;
  speed = newSpeed;
  color = newColor;
  delay = newDelay;
  angle = 0;
  if (im) im->color = color.WithAlpha(0);
}

void FxAlphaGlow::OnUpdate() {
  if (Waits(delay)) return;
  angle = std::fmod(angle + speed * Time::Delta(), 180.0f);
  SetAlpha(aI + aD * Sin(angle));
}

// ---- FxRotate

void FxRotate::Bind(Fields& f) { f("speed", speed)("interval", interval); }

void FxRotate::OnCreate() {
  Effect::OnCreate();
  angle = rt->angle;
}

void FxRotate::OnUpdate() {
  angle = std::fmod(angle - speed * Time::Delta(), 360.0f);
  rt->angle = interval <= 1 ? angle : interval * std::trunc(angle / interval);
}

// ---- FxBump

void FxBump::Bind(Fields& f) {
  f("radius", radius)("speed", speed)("initialscale", initialscale)("within", within);
}

void FxBump::OnUpdate() {
  angle = std::fmod(angle + speed * Time::Delta(), 360.0f);
  SetScale(initialscale + (within ? radius * Cos(angle) - radius : radius * Sin(angle)));
}

// ---- FxHeartBrokenBeat

void FxHeartBrokenBeat::Bind(Fields& f) {
  f("height", height)("speed", speed)("nextBouncePercent", nextBouncePercent);
}

void FxHeartBrokenBeat::OnCreate() {
  Effect::OnCreate();
  scaleI = rt->scale.x;
}

void FxHeartBrokenBeat::Init() {
  SetScale(scaleI);
  bouncing = true;
  h = height;
  angle = 0;
}

void FxHeartBrokenBeat::OnUpdate() {
  if (!bouncing) {
    delay -= Time::Delta();
    if (delay <= 0) Init();
    return;
  }
  bouncing = HopsOn(angle, h, speed, nextBouncePercent);
  SetScale(scaleI);
  if (bouncing) {
    float squash = 0.2f * h * Sin(angle);
    rt->scale += {squash, -squash};
  } else if (minibounces < 1) {
    minibounces = Chance().Range(1, 3);
    delay = 1;
  } else {
    minibounces--;
    delay = 0.05f;
  }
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
  if (removeAtEnd) RemoveSelf();
  else SetEnabled(false);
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

void ColourChangingParticle::OnCreate() { _allParticleSystems = Owner()->GetAllInChildren<ParticleSystem>(true); }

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
