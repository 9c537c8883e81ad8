#include "engine/drawing/Atlas.h"

#include <fstream>

#include "engine/Engine.h"
#include "engine/Fields.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/drawing/Texture.h"

namespace {
std::string_view LastPart(std::string_view path) { return path.substr(path.rfind('/') + 1); }

SpriteRef MakePlaceholder() {
  Picture picture{16, 16, {}};
  for (int y = 0; y < 16; y++)
    for (int x = 0; x < 16; x++) {
      bool light = (x / 4 + y / 4) % 2;
      for (int v : {255, light ? 255 : 0, light ? 0 : 255, 255}) picture.pixels.push_back(std::uint8_t(v));
    }
  return Sprite::From(picture, {}, 16);
}
}  // namespace

Atlas& Atlas::Get() { return Engine::Get().Part<Atlas>(); }

Atlas::Atlas() : placeholder(MakePlaceholder()) {
  for (auto& file : Resources::Files("atlas", ".atlas")) Read(file);
}

namespace {
std::string_view NextWord(std::string_view& line) {
  line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
  std::string_view word = line.substr(0, line.find(' '));
  line.remove_prefix(word.size());
  return word;
}

bool ReadNumbers(std::string_view line, std::initializer_list<float*> numbers) {
  double value;
  for (float* n : numbers) {
    if (!values::ReadNumber(NextWord(line), value)) return false;
    *n = float(value);
  }
  return true;
}
}  // namespace

void Atlas::Read(const std::string& file) {
  std::ifstream in(file);
  std::vector<std::shared_ptr<const Texture>> own;
  std::string text;
  for (int number = 1; std::getline(in, text); number++) {
    std::string_view line = text, kind = NextWord(line), name = NextWord(line);
    if (kind.empty()) continue;
    if (kind == "page") {
      float width, height;
      if (ReadNumbers(line, {&width, &height}) && width > 0 && height > 0 && width <= 16384 &&
          height <= 16384) {
        std::string pixels = file.substr(0, file.rfind('/') + 1).append(name);
        own.push_back(std::make_shared<Texture>(pixels, int(width), int(height)));
        continue;
      }
    } else if (kind == "sprite") {
      Sprite s;
      float page, x, y, w, h, unit;
      if (ReadNumbers(line, {&page, &x, &y, &w, &h, &unit, &s.pivot.x, &s.pivot.y, &s.left, &s.bottom,
                             &s.right, &s.top}) &&
          page >= 0 && page < float(own.size()) && unit > 0 && x >= 0 && y >= 0 && w > 0 && h > 0) {
        auto& texture = own[std::size_t(page)];
        if (x + w <= float(texture->Width()) && y + h <= float(texture->Height())) {
          s.name = name;
          s.size = {w / unit, h / unit};
          for (float* margin : {&s.left, &s.bottom, &s.right, &s.top}) *margin /= unit;
          s.texture = texture;
          s.uv = texture->Uv({{x, y}, {x + w, y + h}});
          if (!sprites.emplace(name, std::make_shared<Sprite>(std::move(s))).second)
            LogError("{}:{}: there are two sprites called {}", file, number, name);
          continue;
        }
      }
    }
    LogError("{}:{}: neither a page nor a sprite: {}", file, number, text);
  }
}

SpriteRef Atlas::Find(std::string_view name) {
  for (auto wanted : {name, LastPart(name)})
    if (auto found = sprites.find(wanted); found != sprites.end()) return found->second;
  if (missing.emplace(name).second) LogError("there is no sprite \"{}\"", name);
  return placeholder;
}

std::vector<SpriteRef> Atlas::Sheet(std::string_view name) {
  std::vector<SpriteRef> all;
  std::string file = Resources::File("atlas/" + std::string(LastPart(name)) + ".sheet");
  if (file.empty()) {
    if (missing.emplace(name).second) LogError("there is no sheet of sprites \"{}\"", name);
    return all;
  }
  std::ifstream in(file);
  for (std::string line; std::getline(in, line);)
    if (!line.empty()) all.push_back(Find(line));
  return all;
}

// ---- Sprite.h

SpriteRef Sprite::Load(std::string_view name) { return Atlas::Get().Find(name); }
std::vector<SpriteRef> Sprite::LoadSheet(std::string_view path) { return Atlas::Get().Sheet(path); }

SpriteRef Sprite::From(const Picture& picture, Area area, float pixelsPerUnit) {
  if (picture.Empty() || pixelsPerUnit <= 0) return nullptr;
  Area whole{{0, 0}, {float(picture.width), float(picture.height)}};
  area = area.Empty() ? whole : area.Common(whole);
  if (area.Empty()) return nullptr;
  int x = int(area.min.x), y = int(area.min.y), w = std::max(1, int(area.max.x) - x),
      h = std::max(1, int(area.max.y) - y);
  Picture piece{w, h, {}};
  for (int row = y; row < y + h; row++) {
    auto from = picture.pixels.begin() + (std::ptrdiff_t(row) * picture.width + x) * 4;
    piece.pixels.insert(piece.pixels.end(), from, from + std::ptrdiff_t(w) * 4);
  }
  auto sprite = std::make_shared<Sprite>();
  sprite->size = {float(w) / pixelsPerUnit, float(h) / pixelsPerUnit};
  sprite->texture = std::make_shared<Texture>(piece);
  sprite->uv = sprite->texture->Uv({{0, 0}, {float(w), float(h)}});
  return sprite;
}
