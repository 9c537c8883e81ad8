#include "fx/IdleHops.h"

static const Register<FxBounceMapMonumentChest> chestType;
static const Register<FxBounceMapFacebookFriend> friendType;

// ---- FxBounceMapMonumentChest

void FxBounceMapMonumentChest::Bind(Fields& f) { f("height", height); }

void FxBounceMapMonumentChest::OnCreate() {
  Effect::OnCreate();
  position = rt->position;
  Reset();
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

// ---- FxBounceMapFacebookFriend

void FxBounceMapFacebookFriend::OnStart() {
  position = rt->position;
  scaleV = rt->scale;
  Init();
}
