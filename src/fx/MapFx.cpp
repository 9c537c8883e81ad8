#include "fx/MapFx.h"

#include "data/state/LooksState.h"
#include "engine/Random.h"
#include "fx/AtlasGUI2.h"
#include "fx/GeneralFx.h"

static const Register<FxBounceMapMonumentChest> chestType;
static const Register<FxBounceMapFacebookFriend> friendType;
static const Register<FxMapLevelBaseBlink> blinkType;
static const Register<FxMoveOutMapSkyAndDoor> skyType;
static const Register<FxSpark> sparkType;
static const Register<FxStarShine> shineType;
static const Register<FxSwing> swingType;
static const Register<FxZoomStarIn> zoomType;
static const Register<FxShareIconPlatform> shareType;

// ---- Hops

void FxBounceMapMonumentChest::Bind(Fields& f) { f("height", height); }

void FxBounceMapMonumentChest::OnCreate() {
  Effect::OnCreate();
  position = rt->position;
  Reset();
}

void FxBounceMapFacebookFriend::OnStart() {
  position = rt->position;
  scaleV = rt->scale;
  Init();
}

void FxBounceMapMonumentChest::Rest() {
  rt->position = position;
  rt->scale = scaleV;
}

void FxBounceMapMonumentChest::Reset() {
  delay = 0;
  bouncingDown = bouncingUp = false;
  Rest();
  rt->angle = 0;
  SetEnabled(false);
}

void FxBounceMapMonumentChest::Init() {
  h = height;
  angle = 0;
  bouncingDown = bouncingUp = true;
  delay = Chance().Range(pause.x, pause.y);
  dir = Chance().Range(-10.0f, 10.0f);
  Rest();
  SetEnabled(true);
}

void FxBounceMapMonumentChest::OnUpdate() {
  if (bouncingDown) return Squash();
  if (bouncingUp) return Hop();
  delay -= Time::Delta();
  if (delay < 0 && !Becalmed()) Init();
}

void FxBounceMapMonumentChest::Squash() {
  const float slowed = angle <= 90 ? (90 - angle) / 90 * 0.5f : 0;
  angle += Time::Delta() * speed * (1 - slowed);
  if (angle >= 180) {
    Init();
    bouncingDown = false;
  }
  Rest();
  rt->scale += squash * (h * Sin(angle));
}

void FxBounceMapMonumentChest::Hop() {
  angle += speed * Time::Delta();
  if (angle >= 180) {
    angle = 0;
    h *= nextBouncePercent / 100;
    bouncingUp = h >= 0.02f;
  }
  const float hs = h * Sin(angle);
  Rest();
  rt->position.y += hs / 1.5f;
  rt->scale += stretch * hs;
  rt->angle = hs * dir;
}

// ---- FxMapLevelBaseBlink

void FxMapLevelBaseBlink::OnStart() {
  rt->SetFirst();
  if (timer <= 0) rt->SetActive(false);
}

void FxMapLevelBaseBlink::Init(float newDelay) {
  timer = 1;
  delay = newDelay;
  rt->SetActive(true);
  Show(false);
}

void FxMapLevelBaseBlink::OnUpdate() {
  if (Waits(delay)) return;
  if (timer <= 0) return rt->SetActive(false);
  timer -= 1.5f * Time::Delta();
  Show(int(timer * 10) % 2 == 0);
}

// ---- FxMoveOutMapSkyAndDoor

void FxMoveOutMapSkyAndDoor::Bind(Fields& f) { f("radiusY", radiusY); }

void FxMoveOutMapSkyAndDoor::OnCreate() {
  Effect::OnCreate();
  positionI = rt->position;
  SetEnabled(false);
}

void FxMoveOutMapSkyAndDoor::AddDoor(Ref<SceneObject> door) {
  doorRt = door;
  if (doorRt) positionDoorI = doorRt->position;
}

void FxMoveOutMapSkyAndDoor::Close(float newDelay) {
  lerp = 1;
  delay = newDelay;
  SetEnabled(true);
}

void FxMoveOutMapSkyAndDoor::OnUpdate() {
  if (Waits(delay)) return;
  if (lerp <= 0) return Remove();
  lerp = std::max(lerp - Time::Delta(), 0.0f);
  const float r = std::max(0.0f, 1 - lerp / 0.4f);
  const Vec2 p{0, (radiusY * r + radiusY / 5) * Cos(lerp * 180) * std::pow(1 - lerp, 4.0f)};
  rt->position = positionI + p;
  if (doorRt) doorRt->position = positionDoorI + p;
}

void FxMoveOutMapSkyAndDoor::Remove() {
  if (doorRt) Destroy(doorRt);
  DestroyElement();
}

// ---- FxSpark

void FxSpark::Bind(Fields& f) { f("radiusMax", radiusMax)("sizeMin", sizeMin)("sizeMax", sizeMax); }

void FxSpark::OnCreate() {
  Effect::OnCreate();
  origin = rt->position;
  pause = Chance().Range(0.05f, 1.0f);
  rt->size = {};
}

void FxSpark::InitForMonument() {
  origin = rt->position;
  sizeMin = 0.2f;
  sizeMax = 0.6f;
  timer = Chance().Range(5.0f, 8.0f);
  radiusMax = 2.5f;
  monument = true;
}

void FxSpark::NewSparkle() {
  lerp = 0;
  size = Chance().Range(sizeMin, sizeMax);
  angle = float(Chance().Range(0, 359));
  rt->position = origin + Direction(angle) * Chance().Range(0.0f, radiusMax);
}

void FxSpark::OnUpdate() {
  Waits(timer);
  if (Waits(pause)) {
    if (pause <= 0) NewSparkle();
    return;
  }
  lerp = std::min(lerp + 2 * Time::Delta(), 1.0f);
  rt->angle = angle += 100 * Time::Delta();
  rt->size = Vec2(size, size) * (lerp < 0.5f ? 1 : lerp < 1 ? Sin(180 * lerp) : 0);
  if (lerp < 1) return;
  pause = Chance().Range(0.05f, monument ? 0.25f : 1.0f);
  if (monument && timer <= 0) DestroyElement();
}

// ---- FxStarShine

void FxStarShine::Bind(Fields& f) { f("speed", speed)("waitsForBreeze", waitsForBreeze); }

void FxStarShine::OnCreate() {
  Effect::OnCreate();
  im->sprite = AtlasGUI2::GetShineStarSprite(0);
}

void FxStarShine::OnUpdate() {
  constexpr int Frames = 7;
  if (Waits(delay) || (timer == 0 && Becalmed())) return;
  timer += speed * Time::Delta();
  if (timer >= Frames) {
    timer = 0;
    delay = Chance().Range(2.0f, 5.0f);
  }
  im->sprite = AtlasGUI2::GetShineStarSprite(int(timer));
}

// ---- FxSwing

void FxSwing::Bind(Fields& f) {
  f("vertical", vertical)("horizontal", horizontal)("radius", radius)("speed", speed);
}

void FxSwing::OnCreate() {
  Effect::OnCreate();
  position = rt->position;
  angleI = rt->angle;
}

void FxSwing::Init(bool isVertical, bool isHorizontal, float newRadius, float newSpeed) {
  vertical = isVertical;
  horizontal = isHorizontal;
  radius = newRadius;
  speed = newSpeed;
  angle = 0;
  position = rt->position;
}

void FxSwing::OnUpdate() {
  if (angle == 0 && Becalmed()) return;
  angle += speed * Time::Delta();
  if (angle >= 360) angle = Becalmed() ? 0 : angle - 360;
  const float s = Sin(angle);
  if (vertical)
    rt->position = position + Vec2(horizontal ? -Cos(angle) : 0, s) * radius;
  else if (horizontal)
    rt->position = position + Vec2(s * radius, 0);
  else
    rt->angle = angleI + s * radius * 45;
}

// ---- FxZoomStarIn

void FxZoomStarIn::Bind(Fields& f) {
  f("scaleI", scaleI)("scaleF", scaleF)("color", color)("iconRt", iconRt)("backRt", backRt);
  f("sprHaloBack", sprHaloBack)("sprHaloFront", sprHaloFront);
}

void FxZoomStarIn::Init(Vec2 p, float newDelay) {
  // A star that has no template of its own rings around itself.
  if (!iconRt) iconRt = rt;
  if (!backRt) backRt = rt;
  if (!sprHaloBack) sprHaloBack = AtlasGUI2::state.sprHaloBlast;
  if (!sprHaloFront) sprHaloFront = AtlasGUI2::state.sprHalo2;
  pF = rt->position;
  rt->position = pI = pF + p;
  SetScale(scaleI);
  delay = newDelay;
  if (im) im->color = color.WithAlpha(0);
}

void FxZoomStarIn::OnUpdate() {
  if (Waits(delay)) return;
  lerp = std::min(lerp + 5 * Time::Delta(), 1.0f);
  SetScale(Lerp(scaleI, scaleF, lerp));
  rt->position = Lerp(pI, pF, lerp);
  SetAlpha(std::min(4 * lerp, 1.0f));
  if (lerp < 1) return;
  if (backRt) GeneralFx::Wave(backRt, backRt->WorldPosition(), {}, sprHaloBack, 1, 3, 2);
  if (iconRt) GeneralFx::Wave(iconRt, iconRt->WorldPosition(), {}, sprHaloFront, 1, 4, 3);
  looksState.shakeCamera = 1.5f;
  RemoveSelf();
}

// ---- FxShareIconPlatform

void FxShareIconPlatform::OnCreate() {
  Effect::OnCreate();
  im->sprite = AtlasGUI2::state.sprShareAndroid;
}
