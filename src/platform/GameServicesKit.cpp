#include "platform/GameServicesKit.h"

#include <sstream>

#include "engine/Engine.h"
#include "engine/Files.h"

static std::string File() { return Files::DataFolder() + "/achievements.txt"; }

std::set<std::string> LocalGameServices::Unlocked() {
  std::set<std::string> ids;
  std::istringstream lines(Files::Read(File()).value_or(""));
  for (std::string id; std::getline(lines, id);) ids.insert(id);
  return ids;
}

void LocalGameServices::Activate() {
  Engine::Get().On(Engine::Phase::INPUT, "game services", [self = Ref<LocalGameServices>(*this)] {
    if (!self) return;
    for (auto& [done, success] : std::exchange(self->answers, {})) done(success);
  });
}

void LocalGameServices::Authenticate(Callback<bool> done) {
  signedIn = true;
  answers.emplace_back(std::move(done), true);
}

void LocalGameServices::ReportProgress(const std::string& id, double percent, Callback<bool> done) {
  if (logs) LogInfo("achievement {}: {} %", id, percent);
  bool kept = signedIn;
  if (kept && percent >= 100 && !Unlocked().contains(id)) {
    kept = Files::Append(File(), id + "\n");
    if (kept) screens.announce(id);
  }
  answers.emplace_back(std::move(done), kept);
}
