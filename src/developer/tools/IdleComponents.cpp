// Components that a scene may carry and that do nothing: the empty panel of cheats, the settings of a frame
// counter, and a mark for screenshots.
#include "developer/tools/Cheats.h"

namespace {

struct FPSCounter final : Component {
  Area startRect{{5, 5}, {75, 35}};  // pixels
  bool updateColor = true, allowDrag = true;
  float frequency = 0.5f;  // seconds
  int nbDecimal = 1;

  void Bind(Fields& f) override {
    f("startRect", startRect)("updateColor", updateColor)("allowDrag", allowDrag);
    f("frequency", frequency)("nbDecimal", nbDecimal);
  }
};

struct Screenshot final : Component {};

const Register<Cheats> cheatsType;
const Register<FPSCounter> counterType;
const Register<Screenshot> screenshotType;

}  // namespace
