/*
 * Collects functions that renew state and runs them in the order they were added.
 */
#include "framework/PerGame.h"

#include <vector>

#include "engine/Engine.h"

namespace {
std::vector<std::function<void()>>& All() {
  // Made on first use, so that static objects can register before this file's own are initialized.
  static auto& all = *new std::vector<std::function<void()>>;
  return all;
}
const EnginePart part([](Engine&) { PerGame::Renew(); });
}  // namespace

void PerGame::Add(std::function<void()> renew) { All().push_back(std::move(renew)); }
void PerGame::Renew() {
  for (auto& renew : All()) renew();
}
