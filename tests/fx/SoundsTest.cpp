// Which source plays what. The scene of the game's sounds, without a device.
#include "data/PlayerPrefsManager.h"
#include "engine/Engine.h"
#include "engine/Resources.h"
#include "fx/Sounds.h"

namespace {

struct SoundsTest : testing::Test {
  Engine engine{{.drawing = false}};
  std::vector<Ref<SoundSource>> sources;  // of the pool; the one at 6 is the fuse's
  Ref<SceneObject> voices;
  void SetUp() override {
    voices = Instantiate(LoadTemplate("UI/Main"))->Find("Voices");
    for (int i = 1; i <= 10; i++)
      sources.push_back(voices->Find("Voice" + std::to_string(i))->Get<SoundSource>());
  }
  // The sources that play a clip of that name.
  std::vector<int> Where(std::string_view name) {
    std::vector<int> found;
    for (int i = 0; i < int(sources.size()); i++)
      if (auto& s = sources[std::size_t(i)]; s->Playing() && s->clip->name.ends_with(name))
        found.push_back(i);
    return found;
  }
  using Indices = std::vector<int>;
};

TEST_F(SoundsTest, AGroupNeverPilesUp) {
  auto& sounds = *Sounds::Instance;
  sounds.Play_Coin_Count();
  sounds.Play_Coin_Count();
  EXPECT_EQ(Where("coin_count"), Indices{0}) << "starts again where it was";
  sounds.Play_Coin_Drop();
  EXPECT_EQ(Where("coin_drop"), Indices{1}) << "another sound of the group finds an idle source";
  for (auto play : {&Sounds::Play_Game_Ice_Break, &Sounds::Play_Game_Wood, &Sounds::Play_Game_Clone,
                    &Sounds::Play_Game_Chain, &Sounds::Play_Click_Tic, &Sounds::Play_Score_Reward_Tic})
    (sounds.*play)();
  for (auto& source : sources)
    if (!source->Playing()) source->clip = sources[0]->clip, source->Play();
  sounds.Play_Game_Bigboy();
  EXPECT_EQ(Where("bigboy"), Indices{}) << "all are busy: dropped";

  sounds.StopSound();
  PlayerPrefsManager::state.settingsSoundOn = false;
  sounds.Play_Coin_Count();
  EXPECT_EQ(Where("coin_count"), Indices{});
}

TEST_F(SoundsTest, TheFuseBurnsAsLongAsOneBombDoes) {
  auto& sounds = *Sounds::Instance;
  sounds.Play_Game_Bomb_Fuse();
  sounds.Play_Game_Bomb_Fuse();
  sounds.Stop_Game_Bomb_Fuse(false);
  EXPECT_EQ(Where("fuse"), Indices{6});
  EXPECT_TRUE(sources[6]->loop);
  sounds.Stop_Game_Bomb_Fuse(false);
  EXPECT_EQ(Where("fuse"), Indices{});
  EXPECT_FALSE(sources[6]->loop);

  PlayerPrefsManager::state.settingsSoundOn = false;
  sounds.Play_Game_Bomb_Fuse();
  EXPECT_FALSE(sources[6]->loop) << "what plays there next would never end";
}

TEST_F(SoundsTest, SongAndFuseOutlastAnyNumberOfOtherSounds) {
  auto song = voices->Find("Song")->Get<SoundSource>();
  song->clip = SoundClip::Load("Sounds/song_map");
  song->Play();
  Sounds::Instance->Play_Game_Bomb_Fuse();
  for (int i = 0; i < 60; i++) sources[0]->PlayOneShot(sources[6]->clip);
  EXPECT_TRUE(song->Playing());
  EXPECT_EQ(Where("fuse"), Indices{6});
}

TEST_F(SoundsTest, ALargeExplosionIsHeardEachTimeItIsShown) {
  auto explosion = Instantiate(LoadTemplate("Explosions/SuperBlue"));
  for (int i = 0; i < 2; i++) {
    engine.Frame(0.01);
    EXPECT_EQ(Where("match_blue").size(), 1u) << i;
    Sounds::Instance->StopSound();
    explosion->SetActive(false);
    explosion->SetActive(true);
  }
}

}  // namespace
