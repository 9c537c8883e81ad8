#include "map/lands/MapFlyingBrick.h"

#include "engine/Random.h"
#include "fx/AtlasGUI2.h"
#include "fx/GeneralFx.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/Sounds.h"
#include "map/Map.h"
#include "map/MapLevel.h"
#include "map/lands/MapMonument.h"
#include "map/lands/MapMonumentChest.h"

static const Register<MapFlyingBrick> type;

namespace {
using Bricks = PlokBricksConfigurator;
struct Packed {
  SpriteRef Bricks::*sprite;
  Vec2 offset;  // from the box
};
constexpr Packed Box[MapFlyingBrick::InABox] = {
    {&Bricks::sprClone, {0, 0}},         {&Bricks::sprPurple, {0.13f, 0.09f}},
    {&Bricks::sprOrange, {0.03f, 0.1f}}, {&Bricks::sprGreen, {-0.14f, 0.09f}},
    {&Bricks::sprBlue, {0.18f, 0.05f}},  {&Bricks::sprYellow, {-0.12f, 0.01f}},
    {&Bricks::sprRed, {0.025f, -0.04f}}};
}  // namespace

void MapFlyingBrick::Init(MapLevel& node, int index) {
  level = node;
  mapMonument = node.mapMonument;
  auto& packed = Box[index - 1];
  im->sprite = (*LazySLV<Bricks>()).*packed.sprite;
  pI = node.boxRt->WorldPosition() + packed.offset;
  pF = mapMonument->mapMonumentChest->Owner()->WorldPosition() +
       Vec2(Chance().Range(-0.4f, 0.4f), 0.8f) * Map::Instance->scaleMapContainer;
  rt->SetWorldPosition(pI);
  dir = pF.x > pI.x ? -1 : 1;
  h = Chance().Range(2.0f, 3.0f);
  rt->angle = a = Chance().Range(-20.0f, 20.0f);
  delay = float(InABox - index) * 0.1f + 1;
}

void MapFlyingBrick::OnUpdate() {
  if (!Waits(delay)) return Fly();
  if (delay > 0) return;
  level->BounceBox();
  if (Sounds::Instance) Sounds::Instance->Play_Map_Brickjump_Start();
}

// Fast at both ends, slow at the top.
void MapFlyingBrick::Fly() {
  lerp = std::min(1.0f, lerp + Time::Delta() * (3 * std::abs(lerp - 0.5f) + 0.5f));
  if (lerp >= 0.05f && std::exchange(changeParent, false))
    rt->SetParent(level->Owner()->Parent());  // out of the box, and over the other levels
  const float hh = Sin(lerp * 180);
  rt->SetWorldPosition({Lerp(pI.x, pF.x, lerp * lerp), Lerp(pI.y, pF.y, lerp) + h * hh});
  rt->scale = {1 + 0.5f * hh, 1 + 0.8f * hh};
  rt->angle = a + lerp * dir * 10;
  if (lerp >= 1) Land();
}

void MapFlyingBrick::Land() {
  auto& sprites = AtlasGUI2::state;
  GeneralFx::Wave(mapMonument->Owner(), pF, {}, sprites.sprHaloDashed, 0.5f, 1, 4);
  GeneralFx::RazireStars(mapMonument->Owner(), pF, {}, sprites.sprStarWhite, 2, 0.3f, 0.25f, 1, 0.4f, true);
  mapMonument->mapMonumentChest->Bounce();
  if (Sounds::Instance) Sounds::Instance->Play_Map_Brickjump_End();
  DestroyElement();
}
