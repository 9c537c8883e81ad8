// What the parts of drawing give together, from content files.
#include "Seen.h"
#include "engine/Particles.h"
#include "engine/Resources.h"

namespace {

// A panel with a sliced frame slides in by its animator, with text on it; a burst of light goes off beside
// it.
TEST(Looks, AScreenFromAFileMovesAndComesToRest) {
  TinyAtlas atlas{{
      {"frame", 16, 16,
       [](int x, int y) {
         return x >= 4 && x < 12 && y >= 4 && y < 12 ? Color{0, 1, 0, 1} : Color{1, 0, 0, 1};
       },
       "16 0.5 0.5 4 4 4 4"},
      {"light", 8, 8, [](int, int) { return Color{}; }},
  }};
  std::ofstream(atlas.folder + "/Panel.xml") << R"(
    <node name="Screen" anchor="fill">
      <image name="Panel" sprite="frame" mode="SLICED" size="4 4">
        <Animator>
          <clip name="Entry" time="0.1" then="Show"><move to="0 -12"/></clip>
          <clip name="Show" time="0.4" then="Rest">
            <move from="0 -12" to="0 0" time="0.2" ease="LINEAR"/>
            <cue at="0.2" call="#Burst.Play"/>
          </clip>
          <clip name="Rest" time="1" loop="true"/>
        </Animator>
      </image>
      <node name="Burst" pos="0 5">
        <ParticleSystem sprite="light" playOnEnable="false" burst="30" speed="0 0.5" life="0.2 0.3" startSize="1"/>
      </node>
    </node>)";
  Engine engine{{.width = 360, .height = 640, .content = atlas.folder, .seed = 7}};
  auto panel = LoadTemplate("Panel");
  ASSERT_TRUE(panel);
  constexpr Color Black{0, 0, 0, 1}, Red{1, 0, 0, 1}, Green{0, 1, 0, 1};

  auto out = Shown(panel);
  EXPECT_TRUE(Like(Seen(out, {0, 0}), Black));
  auto lit = Shown(panel, 0.4f);
  EXPECT_TRUE(Like(Seen(lit, {0, 0}), Green));
  EXPECT_TRUE(Like(Seen(lit, {1.9f, 0}), Red));
  EXPECT_GT(Seen(lit, {0, 5}).r, 0.5f);
  auto rest = Shown(panel, 1);
  EXPECT_TRUE(Like(Seen(rest, {0, 5}), Black));
  EXPECT_GT(Difference(lit, out), 0.02f);
  EXPECT_LT(Difference(rest, Shown(panel, 1.2f)), 0.0001f);
}

// A pool takes an explosion back after its duration: nothing of it may still fly then.
TEST(Looks, ExplosionsAreOverInTime) {
  Engine engine{{.drawing = false, .seed = 3}};
  auto files = Resources::Files("Explosions", ".xml");
  EXPECT_FALSE(files.empty());
  for (auto& file : files) {
    std::string name = std::filesystem::path(file).stem();
    auto burst = Instantiate(LoadTemplate("Explosions/" + name))->Get<ParticleSystem>();
    ASSERT_TRUE(burst) << name;
    EXPECT_EQ(burst->duration, std::floor(burst->duration)) << name;
    engine.Frame(0.1);
    EXPECT_TRUE(burst->Playing()) << name;
    for (float t = 0; t < burst->duration + 0.05f; t += 0.1f) engine.Frame(0.1);
    EXPECT_FALSE(burst->Playing()) << name;
    Destroy(burst->Owner());
  }
}

}  // namespace
