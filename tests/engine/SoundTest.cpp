// Sounds run by the engine's clock where there is no device.
#include <fstream>

#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Scene.h"
#include "engine/Sound.h"

namespace {

// Half a second of silence, 8,000 samples a second.
std::string Wav(std::size_t samples) {
  auto n = [](std::uint32_t v, int bytes) {
    return std::string(reinterpret_cast<const char*>(&v), std::size_t(bytes));
  };
  std::uint32_t size = std::uint32_t(samples * 2);
  return "RIFF" + n(36 + size, 4) + "WAVEfmt " + n(16, 4) + n(1, 2) + n(1, 2) + n(8000, 4) + n(16000, 4) +
         n(2, 2) + n(16, 2) + "data" + n(size, 4) + std::string(size, '\0');
}

struct SoundTest : testing::Test {
  std::string folder = testing::TempDir() + "plok-sound";
  void SetUp() override {
    Files::MakeFolder(folder + "/Sounds");
    Files::Write(folder + "/Sounds/half.wav", Wav(4000));
    Files::Write(folder + "/Sounds/broken.wav", "RIFF, but no more");
  }
};

TEST_F(SoundTest, ClipsEndLoopPauseAndFollowThePitch) {
  Engine engine({.drawing = false, .content = folder});
  auto clip = SoundClip::Load("Sounds/half");
  ASSERT_TRUE(clip);
  EXPECT_FLOAT_EQ(clip->length, 0.5f);
  EXPECT_EQ(clip, SoundClip::Load("Sounds/half")) << "loaded once";
  EXPECT_FALSE(SoundClip::Load("Sounds/broken"));

  auto source = NewObject("s")->Add<SoundSource>();
  source->clip = clip;
  auto run = [&](float seconds) {
    for (float t = 0; t < seconds - 0.001f; t += 0.05f) engine.Frame(0.05);
  };
  source->Play();
  run(0.4f);
  EXPECT_TRUE(source->Playing());
  run(0.15f);
  EXPECT_FALSE(source->Playing());

  source->pitch = 2;
  source->Play();
  run(0.3f);
  EXPECT_FALSE(source->Playing()) << "twice as fast";

  source->pitch = 1;
  source->loop = true;
  source->Play();
  run(0.7f);
  EXPECT_NEAR(source->Position(), 0.2f, 0.01f);
  source->Pause();
  run(0.2f);
  EXPECT_FALSE(source->Playing());
  source->Resume();
  EXPECT_NEAR(source->Position(), 0.2f, 0.01f);
  source->Owner()->SetActive(false);
  EXPECT_FALSE(source->Playing());
}

}  // namespace
