#include "game/CantStart.h"

#include "engine/Device.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "fx/FxLanguage.h"
#include "game/ShowScreen.h"

static const Register<CantStart> type;

void CantStart::Bind(Fields& f) {
  f("reason", reason)("Close", &CantStart::Close)("CloseX", &CantStart::Close);
}

void CantStart::Show(std::string_view reasonKey) {
  ShowScreen("UI/CantStart");
  for (auto& screen : FindAll<CantStart>()) screen->reason->SetTagText(reasonKey);
}

void CantStart::Close() { Device::Quit(); }

void CantStart::OnUpdate() {
  if (Input::BackPressed()) Close();
}
