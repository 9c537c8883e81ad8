// The popup that asks for the name that boards and clans show. Whoever opens it says first how to go on with the name.
#pragma once

#include <string>

#include "engine/Callback.h"
#include "shell/UIPopupWindow.h"

class UISetName : public UIPopupWindow {
 public:
  void SetCallback(Callback<const std::string&> callback) { m_callback = std::move(callback); }

 protected:
  Callback<const std::string&> m_callback;
};
