#include "engine/drawing/Texture.h"

#include <SDL.h>
#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <cstring>
#include <span>

#include "engine/Log.h"
#include "engine/Sprite.h"

namespace {
// Below each texture: its last row again, so that nothing bleeds into the edge, then white rows.
constexpr int ExtraRows = 4;
constexpr int BandGap = 32;
constexpr int RowsAtOnce = 128;  // on their way to the renderer

SDL_BlendMode Premultiplied() {
  return SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA,
                                    SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ONE,
                                    SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
}

// Read row by row, so that the page as a whole never comes into memory.
class PageFile {
 public:
  PageFile(const std::string& name, int width, int height)
      : file(open(name.c_str(), O_RDONLY | O_CLOEXEC)), width(width) {
    std::uint32_t header[4] = {};
    good = read(file, header, sizeof header) == HeaderSize && std::memcmp(header, "PIX1", 4) == 0 &&
           int(header[1]) == width && int(header[2]) == height &&
           lseek(file, 0, SEEK_END) == Offset(0, height);
    if (!good) LogError("{} is missing or no page of {} x {} pixels", name, width, height);
  }
  PageFile(const PageFile&) = delete;
  ~PageFile() {
    if (file >= 0) close(file);
  }
  // What can't be read is white.
  void Read(int x, int y, std::span<std::uint32_t> row) const {
    if (!good || pread(file, row.data(), row.size_bytes(), Offset(x, y)) != ssize_t(row.size_bytes()))
      std::ranges::fill(row, 0xffffffff);
  }

 private:
  static constexpr off_t HeaderSize = 16;
  off_t Offset(int x, int y) const { return HeaderSize + (off_t(y) * width + x) * 4; }

  int file, width;
  bool good;
};
}  // namespace

Texture::Texture(int width, int height) : Texture(width, height, 1) {}

Texture::Texture(int width, int height, std::size_t depth)
    : width(width),
      height(height),
      pixels(static_cast<std::uint8_t*>(std::calloc(std::size_t(width) * std::size_t(height), depth))),
      depth(depth) {
  if (!pixels) throw std::bad_alloc();
}

Texture::Texture(const Picture& picture) : Texture(picture.width, picture.height, 4) {
  auto& from = picture.pixels;
  for (std::size_t i = 0; i + 3 < from.size(); i += 4) {
    for (std::size_t c = i; c < i + 3; c++) pixels[c] = std::uint8_t((from[c] * from[i + 3] + 127) / 255);
    pixels[i + 3] = from[i + 3];
  }
  rowsUsed = height;
}

Texture::Texture(std::string file, int width, int height)
    : width(width), height(height), file(std::move(file)) {}

std::shared_ptr<Texture> Texture::ForCutouts(int width, int height) {
  return std::make_shared<Texture>(std::string(), width, height);
}

Texture::~Texture() { Release(); }

std::uint64_t Texture::NextStamp() {
  static std::atomic<std::uint64_t> last = 0;
  return ++last;
}

Area Texture::Uv(Area p) const {
  float w = float(width), h = float(height + ExtraRows);
  return {{p.min.x / w, p.min.y / h}, {p.max.x / w, p.max.y / h}};
}

Vec2 Texture::White() const { return {0.5f, (float(height) + 2.5f) / float(height + ExtraRows)}; }

void Texture::Write(int x, int y, int w, int h, const std::uint8_t* coverage) {
  for (int row = 0; row < h; row++)
    std::memcpy(&pixels[std::size_t(y + row) * std::size_t(width) + std::size_t(x)],
                coverage + std::size_t(row) * std::size_t(w), std::size_t(w));
  rowsUsed = std::max(rowsUsed, y + h);
  stamp = NextStamp();
  // Letters come side by side: few bands, and no band over the whole height for two far ones.
  for (Rows& r : written)
    if (y <= r.bottom + BandGap && y + h >= r.top - BandGap) {
      r = {std::min(r.top, y), std::max(r.bottom, y + h)};
      return;
    }
  written.push_back({y, y + h});
}

Texture::Cutout Texture::CutoutOf(const Sprite& s) {
  const Vec2 all{float(s.texture->width), float(s.texture->height + ExtraRows)};
  const Vec2 corner = s.uv.min * all, size = s.uv.Size() * all;
  auto whole = [](float v) { return int(std::lround(v)); };
  return {s.texture, whole(corner.x), whole(corner.y), std::max(whole(size.x), 1),
          std::max(whole(size.y), 1)};
}

Area Texture::Paste(const Cutout& cutout, int x, int y) {
  pasted.push_back({cutout, x, y});
  return Uv({{float(x), float(y)}, {float(x + cutout.width), float(y + cutout.height)}});
}

void Texture::Clear() {
  pasted.clear();
  pastedSent = 0;
  stamp = NextStamp();
}

void Texture::Discard() {
  depth = 0;
  Release();
  Clear();
  pixels.reset();
  written.clear();
}

void Texture::Release() const {
  if (auto renderer = home.lock(); renderer && made) SDL_DestroyTexture(made);
  home.reset();
  made = nullptr;
}

SDL_Texture* Texture::On(const std::shared_ptr<SDL_Renderer>& renderer) const {
  if (!made || home.lock() != renderer) {
    Release();
    Upload(*renderer);
    home = renderer;
    pastedSent = 0;
  } else {
    for (const Rows& r : written) SendRows(r.top, std::min(r.bottom + 1, height));
  }
  written.clear();
  for (; made && pastedSent < pasted.size(); pastedSent++) Send(pasted[pastedSent]);
  return made;
}

void Texture::Upload(SDL_Renderer& renderer) const {
  made = SDL_CreateTexture(&renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width,
                           height + ExtraRows);
  if (!made) return LogError("a texture of {} x {} pixels: {}", width, height, SDL_GetError());
  // SDL's own software renderer knows only its plain mode: edges get a little darker there.
  if (SDL_SetTextureBlendMode(made, Premultiplied()) != 0) SDL_SetTextureBlendMode(made, SDL_BLENDMODE_BLEND);
  const std::size_t row = std::size_t(width) * 4;
  std::vector<std::uint8_t> below(row * ExtraRows, 255);
  if (depth == 4) std::memcpy(below.data(), &pixels[row * std::size_t(height - 1)], row);
  if (depth == 1) std::memset(below.data(), 0, row);
  SDL_Rect rest{0, height, width, ExtraRows};
  SDL_UpdateTexture(made, &rest, below.data(), int(row));
  // Rows that were never written are never read: each band is sent with the clear row below it.
  if (pixels) SendRows(0, std::min(rowsUsed + 1, height));
}

void Texture::SendRows(int top, int bottom) const {
  std::vector<std::uint32_t> band;
  for (; top < bottom; top += RowsAtOnce) {
    const SDL_Rect rows{0, top, width, std::min(RowsAtOnce, bottom - top)};
    const std::uint8_t* from = &pixels[std::size_t(top) * std::size_t(width) * depth];
    if (depth == 1) {
      band.resize(std::size_t(width) * std::size_t(rows.h));
      for (std::size_t i = 0; i < band.size(); i++) band[i] = from[i] * 0x01010101u;
    }
    SDL_UpdateTexture(made, &rows, depth == 1 ? static_cast<const void*>(band.data()) : from, width * 4);
  }
}

void Texture::Send(const Pasted& piece) const {
  const Cutout& c = piece.cutout;
  const PageFile page(c.page->file, c.page->width, c.page->height);
  const auto wide = std::size_t(c.width + 2);
  std::vector<std::uint32_t> band(wide * RowsAtOnce);
  for (int top = -1; top <= c.height; top += RowsAtOnce) {
    const int rows = std::min(RowsAtOnce, c.height + 1 - top);
    for (int i = 0; i < rows; i++) {
      const std::span row(&band[std::size_t(i) * wide], wide);
      page.Read(c.x, c.y + std::clamp(top + i, 0, c.height - 1), row.subspan(1, wide - 2));
      row.front() = row[1];
      row.back() = row[wide - 2];
    }
    SDL_Rect place{piece.x - 1, piece.y + top, int(wide), rows};
    SDL_UpdateTexture(made, &place, band.data(), int(wide) * 4);
  }
}
