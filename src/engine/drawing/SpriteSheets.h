// The sprites that are being shown, gathered on a few textures. The atlas's pages stay on the disk: a sprite
// is read from its page when it is first drawn and let go some time after it was last, so that memory follows
// what is on the screen and not how much has been drawn for the game. The painter asks it for every sprite.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/Sprite.h"

class SpriteSheets {
 public:
  static SpriteSheets& Get();  // of the running engine
  SpriteSheets();
  ~SpriteSheets();

  struct Place {
    std::shared_ptr<const Texture> texture;
    Area uv;
  };
  const Place& Find(const Sprite& sprite);  // of a page; holds until the frame ends

  void BeginFrame();
  void EndFrame();  // everything has been found, and nothing is sent yet
  std::size_t Bytes() const;

 private:
  struct Key {
    const Texture* page;
    Vec2 corner;
    bool operator==(const Key&) const = default;
  };
  struct KeyHash {
    std::size_t operator()(const Key& k) const {
      return std::hash<const void*>()(k.page) + std::size_t(k.corner.x * 4096) * 4099 +
             std::size_t(k.corner.y * 4096);
    }
  };
  struct Entry {
    Place place;
    int pixels = 0;
    bool alone = false;  // a large one, on a texture of its own
    double seen = 0;     // real time
    int frame = 0;
  };
  struct Sheet;
  Entry Add(const Sprite& sprite);

  std::unordered_map<Key, Entry, KeyHash> entries;
  std::vector<std::unique_ptr<Sheet>> sheets;
  double now = 0, nextSweep = 0;
  int frame = 0;
  bool largeOneCame = false;  // in this frame
};
