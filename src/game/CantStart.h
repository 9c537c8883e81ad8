// Tells why the game doesn't start, and ends it. It is shown by itself, with a folder of its own: whoever
// starts the game by an icon sees no terminal.
#pragma once

#include "engine/Component.h"

class FxLanguage;

class CantStart final : public Component {
 public:
  static void Show(std::string_view reasonKey);
  void Close();

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> reason;
};
