#include "platform/LocalTelemetry.h"

#include <random>

#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Hardware.h"
#include "engine/Prefs.h"
#include "engine/Time.h"

namespace {

std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (char c : text) {
    const bool plain = c != '"' && c != '\\' && std::uint8_t(c) >= ' ';
    quoted += plain ? std::string(1, c) : fmt::format("\\u{:04x}", int(c));
  }
  return quoted + '"';
}

// {"ts":1714564800000,"KIND":"NAME","parameters":{…}}
void Note(LineFile& file, const char* kind, std::string name, KitParameters parameters) {
  file.Add(
      [kind, now = Calendar::UtcMilliseconds(), name = std::move(name), parameters = std::move(parameters)] {
        return fmt::format(R"({{"ts":{},"{}":{},"parameters":{}}})", now, kind, Quoted(name), parameters());
      });
}

KitParameters OneText(const char* key, std::string_view text) {
  return [object = fmt::format(R"({{"{}":{}}})", key, Quoted(text))] { return object; };
}

std::string KeptId(const char* preference) {
  std::string id = Prefs::GetString(preference);
  if (!id.empty()) return id;
  std::random_device system;
  id = fmt::format("{:08x}-{:08x}-{:08x}", system(), system(), system());
  Prefs::SetString(preference, id);
  return id;
}

struct Answers {
  Answers() {
    Engine::Get().On(Engine::Phase::INPUT, "an answer of a telemetry kit", [this] {
      for (auto& answer : std::exchange(due, {})) answer();
    });
  }
  std::vector<std::function<void()>> due;
};
void InTheNextFrame(std::function<void()> answer) {
  Engine::Get().Part<Answers>().due.push_back(std::move(answer));
}

std::atomic<LineFile*> crashFile = nullptr;
std::terminate_handler earlierHandler = nullptr;

}  // namespace

// ---- Analytics

void LocalAnalyticsKit::Start(const Configuration& configuration) {
  userId = KeptId("analyticsUserId");
  const bool live = configuration.environment == Environment::LIVE;
  Note(file, "start", live ? "live" : "development", OneText("userId", userId));
}

std::string LocalAnalyticsKit::CountryCode() const { return Device::CountryCode(); }

void LocalAnalyticsKit::Record(std::string name, KitParameters parameters) {
  Note(file, "event", std::move(name), std::move(parameters));
}

void LocalEngineAnalyticsKit::CustomEvent(std::string name, KitParameters data) {
  Note(file, "event", std::move(name), std::move(data));
}

void LocalEngineAnalyticsKit::ScreenVisit(std::string screenName, KitParameters data) {
  Note(file, "screenVisit", std::move(screenName), std::move(data));
}

void LocalEngineAnalyticsKit::StoreItemClick(std::string storeType, std::string itemId) {
  Note(file, "storeItemClick", std::move(itemId), OneText("storeType", storeType));
}

// ---- Attribution

std::string LocalAttributionKit::InstallId() { return KeptId("attributionInstallId"); }

void LocalAttributionKit::Start() {
  constexpr const char* told = "attributionTold";
  Note(file, "start", InstallId(), OneText("customerUserId", customer));
  if (Prefs::GetInt(told)) return;
  InTheNextFrame(Callback<>(*this, [this] {
    Prefs::SetInt(told, 1);
    receiver.conversionData(R"({"af_status":"Organic","af_message":"organic install"})");
  }));
}

void LocalAttributionKit::SendInAppEvent(std::string name, KitParameters data) {
  Note(file, "event", std::move(name), std::move(data));
}

// ---- Crashes

LocalCrashKit::LocalCrashKit()
    : marker(Files::DataFolder() + "/Analytics/running"), crashed(Files::Exists(marker)) {
  const Files::Silence silence;
  Files::Append(marker, "");
  if (crashed) Note(file, "crash", "the run before this one had no clean end", [] { return "null"; });
}

LocalCrashKit::~LocalCrashKit() {
  ReportUnhandled(false, false);
  Files::Remove(marker);
}

void LocalCrashKit::ReportUnhandled(bool enabled, bool) {
  if (enabled) {
    if (!crashFile.exchange(&file)) earlierHandler = std::set_terminate(LastWords);
  } else if (LineFile* own = &file; crashFile.compare_exchange_strong(own, nullptr)) {
    std::set_terminate(earlierHandler);
  }
}

void LocalCrashKit::LastWords() {
  std::string message = "no exception";
  try {
    if (std::current_exception()) throw;
  } catch (const std::exception& error) {
    message = error.what();
  } catch (...) {
    message = "an unknown exception";
  }
  if (LineFile* file = crashFile.exchange(nullptr)) {
    Note(*file, "crash", "unhandled", OneText("message", message));
    file->Flush();
  }
  if (earlierHandler) earlierHandler();
  std::abort();
}

void LocalCrashKit::HadLowMemoryWarning(Callback<bool> answer) {
  InTheNextFrame([answer] { answer(false); });
}

void LocalCrashKit::HasCrashed(Callback<bool> answer) {
  InTheNextFrame([answer, crashed = crashed] { answer(crashed); });
}
