// The player's folder, the settings in it and the calendar.
#include "engine/Files.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include "engine/Engine.h"
#include "engine/Prefs.h"
#include "engine/Time.h"

namespace {

TEST(Files, AreWrittenWholeAndListed) {
  std::string folder = Files::DataFolder();
  std::string file = folder + "/a/b/save";
  EXPECT_FALSE(Files::Read(file));
  ASSERT_TRUE(Files::Write(file, std::string("one\0two", 7)));
  EXPECT_EQ(Files::Read(file), std::string("one\0two", 7));
  ASSERT_TRUE(Files::Append(file, "!"));
  ASSERT_TRUE(Files::Copy(file, folder + "/a/copy"));
  EXPECT_EQ(Files::Read(folder + "/a/copy")->size(), 8u);
  EXPECT_EQ(Files::List(folder + "/a"), (std::vector<std::string>{"b", "copy"}));

  // A write that can't succeed says so and leaves what was there.
  EXPECT_FALSE(Files::Write(folder + "/a", "a folder is in the way"));
  EXPECT_FALSE(Files::Write(file + "/below a file", ""));
  EXPECT_EQ(Files::List(folder), (std::vector<std::string>{"a"}));

  EXPECT_TRUE(Files::KeepAside(file).ends_with("save.unreadable"));
  Files::Write(file, "new");
  EXPECT_TRUE(Files::KeepAside(file).ends_with("save.unreadable.1"));
  EXPECT_TRUE(Files::Remove(folder + "/a"));
  EXPECT_TRUE(Files::List(folder).empty());
}

TEST(Files, NamesFromOutsideStayInTheirFolder) {
  for (auto bad : {"", ".", "..", "a/b", "../x", "a\\b"}) EXPECT_FALSE(Files::PlainName(bad)) << bad;
  for (auto good : {"a", "..a", "face 3.png"}) EXPECT_TRUE(Files::PlainName(good)) << good;
}

const EngineOptions Quiet{.drawing = false};
std::string SettingsFile() { return Files::DataFolder() + "/settings"; }

TEST(Prefs, LastFromOneStartToTheNext) {
  {
    Engine engine(Quiet);
    Prefs::SetInt("coins", -25);
    Prefs::SetFloat("volume", 0.1f);
    Prefs::SetString("odd key\n", "line\nback\\slash = \xE3\x83\x96 ");
    Prefs::SetString("", "");
    Prefs::SetInt("gone", 1);
    engine.Frame(0.02);
    Prefs::DeleteKey("gone");
    Prefs::SetInt("coins", 30);
  }
  Engine engine(Quiet);
  EXPECT_EQ(Prefs::GetInt("coins"), 30);
  EXPECT_EQ(Prefs::GetFloat("volume"), 0.1f);
  EXPECT_EQ(Prefs::GetString("odd key\n"), "line\nback\\slash = \xE3\x83\x96 ");
  EXPECT_TRUE(Prefs::HasKey(""));
  EXPECT_FALSE(Prefs::HasKey("gone"));
  EXPECT_EQ(Prefs::GetString("coins", "another type"), "another type");
  EXPECT_EQ(Prefs::GetInt("volume", 7), 7);
}

TEST(Prefs, DamageCostsOnlyWhatWasHitAndTheOldFileIsKept) {
  struct Case {
    const char* what;
    std::function<std::string(std::string)> spoil;
    bool first, second, kept;
  } cases[] = {
      {"the last frame was cut off", [](std::string s) { return s.substr(0, s.size() - 4); }, true, false,
       false},
      {"a changed digit", [](std::string s) { return s.replace(s.find("11"), 2, "12"); }, false, true, true},
      {"not settings at all", [](std::string) { return std::string(900, '\0'); }, false, false, true},
      {"nothing", [](std::string) { return ""; }, false, false, false},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    Files::Remove(Files::DataFolder());
    {
      Engine engine(Quiet);
      Prefs::SetInt("first", 11);
      engine.Frame(0.02);
      Prefs::SetInt("second", 22);
    }
    Files::Write(SettingsFile(), c.spoil(*Files::Read(SettingsFile())));
    {
      Engine engine(Quiet);
      EXPECT_EQ(Prefs::HasKey("first"), c.first);
      EXPECT_EQ(Prefs::HasKey("second"), c.second);
      Prefs::SetInt("third", 33);
    }
    Engine engine(Quiet);
    EXPECT_EQ(Prefs::GetInt("third"), 33) << "what follows is stored";
    EXPECT_EQ(Files::Exists(SettingsFile() + ".unreadable"), c.kept);
  }
}

// A process sets three values together, frame after frame, and is killed at some moment.
TEST(Prefs, SurviveAKillAtAnyMoment) {
  struct Progress {
    std::atomic<int> lives, begun, finished;
  };
  auto* progress = static_cast<Progress*>(
      mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  std::mt19937 chance(1);
  for (int round = 0; round < 25 || progress->finished < 60; round++) {
    pid_t child = fork();
    if (!child) {
      progress->lives++;
      Engine engine(Quiet);
      for (int n = Prefs::GetInt("a") + 1;; n++) {
        progress->begun = n;
        Prefs::SetInt("a", n);
        Prefs::SetString("b", std::string(std::size_t(n % 7) * 2000, 'x') + std::to_string(n));
        Prefs::SetFloat("c", float(n));
        engine.Frame(0.02);
        progress->finished = n;
      }
    }
    ASSERT_GT(child, 0);
    while (progress->lives <= round) usleep(50);
    usleep(chance() % (12000 + 1000 * unsigned(round)));  // a busy machine gets ever more time
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);

    Engine engine(Quiet);
    int n = Prefs::GetInt("a");
    ASSERT_GE(n, progress->finished) << "a finished frame is lost";
    ASSERT_LE(n, progress->begun);
    if (n) ASSERT_TRUE(Prefs::GetString("b").ends_with(std::to_string(n))) << "half a frame was read";
    ASSERT_EQ(Prefs::GetFloat("c"), float(n));
    ASSERT_FALSE(Files::Exists(SettingsFile() + ".unreadable"));
  }
  munmap(progress, sizeof(Progress));
}

TEST(Calendar, CountsDaysAsPeopleDo) {
  struct Case {
    DateTime time;
    std::int64_t ms;
  } cases[] = {
      {{1970, 1, 1, 0, 0, 0, 0, 1, 4}, 0},
      {{2024, 2, 29, 23, 59, 59, 999, 60, 4}, 1709251199999},
      {{2023, 12, 31, 12, 0, 0, 0, 365, 0}, 1704024000000},
      {{1969, 12, 31, 23, 59, 59, 999, 365, 3}, -1},
  };
  for (auto& c : cases) {
    EXPECT_EQ(Calendar::FromUtcMilliseconds(c.ms, false), c.time) << c.ms;
    EXPECT_EQ(Calendar::ToUtcMilliseconds(c.time, false), c.ms);
  }
  EXPECT_EQ(Calendar::ToUtcMilliseconds({.year = 2024, .month = 14, .day = 0}, false),
            Calendar::ToUtcMilliseconds({.year = 2025, .month = 1, .day = 31}, false));
}

TEST(Calendar, IsSteppedWithTheFrames) {
  Engine engine({.drawing = false, .utcMilliseconds = 1709251199000, .utcOffsetMinutes = 90});
  EXPECT_EQ(Calendar::Local().hour, 1);
  EXPECT_EQ(Calendar::Local().dayOfYear, 61);
  for (int i = 0; i < 60; i++) engine.Frame(1.0 / 60);
  EXPECT_EQ(Calendar::Utc().dayOfYear, 61) << "midnight has passed";
  auto local = Calendar::Local();
  EXPECT_EQ(Calendar::ToUtcMilliseconds(local, true), Calendar::UtcMilliseconds());
}

TEST(Calendar, LocalTimeFollowsTheZone) {
  const char* before = std::getenv("TZ");
  std::string old = before ? before : "";
  setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
  tzset();
  for (std::int64_t ms : {1711846799000, 1711846800000, 1720000000000, 1704067200000, 1729994400000})
    EXPECT_EQ(Calendar::ToUtcMilliseconds(Calendar::FromUtcMilliseconds(ms, true), true), ms);
  EXPECT_EQ(Calendar::FromUtcMilliseconds(1720000000000, true).hour, 11);
  before ? setenv("TZ", old.c_str(), 1) : unsetenv("TZ");
  tzset();
}

}  // namespace

TEST(Files, AppendingThroughALinkThatLeadsNowhereFails) {
  std::string file = Files::DataFolder() + "/link";
  Files::MakeFolder(Files::DataFolder());
  ASSERT_EQ(symlink("/nowhere/at/all", file.c_str()), 0);
  EXPECT_FALSE(Files::Append(file, "x"));
}

TEST(Files, AFolderServesOneGameAtATime) {
  std::optional<Files::FolderLock> first(Files::DataFolder());
  EXPECT_FALSE(first->HeldByAnother());
  EXPECT_TRUE(Files::FolderLock(Files::DataFolder()).HeldByAnother());
  first.reset();
  EXPECT_FALSE(Files::FolderLock(Files::DataFolder()).HeldByAnother());
}
