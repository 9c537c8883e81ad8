#include "map/lands/LandFx.h"

#include "engine/Random.h"
#include "fx/AtlasGUI2.h"

static const Register<FxMapLevelBaseBlink> blinkType;
static const Register<FxMoveOutMapSkyAndDoor> skyType;
static const Register<FxSpark> sparkType;
static const Register<FxStarShine> shineType;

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
