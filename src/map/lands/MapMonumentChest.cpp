#include "map/lands/MapMonumentChest.h"

#include "fx/AtlasGUI2.h"
#include "fx/FxBoing.h"
#include "fx/FxBounce.h"

static const Register<MapMonumentChest> type;

void MapMonumentChest::Bind(Fields& f) {
  f("chestIm", chestIm)("chestCounter", chestCounter)("chestPartsIm", chestPartsIm)("fxBounce", fxBounce);
}

void MapMonumentChest::OnCreate() {
  chestOnTheRight = Owner()->WorldPosition().x >= 0;
  ShowClosed();
}

void MapMonumentChest::ShowClosed() {
  Owner()->SetActive(true);
  chestIm->sprite = AtlasGUI2::GetChestSprite(0, chestOnTheRight);
  chestCounter->SetActive(false);
}

void MapMonumentChest::ShowOpen(int parts, bool bounce) {
  Owner()->SetActive(true);
  chestIm->sprite = AtlasGUI2::GetChestSprite(std::min(parts, 4) + 1, chestOnTheRight);
  chestCounter->SetActive(true);
  chestPartsIm->sprite = AtlasGUI2::GetChestSpriteNo(parts);
  if (!bounce) return;
  Owner()->GetOrAdd<FxBoing>()->Init(1, 0.2f, false, 2500, true);
  Bounce();
}

void MapMonumentChest::Bounce() {
  if (fxBounce) fxBounce->Init(BounceType::FLAT, 0.5f, 1500, 20);
}
