// Pixels that the renderer draws from: a page of an atlas, a decoded picture, or a sheet that fills up with
// glyphs. They are sent to the renderer when they are first drawn, and again if it is another one.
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

class Texture {
 public:
  Texture(int width, int height);  // clear, to be written
  explicit Texture(const Picture& picture);
  // A raw page of premultiplied colours: "PIX1", width, height, 4 zero bytes, rows from the top.
  Texture(std::string file, int width, int height);
  Texture(const Texture&) = delete;
  ~Texture();

  int Width() const { return width; }
  int Height() const { return height; }
  // Pixels from the upper left, as texture coordinates.
  Area Uv(Area pixels) const;
  Vec2 White() const;  // a place that is white: every texture has one, so plain areas need none of their own
  // Premultiplied pixels, rows from the top.
  void Write(int x, int y, int w, int h, const std::uint8_t* rgba);

  std::uint8_t AlphaAt(int x, int y) const {  // of what was written
    return pixels[(std::size_t(y) * std::size_t(width) + std::size_t(x)) * 4 + 3];
  }

  SDL_Texture* On(const std::shared_ptr<SDL_Renderer>& renderer) const;
  void Release() const;  // frees the renderer's copy until it is drawn again
  std::int64_t LastDrawn() const { return lastDrawn; }

 private:
  void Upload(SDL_Renderer& renderer) const;

  int width, height;
  std::string file;
  struct Free {
    void operator()(std::uint8_t* p) const { std::free(p); }
  };
  std::unique_ptr<std::uint8_t[], Free> pixels;  // costs memory only where it was written
  int rowsUsed = 0;
  mutable std::weak_ptr<SDL_Renderer> home;
  mutable SDL_Texture* made = nullptr;
  struct Rows {
    int top, bottom;
  };
  mutable std::vector<Rows> written;  // since they were sent
  mutable std::int64_t lastDrawn = 0;
};
