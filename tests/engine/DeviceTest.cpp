// What the program learns from the machine and asks of it.
#include "engine/Device.h"

#include <sys/stat.h>
#include <unistd.h>

#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Scene.h"

namespace {

struct PauseListener final : Component {
  std::string heard;
  void OnPause(bool paused) override { heard += paused ? "away " : "back "; }
};
const Register<PauseListener> type;

TEST(Device, OpensOnlyAddressesAndWithoutAShell) {
  // A program in the place of the desktop's opener writes down what it gets.
  std::string folder = Files::DataFolder(), opener = folder + "/xdg-open", log = folder + "/opened";
  Files::Write(opener,
               "#!/bin/sh\nprintf '%s|' \"$#\" \"$1\" >" + log + ".new; mv " + log + ".new " + log + "\n");
  chmod(opener.c_str(), 0755);
  std::string path = std::getenv("PATH");
  setenv("PATH", (folder + ":" + path).c_str(), 1);

  Engine engine({.window = true, .drawing = false});
  auto listener = NewObject("listener")->Add<PauseListener>();
  struct Case {
    const char *url, *opened;
  } cases[] = {
      {"https://example.org/a?b=1&c=$(id)", "1|https://example.org/a?b=1&c=$(id)|"},
      {"MAILTO:help@example.org?subject=My game", "1|MAILTO:help@example.org?subject=My%20game|"},
      {"file:///etc/passwd", nullptr},
      {"--version", nullptr},
      {"", nullptr},
  };
  for (auto& c : cases) {
    listener->heard.clear();
    Files::Remove(log);
    EXPECT_EQ(Device::OpenUrl(c.url), c.opened != nullptr) << c.url;
    EXPECT_EQ(listener->heard, c.opened ? "away back " : "");
    for (int i = 0; i < 3000 && c.opened && !Files::Exists(log); i++) usleep(1000);
    EXPECT_EQ(Files::Read(log).value_or(""), c.opened ? c.opened : "");
  }

  setenv("PATH", "/nowhere", 1);
  EXPECT_FALSE(Device::OpenUrl("https://example.org")) << "there is nothing to open it with";
  setenv("PATH", path.c_str(), 1);
}

TEST(Device, LanguageComesFromTheSystem) {
  Engine engine({.window = true, .drawing = false});
  const char* names[] = {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"};
  std::map<std::string, std::string> before;
  for (auto name : names)
    if (auto value = std::getenv(name)) before[name] = value;
  for (auto name : names) unsetenv(name);
  struct Case {
    const char *lang, *language;
  } cases[] = {{"ja_JP.UTF-8", "Japanese"}, {"de", "German"}, {"C.UTF-8", "English"}, {"", "English"}};
  for (auto& c : cases) {
    setenv("LANG", c.lang, 1);
    EXPECT_EQ(Device::Language(), c.language);
  }
  unsetenv("LANG");
  for (auto& [name, value] : before) setenv(name.c_str(), value.c_str(), 1);
}

TEST(Device, IdStaysWithTheInstallation) {
  std::string id;
  {
    Engine engine({.drawing = false});
    id = Device::UniqueId();
  }
  EXPECT_EQ(id.size(), 32u);
  {
    Engine engine({.drawing = false});
    EXPECT_EQ(Device::UniqueId(), id);
  }
  Engine other({.drawing = false, .data = Files::DataFolder() + "/other"});
  EXPECT_NE(Device::UniqueId(), id);
}

}  // namespace
