#include "fx/spare/GameObjectAsImage.h"

#include "engine/Scene.h"
#include "framework/StableSort.h"

static const Register<SpriteRendererOrder> orderType;
static const Register<GameObjectAsImage> imageType;

void SpriteRenderInfo::Bind(Fields& f) {
  f("_sprite", _sprite)("_order", _order)("_affetcedByColorChange", _affetcedByColorChange);
}

void SpriteRendererOrder::Bind(Fields& f) { f("_infos", _infos); }

void SpriteRendererOrder::SetOrder(int order) {
  for (auto& i : _infos) i.sortingOrder = order + i._order;
  auto sorted = _infos;
  StableSort(sorted, [](auto& a, auto& b) { return a.sortingOrder < b.sortingOrder; });
  for (auto& i : sorted)
    if (i._sprite) i._sprite->Owner()->SetLast();
}

void SpriteRendererOrder::SetColor(Color color) {
  for (auto& i : _infos)
    if (i._affetcedByColorChange && i._sprite) i._sprite->color = color;
}

void GameObjectAsImage::SetImage(Ref<SceneObject> content) {
  Destroy(_image);
  _image = Instantiate(content, Owner());
  _spriteRendererOrder = _image ? _image->Get<SpriteRendererOrder>() : nullptr;
  SetupOrder();
  SetupColor();
}

void GameObjectAsImage::SetOrder(int order) {
  _order = order;
  SetupOrder();
}

void GameObjectAsImage::SetColor(Color color) {
  _color = color;
  SetupColor();
}

void GameObjectAsImage::SetupOrder() {
  if (_order && _spriteRendererOrder) _spriteRendererOrder->SetOrder(*_order);
}

void GameObjectAsImage::SetupColor() {
  if (_color && _spriteRendererOrder) _spriteRendererOrder->SetColor(*_color);
}

Ref<SceneObject> Prefabs::CreatePrefabImage(Ref<SceneObject> parent, int order, std::string name) {
  auto object = NewObject(std::move(name), parent);
  object->Add<GameObjectAsImage>()->SetOrder(order);
  return object;
}

Ref<SceneObject> Prefabs::CreatePrefabImage(Ref<SceneObject> parent, Ref<SceneObject> content, int order,
                                            std::string name) {
  auto object = CreatePrefabImage(parent, order, std::move(name));
  object->Get<GameObjectAsImage>()->SetImage(content);
  return object;
}
