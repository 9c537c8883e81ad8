// A friend's face on the map: beside the level that the friend has come to, or on the door of a land left
// behind.
#pragma once

#include <memory>

#include "engine/Scene.h"

class Image;
class MapLevel;
struct UserProfile;

class MapFriend final : public Component {
 public:
  void Init(const std::shared_ptr<UserProfile>& profile, MapLevel& node);
  void Init(const std::shared_ptr<UserProfile>& profile);  // only the picture

  void Bind(Fields& f) override;

 private:
  Ref<Image> faceIm;
};
