// The button before a level that shows how far it is to the next score chest.
#include "level/TabScoreBarChest.h"

namespace {

struct TabLevelInfoPlayChestButton final : Component {
  void Open() {
    StackableWindow::ClickSound();
    if (TabScoreBarChest::Instance) TabScoreBarChest::Instance->Open(true);
  }
  void Bind(Fields& f) override { f("Open", &TabLevelInfoPlayChestButton::Open); }
};
const Register<TabLevelInfoPlayChestButton> type;

}  // namespace
