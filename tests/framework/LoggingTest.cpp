// Who sees what is logged, and what goes with an error report.
#include "framework/HybridDebug.h"

#include <thread>

#include "engine/Files.h"
#include "engine/Log.h"
#include "framework/logging/DebugConsole.h"
#include "framework/logging/LogTarget.h"

namespace {

std::string screen;

struct Tracker final : IErrorTracker {
  std::vector<std::string> reports;
  void Notify(DebugLogType type, const std::string& msg) override {
    reports.push_back(std::string(EnumName(type)) + " " + msg + " after " +
                      std::to_string(HybridDebug::GetHistory().size()));
    HybridDebug::Log(DebugLogType::Error, "while reporting");  // must not come back here
  }
  void NotifyError(const std::string& msg, const std::exception& e) override {
    reports.push_back(msg + " " + TypeNameOf(e));
  }
};

struct LoggingTest : testing::Test {
  Tracker tracker;
  std::string file = Files::DataFolder() + "/plok.log";
  void SetUp() override {
    screen.clear();
    DebugConsole::SetScreen([](std::string_view line) { screen += line; });
    HybridDebug::Start({&tracker, file});
  }
  void TearDown() override {
    HybridDebug::Start({});
    SetLogSink({});
    DebugConsole::SetScreen(nullptr);
  }
  static bool Shows(std::string_view text) { return screen.find(text) != screen.npos; }
};

TEST_F(LoggingTest, ErrorsReachTrackerScreenAndFile) {
  HybridDebug::AddHistory("opened the shop");
  HybridDebug::Log(DebugLogType::Error, "no price for {}", "coins");
  HybridDebug::Log(DebugLogType::Warning, "just so");
  HybridDebug::LogError("not stored", TimeoutException("late"));
  EXPECT_EQ(tracker.reports,
            (std::vector<std::string>{"Error no price for coins after 1", "not stored TimeoutException"}));
  for (auto* text :
       {"error    no price for coins", "warning  just so", "not stored (TimeoutException: late)"})
    EXPECT_TRUE(Shows(text)) << screen;
  EXPECT_EQ(Files::Read(file), screen);
}

TEST_F(LoggingTest, TheEnginesLinesComeHereToo) {
  LogWarning("a sprite is missing");
  LogError("a font is missing");
  EXPECT_TRUE(Shows("warning  a sprite is missing"));
  EXPECT_EQ(tracker.reports.size(), 1u);
}

TEST_F(LoggingTest, MasksCountBits) {
  auto shown = [&](DebugLogType type) { return HybridDebug::Debugger().IsLogTypeEnabled(type); };
  using enum DebugLogType;
  HybridDebug::LogActive(EnumMask(Log));  // as the backend environment sets it
  HybridDebug::Log(Exception, "dropped");
  EXPECT_TRUE(tracker.reports.empty());
  EXPECT_TRUE(shown(Error) && shown(Assert) && shown(Warning) && shown(Log));

  HybridDebug::Start({});
  auto& debug = HybridDebug::Debugger();
  EXPECT_TRUE(shown(Exception));
  debug.SetLogTypeEnabled(Error, false);
  debug.SetLogTypeEnabled(Log, false);
  EXPECT_TRUE(shown(Error) && shown(Exception));
  EXPECT_FALSE(shown(Assert) || shown(Warning) || shown(Log));
  EXPECT_FALSE(debug.IsLogTypeEnabledForEvent(Exception));
  debug.SetLogTypeEnabledForEvent(Exception, true);
  debug.SetLogTypeEnabledForEvent(Log, true);
  EXPECT_TRUE(debug.IsLogTypeEnabledForEvent(Exception));
  EXPECT_FALSE(debug.IsLogTypeEnabledForEvent(Log)) << "not active";
}

TEST_F(LoggingTest, TheLastSixtyBreadcrumbs) {
  EXPECT_TRUE(HybridDebug::GetHistory().empty());
  for (int i = 0; i < 61; i++) HybridDebug::AddHistory(std::to_string(i));
  auto history = HybridDebug::GetHistory();
  ASSERT_EQ(history.size(), 60u);
  EXPECT_EQ(history.front().Data(), "1");
  EXPECT_EQ(history.back().Data(), "60");
  HybridDebug::Reset();
  EXPECT_TRUE(HybridDebug::GetHistory().empty());

  HistoryElement<std::string> newYear("x", 1'577'836'800'000);
  EXPECT_EQ(newYear.Key(), "132223104000000000");
  EXPECT_EQ(newYear.ToString(), "msg= x date01/01/2020 00:00:00.000");
}

TEST_F(LoggingTest, ReportsOfWhatTookTime) {
  EXPECT_EQ(HybridDebug::Debugger().GetReports(), "----------REPORT--------\n----------End--------\n");
  auto report = std::make_shared<ProcessReport>("/config");
  report->Start();
  HybridDebug::AddReport(report);
  HybridDebug::AddReport(nullptr);
  HybridDebug::PrintReports();
  EXPECT_TRUE(Shows("/config still in pending\n"));
  report->Stop();
  report->AddInfo(" statusCode 200 ");
  EXPECT_TRUE(report->ToString().starts_with("/config [info]  statusCode 200  elapsedTime "))
      << report->ToString();
  for (int i = 0; i < 1000; i++) HybridDebug::AddReport(std::make_shared<ProcessReport>("many"));
  EXPECT_LT(HybridDebug::Debugger().GetReports().size(), 10'000u);
}

TEST_F(LoggingTest, LibraryLinesByTheirLevel) {
  struct Plain final : IFormatter {
    std::string Format(const Entry& e) const override { return e.Tag + ": " + e.Message; }
  } format;
  HybridLogTarget target;
  target.Write({LogLevel::Info, "http", "sent"}, format);
  target.Write({LogLevel::Fatal, "http", "broken"}, format);
  EXPECT_TRUE(Shows("         http: sent"));
  EXPECT_EQ(tracker.reports.size(), 1u);
  EXPECT_THROW(target.Write("no level"), NotImplementedException);
}

TEST_F(LoggingTest, TheFileHasACap) {
  DebugConsole::SetFile(file, 2000);
  for (int i = 0; i < 100; i++) HybridDebug::Log(DebugLogType::Log, "line {}", i);
  EXPECT_LE(Files::Read(file)->size(), 2000u);
  EXPECT_TRUE(Files::Read(file)->ends_with("line 99\n"));
  EXPECT_LE(Files::Read(file + ".old")->size(), 2000u);
}

TEST_F(LoggingTest, FromManyThreads) {
  std::vector<std::thread> threads;
  for (int t = 0; t < 4; t++)
    threads.emplace_back([] {
      for (int i = 0; i < 100; i++) {
        HybridDebug::AddHistory("step");
        HybridDebug::Log(DebugLogType::Log, "line");
        HybridDebug::AddReport(std::make_shared<ProcessReport>("r"));
        HybridDebug::LogActive(EnumMask(DebugLogType::Log));
        HybridDebug::GetHistory();
      }
    });
  for (auto& t : threads) t.join();
  EXPECT_EQ(std::count(screen.begin(), screen.end(), '\n'), 400);
}

}  // namespace
