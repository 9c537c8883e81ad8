// The scrolling list in the two windows for lives between friends, and the base of its rows. A row shows only
// while it is in sight, and asks for its friend's picture when it first is.
#pragma once

#include "engine/Scene.h"

class DragContainer;
class FxLanguage;
class Image;
struct UserProfile;

class FriendRow : public Component {
 public:
  void SetProfile(std::shared_ptr<UserProfile> given);
  const std::string& FriendId() const;
  void ShowContent(bool inSight);
  void Bind(Fields& f) override;

 private:
  std::shared_ptr<UserProfile> profile;
  Ref<SceneObject> placeholderOb;  // all that is seen of the row
  Ref<FxLanguage> nameTx;
  Ref<Image> userIm;
  bool loadImage = true;
};

class FriendTable final : public Component {
 public:
  void Clear();
  Ref<FriendRow> Add(std::shared_ptr<UserProfile> profile);

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  static constexpr float Margin = 0.1f;
  void Resize();

  Ref<FriendRow> rowTemplate;  // inactive, in the container
  Ref<SceneObject> containerRt;
  Ref<DragContainer> dragContainer;
  float pitch = 1.2f;
  std::vector<Ref<FriendRow>> rows;
};
