// Drawing: what a frame costs before SDL gets it, and how much it adds to a bare SDL loop.
#include <SDL.h>
#include <benchmark/benchmark.h>

#include <chrono>

#include "engine/Engine.h"
#include "engine/Graphic.h"
#include "engine/Scene.h"
#include "engine/Text.h"
#include "engine/drawing/Screen.h"
#include "engine/drawing/SpriteSheets.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Texture.h"

namespace {

constexpr int Count = 2000;

Picture Ball() {
  Picture p{64, 64, std::vector<std::uint8_t>(64 * 64 * 4, 255)};
  p.CutRound();
  return p;
}

// Where the sprite is at a moment; the bare loop and ours draw the same.
struct Flight {
  Vec2 at;
  float angle;
  Color color;
  Flight(int i, int frame) {
    float t = float(frame) * 0.01f + float(i);
    at = {std::sin(t) * 3.3f, std::cos(t * 1.7f) * 6.3f};
    angle = t * 50;
    color = {0.5f + 0.5f * std::sin(t), 1, 1, 0.8f};
  }
};

struct Swarm {
  Engine engine{{}};
  SpriteRef sprite = Sprite::From(Ball(), {}, 64.0f * 6.8f * 2 / 1280 * 64.0f);
  std::vector<Ref<Image>> images;

  Swarm() {
    for (int i = 0; i < Count; i++) {
      auto image = NewObject("ball")->Add<Image>();
      image->sprite = sprite;
      image->Owner()->size = Vec2(64, 64) * (13.6f / 1280);
      images.push_back(image);
    }
  }
  void Move(int frame) {
    for (int i = 0; i < Count; i++) {
      Flight f(i, frame);
      auto& image = *images[std::size_t(i)];
      auto& o = *image.Owner();
      o.position = f.at;
      o.angle = f.angle;
      image.color = f.color;
    }
  }
};

// Until every pixel is there: reading one waits for all.
void Finish(SDL_Renderer* renderer) {
  SDL_Rect one{0, 0, 1, 1};
  std::uint32_t pixel;
  SDL_RenderReadPixels(renderer, &one, SDL_PIXELFORMAT_RGBA32, &pixel, 4);
}

void BareFrame(SDL_Renderer* renderer, SDL_Texture* texture, const Area& uv, int frame) {
  static std::vector<SDL_Vertex> corners(Count * 4);
  static std::vector<int> indices;
  SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
  SDL_RenderClear(renderer);
  for (int i = 0; i < Count; i++) {
    Flight f(i, frame);
    float c = Cos(f.angle) * 32, s = Sin(f.angle) * 32, unit = 1280 / 13.6f;
    Vec2 m{360 + f.at.x * unit, 640 - f.at.y * unit};
    auto byte = [&](float v) { return Uint8(v * f.color.a * 255); };
    SDL_Color color{byte(f.color.r), byte(f.color.g), byte(f.color.b), byte(1)};
    SDL_Vertex* v = &corners[std::size_t(i) * 4];
    v[0] = {{m.x - c - s, m.y + s - c}, color, {uv.min.x, uv.min.y}};
    v[1] = {{m.x + c - s, m.y - s - c}, color, {uv.max.x, uv.min.y}};
    v[2] = {{m.x + c + s, m.y - s + c}, color, {uv.max.x, uv.max.y}};
    v[3] = {{m.x - c + s, m.y + s + c}, color, {uv.min.x, uv.max.y}};
    if (indices.size() < Count * 6)
      for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(i * 4 + corner);
  }
  SDL_RenderGeometry(renderer, texture, corners.data(), Count * 4, indices.data(), Count * 6);
  Finish(renderer);
}

// At most 0.6 ms.
void MovingSpritesBeforeSDL(benchmark::State& state) {
  Swarm swarm;
  int frame = 0;
  for (auto _ : state) {
    swarm.Move(++frame);
    Stage::Get().Collect();
  }
}
BENCHMARK(MovingSpritesBeforeSDL)->Unit(benchmark::kMillisecond);

// `ratio`: at most 1.05. The two take turns, so that what else the machine does hits both.
void MovingSpritesAgainstABareLoop(benchmark::State& state) {
  Swarm swarm;
  if (!Stage::Get().DrawFrame()) return state.SkipWithError("no display");
  auto& renderer = Screen::Get().Renderer();
  std::vector<double> ours, bare;
  int frame = 0;
  auto time = [](auto&& draw) {
    auto start = std::chrono::steady_clock::now();
    draw();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
  };
  for (auto _ : state) {
    frame++;
    auto& place = SpriteSheets::Get().Find(*swarm.sprite);
    bare.push_back(time([&] { BareFrame(renderer.get(), place.texture->On(renderer), place.uv, frame); }));
    ours.push_back(time([&] {
      swarm.Move(frame);
      Stage::Get().DrawFrame();
      Finish(renderer.get());
    }));
  }
  auto middle = [](std::vector<double>& all) {
    std::nth_element(all.begin(), all.begin() + std::ptrdiff_t(all.size() / 2), all.end());
    return all[all.size() / 2];
  };
  state.counters["ours_ms"] = middle(ours);
  state.counters["bare_ms"] = middle(bare);
  state.counters["ratio"] = middle(ours) / middle(bare);
}
BENCHMARK(MovingSpritesAgainstABareLoop)->Unit(benchmark::kMillisecond)->Iterations(150);

// A screen at rest: rows with a picture and a text each, 300 objects. At most 0.05 ms.
void IdleScreen(benchmark::State& state) {
  Engine engine({});
  auto sprite = Sprite::From(Ball());
  auto list = NewObject("list");
  list->Fill();
  for (int i = 0; i < 100; i++) {
    auto row = NewObject("row", list);
    row->position = {float(i % 4) * 1.7f - 2.5f, float(i / 4) * 0.5f - 6};
    auto image = NewObject("image", row)->Add<Image>();
    image->sprite = sprite;
    image->Owner()->size = {0.4f, 0.4f};
    auto text = NewObject("text", row)->Add<Text>();
    text->text = "Row " + std::to_string(i);
    text->Owner()->size = {1.6f, 0.4f};
    text->fontSize = 0.3f;
  }
  Stage::Get().Collect();
  for (auto _ : state) {
    engine.Frame(1 / 60.0);
    Stage::Get().Collect();
  }
  state.counters["calls"] = Stage::Get().painter.Calls();
}
BENCHMARK(IdleScreen)->Unit(benchmark::kMicrosecond);

}  // namespace
