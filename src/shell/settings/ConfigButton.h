// The button that opens the settings (TabConfig), on the title and in a level. The map has its own.
#pragma once

#include "engine/Scene.h"

class FxPopInOut;

class ConfigButton final : public Component {
 public:
  void Open();
  void PopIn(float delay);
  void PopOut(float delay);
  void Bind(Fields& f) override;

 private:
  Ref<FxPopInOut> popInOut;
};
