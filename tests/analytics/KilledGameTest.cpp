// The game as a process of its own, killed again and again while it stores and posts events.
// PLOK_KILLS=300 does it so often, on the disk, and tells what the kills hit.
#include <fcntl.h>
#include <spawn.h>
#include <sys/prctl.h>
#include <sys/wait.h>

#include <csignal>
#include <filesystem>
#include <random>

#include "analytics/Arrived.h"
#include "analytics/DeltaDNAManager.h"
#include "backend/ILoginService.h"
#include "data/PlokConfigurations.h"
#include "data/records/FeatureFlags.h"
#include "game/Game.h"

extern char** environ;

namespace {

constexpr const char* OrdersName = "PLOK_GAME_TO_KILL";
constexpr int Reports = 3;  // the child's end of the pipe
constexpr int Silent = -1;  // a run that only posts what is there

// In the child. Its events bear the number of the run and their own. It reports how many of them are stored:
// none when it begins.
[[noreturn]] void PlayUntilKilled(const JsonValue& orders) {
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  Files::Remove(std::getenv("XDG_DATA_HOME"));  // nothing would at the end
  Driver play([&](Engine& engine) { StartGame(engine, {.server = orders["server"].Text()}); },
              {.drawing = false, .data = orders["data"].Text(), .utcMilliseconds = orders["now"].Long()});
  const auto login = [] { return ServiceLocator::Resolve<ILoginService>(); };
  while (!login() || !login()->IsAuthenticated() || !DeltaDNAManager::IsInitialized() ||
         !PlokConfigurations().FeatureFlags()->clientEventStream)
    play.Frames();

  const auto stream = ServiceLocator::Resolve<GameStream>();
  const int run = orders["run"].Int();
  for (int sent = 0, reported = -1;;) {
    if (stream->FlushWithin(std::chrono::seconds(60)) && std::exchange(reported, sent) != sent)
      if (write(Reports, &sent, sizeof sent) < 0) _exit(1);
    for (int frame = 0; frame < 5; frame++) {
      for (int i = 0; i < 3 && run != Silent; i++) DeltaDNAManager::EventDoorOfferReward(run, sent++);
      stream->Facade()->SendStoredEvents();
      play.Frames();
    }
  }
}

class Child {
 public:
  explicit Child(const JsonValue& orders) {
    const auto* test = testing::UnitTest::GetInstance()->current_test_info();
    std::string program = std::filesystem::read_symlink("/proc/self/exe"),
                filter = fmt::format("--gtest_filter={}.{}", test->test_suite_name(), test->name()),
                given = fmt::format("{}={}", OrdersName, orders.Write());
    char* arguments[] = {program.data(), filter.data(), nullptr};
    std::vector<char*> environment{given.data()};
    for (char** entry = environ; *entry; entry++)
      if (!std::string_view(*entry).starts_with("GTEST_")) environment.push_back(*entry);  // it is no shard
    environment.push_back(nullptr);

    int ends[2];
    if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error("no pipe");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], Reports);
    posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);  // no second verdict
    const int error = posix_spawn(&process, arguments[0], &actions, nullptr, arguments, environment.data());
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
    reports = ends[0];
    if (error) throw std::runtime_error("the game doesn't start");
  }
  ~Child() {
    if (process) Kill();
    close(reports);
  }

  bool AwaitReport() { return read(reports, &stored, sizeof stored) == sizeof stored; }
  // False: it had ended by itself.
  bool Kill() {
    int status = 0;
    kill(process, SIGKILL);
    waitpid(std::exchange(process, 0), &status, 0);
    while (AwaitReport()) continue;
    return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
  }

  int stored = 0;

 private:
  pid_t process = 0;
  int reports = -1;
};

int HalfWritten(const std::string& data) {
  int count = 0;
  for (auto& entry : std::filesystem::recursive_directory_iterator(data + "/EventStream"))
    count += Files::IsUnfinished(entry.path().native());
  return count;
}

TEST(KilledGame, WhatWasStoredArrivesAndCountsOnce) {
  if (const char* orders = std::getenv(OrdersName)) PlayUntilKilled(JsonValue::Parse(orders));
  const char* wanted = std::getenv("PLOK_KILLS");
  const int kills = wanted ? std::atoi(wanted) : 4;
  TestServer backend;
  // On a real disk a write lasts long enough to be hit.
  const std::string data =
      wanted ? fmt::format("/var/tmp/plok-killed-{}", getpid()) : Files::DataFolder() + "/killed";
  auto orders = [&](int run) {
    backend.Pass(server::Minute);
    return JsonValue::Object(
        {{"server", backend->Url()}, {"data", data}, {"run", run}, {"now", backend.now.load()}});
  };

  std::map<int, int> stored;  // by run: so many of its events are known to have been on the disk
  std::map<int, std::vector<int>> arrived;  // by run
  std::int64_t last = 0;
  auto collect = [&] {  // often, for the server keeps only the latest
    for (const JsonValue& event : TakenSince(backend, last))
      if (event["eventName"].Text() == "doorOffer")
        arrived[event["eventcoins"].Int()].push_back(event["totalcoins"].Int());
  };

  std::random_device chance;
  int halfWritten = 0, takenButKept = 0;
  for (int run = 0; run < kills; run++) {
    Child game(orders(run));
    ASSERT_TRUE(game.AwaitReport() && game.AwaitReport());
    std::this_thread::sleep_for(std::chrono::microseconds(chance() % 40'000));
    ASSERT_TRUE(game.Kill());

    collect();
    stored[run] = game.stored;
    halfWritten += HalfWritten(data);
    for (auto& file : StoredBatches(data)) {
      const JsonValue batch = JsonValue::Parse(Files::Read(file).value_or(""));
      ASSERT_TRUE(batch.IsObject()) << file << " is torn";
      for (auto& event : batch["Events"].Items())
        if (event["Name"].Text() == "doorOffer" && event["Fields"]["eventcoins"].Int() == run)
          stored[run] = std::max(stored[run], event["Fields"]["totalcoins"].Int() + 1);
      backend->Do([&](server::Call& c) {
        takenButKept +=
            *c.db.One<int>("select count(*) from events where request = ?", batch["RequestId"].Text());
      });
    }
  }

  Child game(orders(Silent));
  ASSERT_TRUE(game.AwaitReport());
  for (std::vector<std::string> left; !(left = StoredBatches(data)).empty();) {
    ASSERT_TRUE(Eventually([&] { return StoredBatches(data) != left; })) << left.front() << " stays";
    collect();
  }
  collect();
  ASSERT_TRUE(game.Kill());

  int events = 0;
  for (auto [run, count] : stored) {
    auto& numbers = arrived[run];
    std::ranges::sort(numbers);
    EXPECT_GE(std::ssize(numbers), count) << "run " << run;
    for (int i = 0; i < std::ssize(numbers); i++) ASSERT_EQ(numbers[std::size_t(i)], i) << "run " << run;
    events += int(numbers.size());
  }
  Files::Remove(data);
  if (wanted)
    fmt::print("{} events; the kills left {} batches half written, and {} that the server had taken\n",
               events, halfWritten, takenButKept);
}

}  // namespace
