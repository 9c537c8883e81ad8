#include "engine/Device.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <random>
#include <sstream>
#include <thread>

#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Scene.h"

extern char** environ;

namespace {

struct Machine {
  Event<bool> onPause;
  bool paused = false;
  std::atomic<int> pretended = Engine::Get().Options().window ? -1 : int(Reachability::LOCAL);
  std::string lastUrl, id;
};
Machine& TheMachine() { return Engine::Get().Part<Machine>(); }

// The interfaces that the way out goes through, from the kernel's route tables.
Reachability Routes() {
  Reachability best = Reachability::NONE;
  auto consider = [&](std::string_view interface) {
    if (interface == "lo") return;
    bool carrier = interface.starts_with("ww") || interface.starts_with("ppp");
    best = std::max(best, carrier ? Reachability::CARRIER : Reachability::LOCAL);
  };
  std::string line, name, word;
  if (auto v4 = Files::Read("/proc/net/route")) {
    for (std::istringstream lines(*v4); std::getline(lines, line);) {
      std::istringstream words(line);
      if (words >> name >> word && word == "00000000") consider(name);
    }
  }
  if (auto v6 = Files::Read("/proc/net/ipv6_route")) {
    for (std::istringstream lines(*v6); std::getline(lines, line);) {
      std::istringstream words(line);
      std::string target, length;
      words >> target >> length;
      while (words >> word) name = word;
      if (length == "00" && target == std::string(32, '0')) consider(name);
    }
  }
  return best;
}

constexpr std::pair<std::string_view, const char*> Languages[] = {
    {"af", "Afrikaans"},     {"ar", "Arabic"},     {"be", "Belarusian"}, {"bg", "Bulgarian"},
    {"ca", "Catalan"},       {"cs", "Czech"},      {"da", "Danish"},     {"de", "German"},
    {"el", "Greek"},         {"en", "English"},    {"es", "Spanish"},    {"et", "Estonian"},
    {"eu", "Basque"},        {"fi", "Finnish"},    {"fo", "Faroese"},    {"fr", "French"},
    {"he", "Hebrew"},        {"hu", "Hungarian"},  {"id", "Indonesian"}, {"is", "Icelandic"},
    {"it", "Italian"},       {"ja", "Japanese"},   {"ko", "Korean"},     {"lt", "Lithuanian"},
    {"lv", "Latvian"},       {"nb", "Norwegian"},  {"nl", "Dutch"},      {"nn", "Norwegian"},
    {"no", "Norwegian"},     {"pl", "Polish"},     {"pt", "Portuguese"}, {"ro", "Romanian"},
    {"ru", "Russian"},       {"sk", "Slovak"},     {"sl", "Slovenian"},  {"sr", "SerboCroatian"},
    {"hr", "SerboCroatian"}, {"sv", "Swedish"},    {"th", "Thai"},       {"tr", "Turkish"},
    {"uk", "Ukrainian"},     {"vi", "Vietnamese"}, {"zh", "Chinese"}};

// What a link may not contain goes in as %XX: whoever opens it must see one word.
std::string OneWord(const std::string& url) {
  std::string out;
  for (char c : url) {
    if (std::uint8_t(c) <= ' ' || c == 127 || std::strchr("\"'<>\\^`{|}", c))
      out += fmt::format("%{:02X}", std::uint8_t(c));
    else
      out += c;
  }
  return out;
}

bool OpensOutside(std::string url) {
  for (char& c : url) c = char(std::tolower(std::uint8_t(c)));
  return url.starts_with("http://") || url.starts_with("https://") || url.starts_with("mailto:");
}

bool StartBrowser(std::string url) {
  char program[] = "xdg-open";
  char* arguments[] = {program, url.data(), nullptr};
  pid_t child = 0;
  if (int error = posix_spawnp(&child, program, nullptr, nullptr, arguments, environ)) {
    LogError("can't open {}: {}: {}", url, program, std::strerror(error));
    return false;
  }
  std::thread([child] { waitpid(child, nullptr, 0); }).detach();
  return true;
}

}  // namespace

namespace Device {

Reachability Network() {
  int pretended = TheMachine().pretended;
  return pretended < 0 ? Routes() : Reachability(pretended);
}
void PretendNetwork(Reachability network) { TheMachine().pretended = int(network); }

std::string Language() {
  auto& options = Engine::Get().Options();
  if (!options.window) return options.language;
  for (auto name : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(name);
    if (!value || !*value) continue;
    for (auto& [code, language] : Languages)
      if (std::string_view(value).substr(0, 2) == code) return language;
  }
  return "English";
}

std::string UniqueId() {
  std::string& id = TheMachine().id;
  if (!id.empty()) return id;
  std::string file = Files::DataFolder() + "/installation";
  id = Files::Read(file).value_or("");
  if (id.size() == 32) return id;
  std::random_device system;
  Random seeded(Engine::Get().Options().seed);
  id.clear();
  for (int i = 0; i < 4; i++)
    id += fmt::format("{:08x}", Engine::Get().Options().seed ? seeded.Next() : system());
  Files::WritePrivate(file, id);
  return id;
}

std::string AppVersion() { return PLOK_VERSION; }
float DotsPerInch() { return Engine::Get().dotsPerInch; }
int ScreenWidth() { return Engine::Get().screenWidth; }
int ScreenHeight() { return Engine::Get().screenHeight; }

bool OpenUrl(const std::string& url) {
  if (!OpensOutside(url)) {
    LogError("not an address to open: {}", url);
    return false;
  }
  TheMachine().lastUrl = OneWord(url);
  Pause(true);
  bool opened = !Engine::Get().Options().window || StartBrowser(TheMachine().lastUrl);
  Pause(false);
  return opened;
}
std::string LastOpenedUrl() { return TheMachine().lastUrl; }

void Quit() { Engine::Get().Quit(); }

bool Paused() { return TheMachine().paused; }
Event<bool>& OnPause() { return TheMachine().onPause; }

void Pause(bool paused) {
  auto& machine = TheMachine();
  if (machine.paused == paused) return;
  machine.paused = paused;
  if (paused) Input::CancelTouches();
  for (auto& component : FindAll<Component>())
    if (component) Guard("a pause", [&] { component->OnPause(paused); });
  machine.onPause(paused);
}

}  // namespace Device
