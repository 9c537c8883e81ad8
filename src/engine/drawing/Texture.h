// Pixels that the renderer draws from: a decoded picture, a sheet that fills up with glyphs, or one that
// gathers sprites from the pages of the atlas. They are sent to the renderer when they are first drawn, and
// again if it is another one. A page itself is only a file to cut from.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <string>
#include <vector>

#include "engine/Math.h"

struct SDL_Renderer;
struct SDL_Texture;
struct Picture;
struct Sprite;

class Texture {
 public:
  Texture(int width, int height);  // clear, to be written with white in shades of coverage
  explicit Texture(const Picture& picture);
  // A raw page of premultiplied colours: "PIX1", width, height, 4 zero bytes, rows from the top.
  Texture(std::string file, int width, int height);
  static std::shared_ptr<Texture> ForCutouts(int width, int height);  // keeps no pixels of its own
  Texture(const Texture&) = delete;
  ~Texture();

  int Width() const { return width; }
  int Height() const { return height; }
  // Pixels from the upper left, as texture coordinates.
  Area Uv(Area pixels) const;
  Vec2 White() const;  // a place that is white: every texture has one, so plain areas need none of their own
  // One byte a pixel, rows from the top.
  void Write(int x, int y, int w, int h, const std::uint8_t* coverage);

  std::uint8_t AlphaAt(int x, int y) const {  // of what was written
    return pixels[std::size_t(y) * std::size_t(width) + std::size_t(x)];
  }

  struct Cutout {  // pixels of a page
    std::shared_ptr<const Texture> page;
    int x, y, width, height;
  };
  bool IsPage() const { return !file.empty(); }
  static Cutout CutoutOf(const Sprite& sprite);
  // Onto a free place, with its outermost pixels repeated once around it. Gives its texture coordinates.
  Area Paste(const Cutout& cutout, int x, int y);
  void Clear();    // all places are free again
  void Discard();  // for good: whoever still holds it holds no memory

  // Equal as long as what has been drawn from it would look the same; never that of another texture.
  std::uint64_t Stamp() const { return stamp; }
  SDL_Texture* On(const std::shared_ptr<SDL_Renderer>& renderer) const;

 private:
  struct Pasted {
    Cutout cutout;
    int x, y;
  };
  static std::uint64_t NextStamp();
  Texture(int width, int height, std::size_t depth);
  void Upload(SDL_Renderer& renderer) const;
  void SendRows(int top, int bottom) const;
  void Send(const Pasted& piece) const;
  void Release() const;

  int width, height;
  std::string file;
  struct Free {
    void operator()(std::uint8_t* p) const { std::free(p); }
  };
  std::unique_ptr<std::uint8_t[], Free> pixels;  // costs memory only where it was written
  std::size_t depth = 0;                         // bytes of each: a coverage, or four of a colour
  int rowsUsed = 0;
  mutable std::weak_ptr<SDL_Renderer> home;
  mutable SDL_Texture* made = nullptr;
  struct Rows {
    int top, bottom;
  };
  mutable std::vector<Rows> written;  // since they were sent
  std::vector<Pasted> pasted;
  mutable std::size_t pastedSent = 0;
  std::uint64_t stamp = NextStamp();
};
