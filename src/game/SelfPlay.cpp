#include "game/SelfPlay.h"

#include <fmt/format.h>

#include "engine/Driver.h"
#include "engine/Files.h"
#include "engine/Input.h"
#include "engine/Random.h"
#include "engine/Widgets.h"

namespace {

// A button that a finger would reach, or any place that takes taps.
void TapSomething(Driver& driver, Random& chance) {
  std::vector<Vec2> places;
  for (auto& button : FindAll<Button>()) {
    Vec2 place = button->Owner()->WorldArea().Center();
    auto hits = Input::RaycastAll(place);
    if (button->interactable && !hits.empty() && hits.front().object->GetInParents<Button>() == button)
      places.push_back(place);
  }
  Vec2 half = Engine::Get().ViewSize() * 0.5f;
  if (places.empty() || chance.Chance(0.4f)) places = {{chance.Range(-half.x, half.x), chance.Range(-half.y, half.y)}};
  driver.Tap(chance.Pick(places));
}

}  // namespace

std::vector<std::string> PlayByItself(Driver& driver, const std::string& folder, double seconds, int pictures) {
  constexpr double Pause = 0.6;
  std::vector<std::string> saved;
  Random chance(Engine::Get().Options().seed);
  Files::MakeFolder(folder);
  for (int i = 1; i <= pictures; i++) {
    for (double left = seconds / pictures; left > 0; left -= Pause) {
      driver.Play(std::min(left, Pause));
      if (left > Pause) TapSomething(driver, chance);
    }
    saved.push_back(fmt::format("{}/play-{}.png", folder, i));
    driver.SavePicture(saved.back());
  }
  return saved;
}
