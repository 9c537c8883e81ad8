#include "level/victory/FxZoomStarIn.h"

#include "data/state/LooksState.h"
#include "fx/AtlasGUI2.h"
#include "fx/GeneralFx.h"

static const Register<FxZoomStarIn> type;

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
