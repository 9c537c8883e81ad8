// What the developers' windows lie on: it stays over everything else, and opens and closes each by its key.
#include "developer/DeveloperMode.h"
#include "developer/DraggableGUI.h"

namespace {

struct Shortcut {
  std::string hotkey, window;
  void Bind(Fields& f) { f("hotkey", hotkey)("window", window); }
};

class DeveloperDesk final : public Component {
 public:
  void OnUpdate() override {
    Owner()->SetLast();
    for (auto& shortcut : shortcuts)
      if (DeveloperMode::KeyPressed(shortcut.hotkey)) OpenOrClose(shortcut.window);
  }

  void Bind(Fields& f) override { f("shortcuts", shortcuts); }

 private:
  void OpenOrClose(const std::string& name) {
    for (auto& window : Owner()->GetAllInChildren<DraggableGUI>())
      if (window->Owner()->name == name) return window->Close();
    DraggableGUI::FindAndEnable(name);
  }

  std::vector<Shortcut> shortcuts;
};
const Register<DeveloperDesk> type;

}  // namespace
