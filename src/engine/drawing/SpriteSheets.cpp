#include "engine/drawing/SpriteSheets.h"

#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

#include <utility>

#include "engine/Engine.h"
#include "engine/drawing/Texture.h"

namespace {
// The first sheet holds a whole screen's sprites, mostly; further ones are smaller steps.
constexpr int FirstWidth = 2048, FurtherWidth = 1024, SheetHeight = 1024, Border = 1;
constexpr int LargestShared = 512 * 512;        // pixels
constexpr double Unseen = 2, SweepEvery = 0.5;  // seconds
// Sheets start anew when what is still shown would fill one fewer no further than this.
constexpr float Loose = 0.6f;

std::size_t PixelsOf(std::size_t sheets) {
  return sheets == 0 ? 0 : (FirstWidth + (sheets - 1) * FurtherWidth) * SheetHeight;
}
}  // namespace

struct SpriteSheets::Sheet {
  explicit Sheet(int width) : texture(Texture::ForCutouts(width, SheetHeight)), nodes(std::size_t(width)) {
    Clear();
  }
  void Clear() {
    stbrp_init_target(&room, texture->Width(), SheetHeight, nodes.data(), texture->Width());
    texture->Clear();
  }

  std::shared_ptr<Texture> texture;
  stbrp_context room;
  std::vector<stbrp_node> nodes;
};

SpriteSheets& SpriteSheets::Get() { return Engine::Get().Part<SpriteSheets>(); }
SpriteSheets::SpriteSheets() = default;
SpriteSheets::~SpriteSheets() = default;

const SpriteSheets::Place& SpriteSheets::Find(const Sprite& sprite) {
  const Key key{sprite.texture.get(), sprite.uv.min};
  auto found = entries.find(key);
  Entry& entry = found != entries.end() ? found->second : entries[key] = Add(sprite);
  entry.seen = now;
  entry.frame = frame;
  return entry.place;
}

SpriteSheets::Entry SpriteSheets::Add(const Sprite& sprite) {
  const Texture::Cutout cutout = Texture::CutoutOf(sprite);
  stbrp_rect rect{.w = cutout.width + 2 * Border, .h = cutout.height + 2 * Border};
  const bool alone = rect.w * rect.h > LargestShared || rect.w > FurtherWidth || rect.h > SheetHeight;
  std::shared_ptr<Texture> texture;
  if (alone) {
    texture = Texture::ForCutouts(rect.w, rect.h);
    largeOneCame = true;
  }
  for (std::size_t i = 0; !texture; i++) {
    if (i == sheets.size()) sheets.push_back(std::make_unique<Sheet>(i == 0 ? FirstWidth : FurtherWidth));
    if (stbrp_pack_rects(&sheets[i]->room, &rect, 1)) texture = sheets[i]->texture;
  }
  const Area uv = texture->Paste(cutout, rect.x + Border, rect.y + Border);
  return {.place = {texture, uv}, .pixels = rect.w * rect.h, .alone = alone};
}

void SpriteSheets::BeginFrame() {
  frame++;
  now = Engine::Get().clock.real;
  if (now < nextSweep) return;
  nextSweep = now + SweepEvery;
  // After a long pause all looks old; what the frame before showed is not.
  auto old = [this](const Entry& e) { return e.seen + Unseen < now && e.frame + 1 < frame; };
  std::erase_if(entries, [&](auto& e) { return e.second.alone && old(e.second); });

  float shown = 0;
  for (auto& [key, entry] : entries)
    if (!entry.alone && !old(entry)) shown += float(entry.pixels);
  if (sheets.size() < 2 || shown > Loose * float(PixelsOf(sheets.size() - 1))) return;
  std::erase_if(entries, [](auto& e) { return !e.second.alone; });
  sheets.resize(1);
  sheets.front()->Clear();
}

// A new background takes the room of the old one at once, or both would be there at each change of scene.
void SpriteSheets::EndFrame() {
  if (std::exchange(largeOneCame, false))
    std::erase_if(entries, [this](auto& e) { return e.second.alone && e.second.frame != frame; });
}

std::size_t SpriteSheets::Bytes() const {
  std::size_t pixels = PixelsOf(sheets.size());
  for (auto& [key, entry] : entries)
    if (entry.alone) pixels += std::size_t(entry.pixels);
  return pixels * 4;
}
