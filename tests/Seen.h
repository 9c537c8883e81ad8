// For tests that look: a small content folder with an atlas of its own, and questions to a picture.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Scene.h"

// The pixel at a place in the world.
inline Color Seen(const Picture& picture, Vec2 world) {
  Vec2 view = Engine::Get().ViewSize();
  int x = int((world.x / view.x + 0.5f) * float(picture.width)),
      y = int((0.5f - world.y / view.y) * float(picture.height));
  if (x < 0 || y < 0 || x >= picture.width || y >= picture.height) return {0, 0, 0, 0};
  const std::uint8_t* p = &picture.pixels[(std::size_t(y) * std::size_t(picture.width) + std::size_t(x)) * 4];
  return {float(p[0]) / 255, float(p[1]) / 255, float(p[2]) / 255, float(p[3]) / 255};
}

// Equal to the eye: what rounding on another machine changes does not count.
inline testing::AssertionResult Like(Color seen, Color wanted, float tolerance = 0.03f) {
  bool like = std::abs(seen.r - wanted.r) <= tolerance && std::abs(seen.g - wanted.g) <= tolerance &&
              std::abs(seen.b - wanted.b) <= tolerance;
  if (like) return testing::AssertionSuccess();
  std::string a, b;
  values::WritePlain(seen, a);
  values::WritePlain(wanted, b);
  return testing::AssertionFailure() << a << " is seen, not " << b;
}

// The mean difference of two pictures, 0 … 1; 1 where their sizes differ.
inline float Difference(const Picture& a, const Picture& b) {
  if (a.width != b.width || a.height != b.height || a.Empty()) return 1;
  double sum = 0;
  for (std::size_t i = 0; i < a.pixels.size(); i++) sum += std::abs(int(a.pixels[i]) - int(b.pixels[i]));
  return float(sum / 255 / double(a.pixels.size()));
}

// A screen or piece as it looks after some seconds.
inline Picture Shown(Ref<SceneObject> original, float seconds = 0) {
  auto copy = Instantiate(original);
  for (float t = 0; t <= seconds; t += 1 / 60.0f) Engine::Get().Frame(1 / 60.0);
  Picture seen = Device::CaptureScreen();
  Destroy(copy);
  return seen;
}

// Pages with borders of repeated pixels, as the build makes them. Each sprite is drawn by a function of its
// pixels.
class TinyAtlas {
 public:
  using Paint = Color (*)(int x, int y);
  struct Piece {
    std::string name;
    int width, height;
    Paint paint;
    std::string rest = "16 0.5 0.5 0 0 0 0";  // pixels a unit, pivot, margins
  };

  explicit TinyAtlas(const std::vector<Piece>& pieces, int size = 128) {
    folder = testing::TempDir() + "atlas-" + std::to_string(getpid());
    std::filesystem::create_directories(folder + "/atlas");
    std::vector<std::uint8_t> page(std::size_t(size * size * 4));
    std::ofstream list(folder + "/atlas/Tiny.atlas");
    list << "page Tiny.pix " << size << " " << size << "\n";
    int left = 2, top = 2, row = 0;
    for (auto& piece : pieces) {
      if (left + piece.width + 2 > size) left = 2, top += row + 4, row = 0;
      for (int y = -2; y < piece.height + 2; y++)
        for (int x = -2; x < piece.width + 2; x++) {
          Color c = piece.paint(std::clamp(x, 0, piece.width - 1), std::clamp(y, 0, piece.height - 1));
          float light[] = {c.r * c.a, c.g * c.a, c.b * c.a, c.a};
          for (int i = 0; i < 4; i++)
            page[std::size_t(((top + y) * size + left + x) * 4 + i)] =
                std::uint8_t(std::lround(light[i] * 255));
        }
      list << "sprite " << piece.name << " 0 " << left << " " << top << " " << piece.width << " "
           << piece.height << " " << piece.rest << "\n";
      left += piece.width + 4;
      row = std::max(row, piece.height);
    }
    std::ofstream raw(folder + "/atlas/Tiny.pix", std::ios::binary);
    std::uint32_t header[] = {std::uint32_t(size), std::uint32_t(size), 0};
    raw.write("PIX1", 4).write(reinterpret_cast<char*>(header), 12);
    raw.write(reinterpret_cast<char*>(page.data()), std::streamsize(page.size()));
  }
  ~TinyAtlas() { std::filesystem::remove_all(folder); }

  std::string folder;
};
