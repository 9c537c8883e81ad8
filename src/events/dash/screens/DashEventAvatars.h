// How the racers look (content/DashEventAvatars.xml).
#pragma once

#include "engine/Resources.h"
#include "engine/Sprite.h"

struct CharacterAvatarData {
  Color color;
  std::vector<SpriteRef> strides;  // the pictures of a run
  SpriteRef defaultIcon;
  void Bind(Fields& f) { f("color", color)("strides", strides)("defaultIcon", defaultIcon); }
};

class DashEventAvatars final : public DataAsset {
 public:
  static std::shared_ptr<const DashEventAvatars> Load() {
    return LoadData<DashEventAvatars>("DashEventAvatars");
  }

  const CharacterAvatarData& PlayerAvatar() const { return playerAvatar; }
  const CharacterAvatarData& GetNPCAvatars(int index) const;  // more racers than looks: they repeat
  void Bind(Fields& f) override;

 private:
  CharacterAvatarData playerAvatar;
  std::vector<CharacterAvatarData> npcAvatars;
};
