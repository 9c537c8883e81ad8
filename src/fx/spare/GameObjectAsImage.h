// Shows a copy of any object where an image would stand, with a drawing order and a tint that later content
// takes over.
#pragma once

#include <optional>

#include "engine/Graphic.h"

// One picture of a group: what it adds to the group's drawing order, and whether it takes the group's tint.
struct SpriteRenderInfo {
  Ref<Image> _sprite;
  int _order = 0;
  bool _affetcedByColorChange = true;
  int sortingOrder = 0;  // what it has now
  void Bind(Fields& f);
};

// Sets the drawing order and the tint of several pictures at once. Pictures under one parent stand in their
// order.
class SpriteRendererOrder final : public Component {
 public:
  void SetOrder(int order);
  void SetColor(Color color);
  Ref<SceneObject> RectTransform() const { return Owner(); }
  void Bind(Fields& f) override;

 private:
  std::vector<SpriteRenderInfo> _infos;
};

class GameObjectAsImage final : public Component {
 public:
  Ref<SceneObject> RectTransform() const { return Owner(); }
  void SetImage(Ref<SceneObject> content);  // replaces what it shows by a copy
  void SetOrder(int order);
  void SetColor(Color color);

 private:
  void SetupOrder();
  void SetupColor();

  Ref<SceneObject> _image;
  Ref<SpriteRendererOrder> _spriteRendererOrder;
  std::optional<Color> _color;
  std::optional<int> _order;
};

namespace Prefabs {

// A new element that shows objects as if they were images.
Ref<SceneObject> CreatePrefabImage(Ref<SceneObject> parent, Ref<SceneObject> content, int order,
                                   std::string name);
Ref<SceneObject> CreatePrefabImage(Ref<SceneObject> parent, int order, std::string name);

}  // namespace Prefabs
