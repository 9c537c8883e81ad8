// What is drawn: images in all their modes, colours that add up, groups, clips and their order.
#include "Seen.h"
#include "engine/Graphic.h"
#include "engine/drawing/Stage.h"

namespace {

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1}, White{1, 1, 1, 1}, Black{0, 0, 0, 1};

class DrawTest : public testing::Test {
 protected:
  TinyAtlas atlas{{
      {"solid", 16, 16, [](int, int) { return White; }},
      {"halves", 16, 16, [](int x, int) { return x < 8 ? Red : Blue; }},
      {"levels", 16, 16, [](int, int y) { return y < 8 ? Red : Blue; }},
      // A red frame, 4 pixels wide, round a green middle.
      {"frame", 16, 16, [](int x, int y) { return x >= 4 && x < 12 && y >= 4 && y < 12 ? Green : Red; },
       "16 0.5 0.5 4 4 4 4"},
      {"glass", 16, 16, [](int, int) { return Red.WithAlpha(0.5f); }},
  }};
  Engine engine{{.width = 360, .height = 640, .content = atlas.folder}};

  Ref<Image> Add(std::string sprite, Vec2 at, Vec2 size, Ref<SceneObject> parent = {}) {
    auto image = NewObject(sprite, parent)->Add<Image>();
    image->Owner()->position = at;
    image->Owner()->size = size;
    if (!sprite.empty()) image->sprite = Sprite::Load(sprite);
    return image;
  }
};

TEST_F(DrawTest, LaterSiblingsLieOnTopWhateverTheirTextures) {
  Picture own{4, 4, std::vector<std::uint8_t>(64, 255)};
  Add("halves", {0, 0}, {4, 4});
  auto other = Add("", {1, 0}, {2, 2});
  other->sprite = Sprite::From(own);
  other->color = Green;
  Add("solid", {1.5f, 0}, {1, 1})->color = Black;
  Add("solid", {0, 5}, {1, 1});  // touches nothing: shares the first call
  auto seen = Device::CaptureScreen();
  EXPECT_TRUE(Like(Seen(seen, {-1, 0}), Red));
  EXPECT_TRUE(Like(Seen(seen, {1.9f, 1.5f}), Blue));
  EXPECT_TRUE(Like(Seen(seen, {0.5f, 0}), Green));
  EXPECT_TRUE(Like(Seen(seen, {1.5f, 0}), Black));
  EXPECT_TRUE(Like(Seen(seen, {0, 5}), White));
  EXPECT_TRUE(Like(Seen(seen, {3, 5}), Black));
  Stage::Get().Collect();
  EXPECT_EQ(Stage::Get().painter.Calls(), 3);
}

TEST_F(DrawTest, SlicedKeepsItsFrameAndTilesShowNoSeam) {
  auto sliced = Add("frame", {0, 2}, {6, 3});
  sliced->mode = ImageMode::SLICED;
  auto tiled = Add("solid", {0.03f, -3.02f}, {6.37f, 3.21f});
  tiled->mode = ImageMode::TILED;
  tiled->color = Blue;
  auto seen = Device::CaptureScreen();
  EXPECT_TRUE(Like(Seen(seen, {-2.85f, 2}), Red));
  EXPECT_TRUE(Like(Seen(seen, {-1.5f, 2}), Green));
  EXPECT_TRUE(Like(Seen(seen, {1.5f, 3.1f}), Green));
  EXPECT_TRUE(Like(Seen(seen, {2.85f, 3.4f}), Red));
  for (float x = -3.05f; x < 3.1f; x += 0.01f)
    for (float y : {-4.5f, -3.02f, -1.5f}) ASSERT_TRUE(Like(Seen(seen, {x, y}), Blue)) << x << " " << y;
}

TEST_F(DrawTest, AMirroredBackdropGoesOnAtBothSides) {
  Add("halves", {0.5f, 0}, {2, 2})->mode = ImageMode::MIRRORED;  // its own edges at -0.5 and 1.5
  auto seen = Device::CaptureScreen();
  for (float x = -3.7f; x < 3.7f; x += 0.01f) {
    const float fromBlue =
        std::abs(std::remainder(x - 1.5f, 4.0f));  // one unit of it on each side of an edge
    if (std::abs(fromBlue - 1) > 0.1f) ASSERT_TRUE(Like(Seen(seen, {x, 0}), fromBlue < 1 ? Blue : Red)) << x;
  }
}

TEST_F(DrawTest, FilledShowsItsShare) {
  struct Case {
    FillFrom from;
    float fill;
    Vec2 shown, hidden;
  } cases[] = {
      {FillFrom::LEFT, 0.4f, {-0.3f, 0}, {0, 0}},
      {FillFrom::RIGHT, 0.4f, {0.3f, 0}, {0, 0}},
      {FillFrom::BOTTOM, 0.4f, {0, -0.3f}, {0, 0}},
      {FillFrom::TOP, 0.4f, {0, 0.3f}, {0, 0}},
      {FillFrom::CLOCKWISE, 0.3f, {0.5f, 0.8f}, {-0.5f, 0.8f}},
      {FillFrom::CLOCKWISE, 0.3f, {0.8f, -0.1f}, {0.3f, -0.8f}},
      {FillFrom::COUNTERCLOCKWISE, 0.6f, {-0.8f, -0.5f}, {0.8f, 0.5f}},
  };
  auto image = Add("solid", {0, 0}, {2, 2});
  image->mode = ImageMode::FILLED;
  for (auto& c : cases) {
    image->fillFrom = c.from;
    image->fill = c.fill;
    auto seen = Device::CaptureScreen();
    EXPECT_TRUE(Like(Seen(seen, c.shown), White)) << EnumName(c.from);
    EXPECT_TRUE(Like(Seen(seen, c.hidden), Black)) << EnumName(c.from);
  }
}

TEST_F(DrawTest, TintAlphaAndLightMixAsColoursDo) {
  auto group = NewObject("group")->Add<CanvasGroup>();
  auto ground = Add("solid", {0, 0}, {6, 6});
  ground->color = Blue;
  group->Owner()->SetLast();
  Add("glass", {-1, 0}, {1, 1}, group->Owner());
  auto light = Add("solid", {1, 0}, {1, 1}, group->Owner());
  light->color = Color{1, 0, 0, 0.5f};
  light->additive = true;
  auto seen = Device::CaptureScreen();
  EXPECT_TRUE(Like(Seen(seen, {-1, 0}), {0.5f, 0, 0.5f}));
  EXPECT_TRUE(Like(Seen(seen, {1, 0}), {0.5f, 0, 1}));
  group->alpha = 0.5f;
  seen = Device::CaptureScreen();
  EXPECT_TRUE(Like(Seen(seen, {-1, 0}), {0.25f, 0, 0.75f}));
  EXPECT_TRUE(Like(Seen(seen, {1, 0}), {0.25f, 0, 1}));
  group->visible = false;
  EXPECT_TRUE(Like(Seen(Device::CaptureScreen(), {1, 0}), Blue));
}

TEST_F(DrawTest, ClipCutsUprightAndTurnedPicturesAlike) {
  auto window = NewObject("window");
  window->size = {2, 2};
  window->Add<ClipArea>();
  auto image = Add("halves", {0.5f, 0}, {4, 4}, window);
  for (float angle : {0.0f, 180.0f, 30.0f}) {
    image->Owner()->angle = angle;
    auto seen = Device::CaptureScreen();
    bool turned = angle == 180;
    EXPECT_TRUE(Like(Seen(seen, {-0.9f, 0}), turned ? Blue : Red)) << angle;
    EXPECT_TRUE(Like(Seen(seen, {0.9f, 0}), turned ? Red : Blue)) << angle;
    EXPECT_TRUE(Like(Seen(seen, {1.1f, 0}), Black)) << angle;
    EXPECT_TRUE(Like(Seen(seen, {0, 1.1f}), Black)) << angle;
  }
  Stage::Get().Collect();
  EXPECT_EQ(Stage::Get().painter.Calls(), 1);
}

TEST_F(DrawTest, AnUnknownSpriteIsHardToMiss) {
  auto image = Add("nowhere", {0, 0}, {2, 2});
  auto seen = Seen(Device::CaptureScreen(), {0.1f, 0.1f});
  EXPECT_GT(seen.r, 0.9f);
  EXPECT_TRUE(image->sprite);
}

TEST(Pictures, SurviveTheirFilesAndRefuseOthers) {
  Picture picture{40, 20, {}};
  for (int i = 0; i < 800; i++)
    for (int v : {i % 40 * 6, i / 40 * 12, 90, 255}) picture.pixels.push_back(std::uint8_t(v));
  auto png = Picture::Decode(picture.EncodePng());
  EXPECT_EQ(png.pixels, picture.pixels);
  EXPECT_LT(Difference(Picture::Decode(picture.EncodeJpeg()), picture), 0.02f);
  EXPECT_TRUE(Picture::Decode("GIF89a").Empty());
  EXPECT_TRUE(Picture::Decode(picture.EncodePng().substr(0, 60)).Empty());
  // A header that claims 50,000 x 50,000 pixels is not believed.
  auto huge = picture.EncodePng();
  huge.replace(16, 8, std::string("\0\0\xc3\x50\0\0\xc3\x50", 8));
  EXPECT_TRUE(Picture::Decode(huge).Empty());

  png.CutRound();
  EXPECT_EQ(png.pixels[3], 0);
  EXPECT_EQ(png.pixels[(10 * 40 + 20) * 4 + 3], 255);
}

}  // namespace
