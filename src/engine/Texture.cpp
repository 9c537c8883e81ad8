#include "engine/Texture.h"

#include <SDL.h>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Sprite.h"

namespace {
// Below each texture: its last row again, so that nothing bleeds into the edge, then white rows.
constexpr int ExtraRows = 4;
constexpr int BandGap = 32;

SDL_BlendMode Premultiplied() {
  return SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA,
                                    SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE,
                                    SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
}

// A file's bytes without reading them twice.
struct Mapped {
  const std::uint8_t* bytes = nullptr;
  std::size_t size = 0;
  explicit Mapped(const std::string& file) {
    int f = open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (f < 0) return;
    struct stat s;
    if (fstat(f, &s) == 0 && s.st_size > 0) {
      void* p = mmap(nullptr, std::size_t(s.st_size), PROT_READ, MAP_PRIVATE, f, 0);
      if (p != MAP_FAILED) bytes = static_cast<const std::uint8_t*>(p), size = std::size_t(s.st_size);
    }
    close(f);
  }
  Mapped(const Mapped&) = delete;
  ~Mapped() {
    if (bytes) munmap(const_cast<std::uint8_t*>(bytes), size);
  }
};
}  // namespace

Texture::Texture(int width, int height)
    : width(width),
      height(height),
      pixels(static_cast<std::uint8_t*>(std::calloc(std::size_t(width) * std::size_t(height), 4))) {
  if (!pixels) throw std::bad_alloc();
}

Texture::Texture(const Picture& picture) : Texture(picture.width, picture.height) {
  auto& from = picture.pixels;
  for (std::size_t i = 0; i + 3 < from.size(); i += 4) {
    for (std::size_t c = i; c < i + 3; c++) pixels[c] = std::uint8_t((from[c] * from[i + 3] + 127) / 255);
    pixels[i + 3] = from[i + 3];
  }
  rowsUsed = height;
}

Texture::Texture(std::string file, int width, int height)
    : width(width), height(height), file(std::move(file)) {}

Texture::~Texture() { Release(); }

Area Texture::Uv(Area p) const {
  float w = float(width), h = float(height + ExtraRows);
  return {{p.min.x / w, p.min.y / h}, {p.max.x / w, p.max.y / h}};
}

Vec2 Texture::White() const { return {0.5f, (float(height) + 2.5f) / float(height + ExtraRows)}; }

void Texture::Write(int x, int y, int w, int h, const std::uint8_t* rgba) {
  for (int row = 0; row < h; row++)
    std::memcpy(&pixels[(std::size_t(y + row) * std::size_t(width) + std::size_t(x)) * 4],
                rgba + std::size_t(row) * std::size_t(w) * 4, std::size_t(w) * 4);
  rowsUsed = std::max(rowsUsed, y + h);
  // Letters come side by side: few bands, and no band over the whole height for two far ones.
  for (Rows& r : written)
    if (y <= r.bottom + BandGap && y + h >= r.top - BandGap) {
      r = {std::min(r.top, y), std::max(r.bottom, y + h)};
      return;
    }
  written.push_back({y, y + h});
}

void Texture::Release() const {
  if (auto renderer = home.lock(); renderer && made) SDL_DestroyTexture(made);
  home.reset();
  made = nullptr;
}

SDL_Texture* Texture::On(const std::shared_ptr<SDL_Renderer>& renderer) const {
  lastDrawn = Engine::Get().clock.frame;
  if (!made || home.lock() != renderer) {
    Release();
    Upload(*renderer);
    home = renderer;
  } else {
    for (const Rows& r : written) {
      SDL_Rect rows{0, r.top, width, std::min(r.bottom + 1, height) - r.top};
      SDL_UpdateTexture(made, &rows, &pixels[std::size_t(r.top) * std::size_t(width) * 4], width * 4);
    }
  }
  written.clear();
  return made;
}

void Texture::Upload(SDL_Renderer& renderer) const {
  made = SDL_CreateTexture(&renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width,
                           height + ExtraRows);
  if (!made) return LogError("a texture of {} x {} pixels: {}", width, height, SDL_GetError());
  // SDL's own software renderer knows only its plain mode: edges get a little darker there.
  if (SDL_SetTextureBlendMode(made, Premultiplied()) != 0) SDL_SetTextureBlendMode(made, SDL_BLENDMODE_BLEND);
  std::size_t row = std::size_t(width) * 4, size = row * std::size_t(height);
  auto send = [&](const std::uint8_t* from, int rows) {
    SDL_Rect all{0, 0, width, rows};
    SDL_UpdateTexture(made, &all, from, int(row));
    std::vector<std::uint8_t> below(row * ExtraRows, 255);
    std::memcpy(below.data(), from + size - row, row);
    SDL_Rect rest{0, height, width, ExtraRows};
    SDL_UpdateTexture(made, &rest, below.data(), int(row));
  };
  // Rows that were never written are never read: each band is sent with the clear row below it.
  if (file.empty()) return send(pixels.get(), std::min(rowsUsed + 1, height));

  Mapped page(file);
  std::uint32_t header[2] = {};
  if (page.size >= 16) std::memcpy(header, page.bytes + 4, 8);
  if (page.size == 16 + size && std::memcmp(page.bytes, "PIX1", 4) == 0 && int(header[0]) == width &&
      int(header[1]) == height)
    return send(page.bytes + 16, height);
  LogError("{} is missing or no page of {} x {} pixels", file, width, height);
  send(std::vector<std::uint8_t>(size, 255).data(), height);
}
