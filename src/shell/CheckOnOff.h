// Shows one of two objects: for on, and for off.
#pragma once

#include "engine/Scene.h"

class CheckOnOff final : public Component {
 public:
  void Set(bool isOn, bool playsound);
  void Bind(Fields& f) override;

 private:
  Ref<SceneObject> onOb, offOb;
};
