#include "board/look/Celebrations.h"

#include "board/BoardView.h"
#include "board/look/Play.h"
#include "data/state/LooksState.h"
#include "framework/ServiceLocator.h"
#include "fx/GeneralFx.h"
#include "fx/PlokBricksConfigurator.h"

static const Register<FxZorbex> zorbexType;
static const Register<FxPlokieJump> plokieJumpType;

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
    if (delay > 0 || close) return;
    Play(&Sounds::Play_Double_Reward);
    Play(&Sounds::Play_Game_Zorbex);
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
