#include "level/victory/LevelClearButton.h"

#include "board/GameControl.h"
#include "engine/Widgets.h"

static const Register<LevelClearButton> type;

void LevelClearButton::OnCreate() {
  if (auto button = Get<Button>()) button->onClick.Add({*this, &LevelClearButton::OnTouchScreen});
}
void LevelClearButton::OnTouchScreen() {
  if (GameControl::Instance) GameControl::Instance->TouchScreenLevelClear();
}
