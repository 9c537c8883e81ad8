// The decoded pixels of Sprite.h: reading and writing picture files.
#include <SDL_image.h>

#include <fstream>
#include <mutex>

#include "engine/Log.h"
#include "engine/Sprite.h"

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Weverything"
#include <stb/stb_image_write.h>
#pragma clang diagnostic pop

namespace {
// Pictures come from servers too: one that claims more is refused before it is unpacked.
constexpr std::uint32_t MostPixels = 8192u * 4096u;

std::uint32_t BigEndian(std::string_view bytes, std::size_t at, int count) {
  std::uint32_t v = 0;
  for (int i = 0; i < count; i++) v = v << 8 | std::uint8_t(bytes[at + std::size_t(i)]);
  return v;
}

// Width × height as the file's header tells it; 0 for an unknown kind.
std::uint64_t ClaimedPixels(std::string_view bytes) {
  if (bytes.size() > 24 && bytes.starts_with("\x89PNG\r\n\x1a\n"))
    return std::uint64_t(BigEndian(bytes, 16, 4)) * BigEndian(bytes, 20, 4);
  if (!bytes.starts_with("\xff\xd8")) return 0;
  for (std::size_t at = 2; at + 9 < bytes.size();) {
    if (std::uint8_t(bytes[at]) != 0xff) return 0;
    std::uint8_t kind = std::uint8_t(bytes[at + 1]);
    if (kind == 0xff) {
      at++;
      continue;
    }
    bool frame = kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc;
    if (frame) return std::uint64_t(BigEndian(bytes, at + 5, 2)) * BigEndian(bytes, at + 7, 2);
    at += 2 + BigEndian(bytes, at + 2, 2);
  }
  return 0;
}

void Append(void* text, void* data, int size) {
  static_cast<std::string*>(text)->append(static_cast<const char*>(data), std::size_t(size));
}
}  // namespace

Picture Picture::Decode(std::string_view bytes) {
  Picture picture;
  std::uint64_t claimed = ClaimedPixels(bytes);
  if (claimed == 0 || claimed > MostPixels) return picture;
  bool png = bytes[0] != '\xff';
  // SDL_image starts its decoders at their first use, unguarded, and all surfaces share their formats.
  static std::mutex decoding;
  std::lock_guard guard(decoding);
  SDL_Surface* read =
      IMG_LoadTyped_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1, png ? "PNG" : "JPG");
  SDL_Surface* plain = read ? SDL_ConvertSurfaceFormat(read, SDL_PIXELFORMAT_RGBA32, 0) : nullptr;
  SDL_FreeSurface(read);
  if (!plain) return picture;
  picture.width = plain->w;
  picture.height = plain->h;
  std::size_t row = std::size_t(plain->w) * 4;
  picture.pixels.resize(row * std::size_t(plain->h));
  for (int y = 0; y < plain->h; y++)
    std::copy_n(static_cast<std::uint8_t*>(plain->pixels) + std::ptrdiff_t(y) * plain->pitch, row,
                picture.pixels.begin() + std::ptrdiff_t(row) * y);
  SDL_FreeSurface(plain);
  return picture;
}

std::string Picture::EncodePng() const {
  std::string file;
  if (!Empty()) stbi_write_png_to_func(Append, &file, width, height, 4, pixels.data(), width * 4);
  return file;
}

std::string Picture::EncodeJpeg(int quality) const {
  std::string file;
  if (!Empty()) stbi_write_jpg_to_func(Append, &file, width, height, 4, pixels.data(), quality);
  return file;
}

bool Picture::Save(const std::string& file) const {
  if (Empty()) return false;
  bool jpeg = file.ends_with(".jpg") || file.ends_with(".jpeg");
  std::string bytes = jpeg ? EncodeJpeg() : EncodePng();
  std::ofstream out(file, std::ios::binary);
  out.write(bytes.data(), std::streamsize(bytes.size()));
  return bool(out.flush());
}

void Picture::CutRound() {
  float radius = float(std::min(width, height)) / 2, cx = float(width) / 2, cy = float(height) / 2;
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++) {
      float inside = Clamp01(radius - std::hypot(float(x) + 0.5f - cx, float(y) + 0.5f - cy) + 0.5f);
      auto& alpha = pixels[(std::size_t(y) * std::size_t(width) + std::size_t(x)) * 4 + 3];
      alpha = std::uint8_t(std::lround(float(alpha) * inside));
    }
}
