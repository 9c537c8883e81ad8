// The logging library of the client libraries.
#include "framework/LogManager.h"

#include <gtest/gtest.h>

#include "engine/Enum.h"
#include "framework/logging/LineFormatter.h"

namespace {

struct Lines final : Target {
  void Write(const std::string& content) override { broken ? throw FileException() : all.push_back(content); }
  std::vector<std::string> all;
  bool broken = false;
};

TEST(LogManagerTest, ALineHasFixedColumns) {
  Entry entry{LogLevel::Warn, "T", "m", 0, {.hour = 9, .minute = 5, .second = 3, .millisecond = 7}};
  auto line = [&](LineFormatter formatter) { return formatter.Format(entry).replace(19, 2, "##"); };
  EXPECT_EQ(line(LineFormatter()), "09:05:03:007|WARN |##|T|m\r\n");

  const std::string trace =
      "late\n  at std::coroutine_handle<void>::resume()\n  at Load() in <filename unknown>:0";
  entry.Exception = TimeoutException(trace);
  EXPECT_EQ(line(LineFormatter(nullptr, true, LineEnding::None)),
            "09:05:03:007|WARN |##|T|m --> TimeoutException: late\n  at Load() ");
  EXPECT_TRUE(line(LineFormatter(nullptr, false, LineEnding::LF)).ends_with(trace + "\n"));

  entry.Exception = {};
  entry.Message.assign(200'000, 'm');
  for (int i = 0; i < 8; i++)  // more than there are builders for such lines
    EXPECT_TRUE(line(LineFormatter()) == "09:05:03:007|WARN |##|T|" + entry.Message + "\r\n");

  std::string threads;
  for (int thread : {5, 123, 100, 0}) LineFormatter::AppendDigitsFast(threads, thread, 2, ' ');
  EXPECT_EQ(threads, " 52300 0");
}

TEST(LogManagerTest, EachTargetGetsItsLevelsWhateverTheOthersDo) {
  const auto broken = std::make_shared<Lines>(), serious = std::make_shared<Lines>(),
             mild = std::make_shared<Lines>();
  broken->broken = true;
  const auto config = std::make_shared<LogConfig>(std::make_shared<LineFormatter>());
  config->AddTarget(LogLevel::Warn, LogLevel::Fatal, broken);
  config->AddTarget(LogLevel::Warn, LogLevel::Fatal, serious);
  config->AddTarget(LogLevel::Info, LogLevel::Warn, mild);
  const Logger early = LogManager::NullLogManager().GetLogger("early");
  LogManager::Init(config);
  ASSERT_EQ(mild->all.size(), 1u);
  EXPECT_TRUE(mild->all[0].ends_with(" GMT\r\n"));

  for (auto& level : EnumEntries<LogLevel>()) {
    LogManager::Default().GetLogger("T").Log(level.value, "m");
    early.Log(level.value, "m");
    Logger("top bit", config, INT64_MIN).Log(level.value, "m");
  }
  EXPECT_EQ(serious->all.size(), 3u);
  EXPECT_EQ(mild->all.size(), 3u);
  EXPECT_THROW(LogManager::Default().GetLogger(""), ArgumentNullException);
}

}  // namespace
