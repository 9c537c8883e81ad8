#include "board/look/BrickView.h"

#include "board/GameBrickControl.h"
#include "board/look/BrickFx.h"
#include "data/state/LooksState.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "fx/EndlessFx.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/Prefabs.h"

static const Register<BrickView> type;

namespace {

Vec2 BrickSize() { return looksState.size; }

// Big bricks that are only white; the others have a picture for each colour.
struct WhitePicture {
  BigBoyType type;
  SpriteRef PlokBricksConfigurator::*sprite;
};
constexpr WhitePicture WhitePictures[] = {
    {BigBoyType::_2x2, &PlokBricksConfigurator::sprBigBoy22White},
    {BigBoyType::_4x1, &PlokBricksConfigurator::sprBigBoy41White},
    {BigBoyType::_3x1, &PlokBricksConfigurator::sprBigBoy31White},
    {BigBoyType::_1x3, &PlokBricksConfigurator::sprBigBoy13White},
};

struct SimonPart {
  SpriteRef PlokBricksConfigurator::*sprite;
  Vec2 pivot, offset;
};
constexpr SimonPart SimonParts[] = {
    {&PlokBricksConfigurator::sprSimonRed, {1, 0}, {-0.35f, 0.3f}},
    {&PlokBricksConfigurator::sprSimonYellow, {0, 0}, {0.35f, 0.3f}},
    {&PlokBricksConfigurator::sprSimonBlue, {1, 1}, {-0.35f, -0.35f}},
    {&PlokBricksConfigurator::sprSimonGreen, {0, 1}, {0.35f, -0.35f}},
};

// Where the bricks inside a bubble stand, by their number.
Vec2 InBubble(std::size_t count, std::size_t i) {
  constexpr Vec2 two[] = {{1, -1}, {-1, 1}}, three[] = {{1, -1}, {0, 1}, {-1, -1}},
                 four[] = {{1, -1}, {-1, 1}, {1, 1}, {-1, -1}};
  return (count == 2 ? two[i] : count == 3 ? three[i] : count == 4 ? four[i] : Vec2()) * 0.08f;
}

float Tilt(float most) { return Chance().Range(-most, most); }
void Wobble(const Ref<SceneObject>& skin) {
  auto blob = skin->Add<FxBlob>();
  blob->Init(0.025f, 150);  // a round as long as what else a gust moves
  blob->waitsForBreeze = true;
}

}  // namespace

Ref<BrickView> BrickView::Of(const GameBrickControl& brick) { return brick.Owner()->Get<BrickView>(); }

Ref<SceneObject> BrickView::Piece(Ref<SceneObject> parent, SpriteRef sprite, Vec2 position, Vec2 size) const {
  auto piece = Prefabs::CreatePrefabAnchored(parent, position, {}, sprite);
  piece->size = size == Vec2() ? BrickSize() : size;
  return piece;
}

Ref<SceneObject> BrickView::Layer(SpriteRef sprite, float scale) {
  return Piece(Owner(), sprite, {0, -GameBrickControl::multiH * float(offsetY)}, BrickSize() * scale);
}

void BrickView::SetSprite(const Ref<SceneObject>& piece, SpriteRef sprite) const {
  if (!piece) return;
  if (auto image = piece->Get<Image>()) image->sprite = sprite;
}

void BrickView::Build(const GameBrickControl& brick, const PlokBricksConfigurator& configurator) {
  sprites = &configurator;
  if (!brick.multiBricks.empty()) {
    shadow =
        Piece(Owner(), sprites->sprShadow, {0, -GameBrickControl::multiH * float(brick.multiBricks.size())});
    for (std::size_t i = brick.multiBricks.size(); i-- > 0; offsetY++)
      layers.insert(layers.begin(), Layer(sprites->GetAtlasSpriteFromColor(brick.multiBricks[i])));
  }
  if (brick.isBigBoy)
    BuildBig(brick);
  else if (brick.isPotter)
    BuildJar(brick);
  else if (brick.isBubble)
    BuildBubble(brick);
  else
    BuildBody(brick);
  BuildOverlays(brick);
  if (brick.isBlaster != BoosterType::NONE) ShowBlaster(brick);
}

void BrickView::BuildBig(const GameBrickControl& brick) {
  auto white = std::ranges::find(WhitePictures, brick.bigBoyType, &WhitePicture::type);
  auto sprite = white != std::end(WhitePictures)
                    ? sprites->*white->sprite
                    : sprites->GetAtlasBigBoySpriteFromColor(brick.bigBoyColor, brick.bigBoyType);
  auto [w, h] = SizeOf(brick.bigBoyType);
  Vec2 more(float(w - 1), float(h - 1));  // beyond its first cell
  bigBody = Piece(Owner(), sprite, {more.x / 2, -more.y / 2}, BrickSize() + more);
}

void BrickView::BuildBody(const GameBrickControl& brick) {
  if (brick.isBalloon) {
    balloon = Piece(Owner(), sprites->GetAtlasBalloonSpriteFromColor(brick.balloonColor), {}, {1.25f, 1.25f});
    Wobble(balloon);
    return;
  }
  if (brick.isWhiteColor) {
    body = Layer(sprites->GetAtlasWhiteColorSpriteFromColor(brick.whiteColor));
    Piece(body, sprites->sprWhiteCap);
  } else if (brick.isSimon) {
    body = Layer(sprites->sprSimonOff);
    std::string left = std::to_string(brick.digits);
    for (char c = '1'; c <= '4'; c++) {
      if (left.find(c) == left.npos) continue;
      auto& part = SimonParts[c - '1'];
      auto quadrant = Piece(body, sprites->*part.sprite, {}, BrickSize() * 0.5f);
      quadrant->name = c;
      quadrant->pivot = part.pivot;
    }
  } else if (brick.isBubbleMachine) {
    body = Layer(brick.bubbleMachineCounter < 1 ? sprites->sprBubbleMachineOff : sprites->sprBubbleMachineOn);
    ShowCounter(brick.bubbleMachineCounter);
  } else if (brick.isCoin) {
    body = Layer(sprites->sprCoin);
  } else if (brick.hasBody) {
    body = Layer(brick.color >= 1 ? sprites->GetAtlasSpriteFromColor(brick.color)
                 : brick.isFloor  ? sprites->sprFloor
                 : brick.isArmor  ? sprites->sprArmor
                 : brick.isClone  ? sprites->sprClone
                                  : sprites->sprWhite);
  }
}

void BrickView::BuildJar(const GameBrickControl& brick) {
  jar = Piece(Owner(), sprites->sprPotterBack);
  auto& colors = brick.potterColor;
  for (std::size_t i = 0; i < colors.size(); i++) {
    Vec2 at =
        colors.size() == 1 ? Vec2(0, -0.15f) : Vec2(0.2f * (float(i % 2) - 0.5f), -0.15f + 0.05f * float(i));
    auto inner = Piece(jar, sprites->GetAtlasSpriteFromColor(colors[i]), at, {0.7f, 0.7f});
    inner->angle = Tilt(5);
    inner->SetFirst();
    inside.push_back(inner);
  }
  Piece(jar, sprites->sprPotterFront);
  Piece(jar, sprites->sprPotterCap, {0, 0.44f}, {BrickSize().x, BrickSize().y / 2});
}

void BrickView::BuildBubble(const GameBrickControl& brick) {
  auto& colors = brick.innerBubbleList;
  for (std::size_t i = 0; i < colors.size(); i++) {
    auto inner = Piece(Owner(), sprites->GetAtlasSpriteFromColor(colors[i]), InBubble(colors.size(), i),
                       BrickSize() * 0.65f);
    inner->angle = Tilt(10);
    inside.push_back(inner);
  }
  bubble = Piece(Owner(), brick.isDoubleBubble ? sprites->sprBubbleDouble : sprites->sprBubble);
  Wobble(bubble);
}

void BrickView::BuildOverlays(const GameBrickControl& brick) {
  float scale = brick.isBubble ? 0.7f : 1;
  if (brick.isColourChanger) {
    ring = Layer(sprites->sprColourChanger, scale);
    if (auto sparkle = Instantiate(LoadTemplate("Game/ColourChange"), ring))
      particles = sparkle->GetInChildren<ColourChangingParticle>(true);
  }
  if (brick.isWood) wood = Layer(brick.isWoodFull ? sprites->sprWoodFull : sprites->sprWood, scale);
  if (brick.isIce) {
    ice = Layer(nullptr, scale);
    ShowIce(brick);
    if (body) {
      body->size = {1, 1};
      body->angle = Tilt(5);
    }
  }
  if (brick.isLocked) {
    auto lock = Piece(ice ? ice : wood ? wood : Front(), sprites->sprLocked);
    if (brick.isBubbleMachine) lock->SetFirst();
  }
  if (brick.isChain) {
    chain = Layer(sprites->sprChain, scale);
    chain->angle = float(Chance().Range(-3, 3));
  }
  if (brick.isShielded)
    shield = Piece(Owner(), brick.ShieldType == Shield::Vertical ? sprites->sprVerticalShield
                                                                 : sprites->sprHorizontalShield);
}

void BrickView::ShowIce(const GameBrickControl& brick) {
  SetSprite(ice, brick.isIceTriple   ? sprites->sprIceTriple
                 : brick.isIceDouble ? sprites->sprIceDouble
                 : body              ? sprites->sprIceWithInnerBrick
                                     : sprites->sprIce);
}

void BrickView::IceGone() {
  Destroy(ice);
  if (!body) return;
  body->size = BrickSize();
  body->angle = 0;
}

void BrickView::ShowCounter(int number) {
  if (number < 1) {
    Destroy(counter);
    return SetSprite(body, sprites->sprBubbleMachineOff);
  }
  if (!counter) counter = Piece(body, nullptr, {0.32f, -0.32f}, {0.3f, 0.3f});
  SetSprite(counter, sprites->GetAtlasSpriteNo(number));
}

Vec2 BrickView::SimonOffset(int color) const {
  return color >= 1 && color <= 4 ? SimonParts[color - 1].offset : Vec2();
}

void BrickView::RemoveSimon(int color) {
  if (body) Destroy(body->Find(std::to_string(color)));
}

void BrickView::ShowBlaster(const GameBrickControl& brick) {
  bool colourless = IsRainbow(brick.isBlaster) || brick.isBlaster == BoosterType::WILD_BRICK;
  if (brick.isSimon)
    SetSprite(body, sprites->sprSimonOn);
  else if (colourless || (brick.color >= 1 && brick.color <= 5))
    SetSprite(body, sprites->GetAtlasBlasterSpriteFromColor(brick.color, brick.isBlaster));
}

void BrickView::ShowNextLayer(int layersLeft) {
  if (layers.empty()) return;
  body = layers.front();
  layers.erase(layers.begin());
  if (!shadow) return;
  if (layersLeft > 0)
    shadow->position.y += GameBrickControl::multiH * 2 * 0.75f;
  else
    Destroy(shadow);
}
