// The look of a switch: shows one object for on, another for off. Whoever owns the setting calls Set.
#pragma once

#include "engine/Scene.h"

class CheckOnOff final : public Component {
 public:
  void Set(bool isOn, bool playsound);
  void Bind(Fields& f) override;

 private:
  Ref<SceneObject> onOb, offOb;
};
