// The server with 10,000 players in its file. Beside a "hello" of the same server, by medians: a read takes
// at most 1.5 times as long, a write 2, a board 2.5. It answers within 10 ms of its start, takes at most 5
// MB, and ends within 10 ms, long polls waiting or not. A game misses no frame while four clients write.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <filesystem>

#include "engine/Engine.h"
#include "game/Game.h"
#include "game/ShowScreen.h"
#include "server/People.h"
#include "server/TestServer.h"

using namespace server;
using namespace std::chrono;

namespace {

const Service greeter{"greeter",
                      {},
                      {{"GET /hello", [](Call&) { return Answer(JsonValue("hello")); }, Route::OPEN},
                       {"GET /wait",
                        [](Call&) {
                          Answer nothing;
                          nothing.later = true;
                          return nothing;
                        },
                        Route::OPEN}}};

double Milliseconds(const std::function<void()>& work) {
  const auto start = steady_clock::now();
  work();
  return duration<double, std::milli>(steady_clock::now() - start).count();
}

double Median(std::vector<double> times) {
  std::ranges::sort(times);
  return times[times.size() / 2];
}

// Saves a map with each call.
struct Writer {
  Caller caller;
  int version = 0;

  Reply operator()() {
    const Reply reply = caller.Send(
        "POST /plok-user-service/public/progress",
        fmt::format(R"({{"data":[{{"key":"map","data":{{"lv":20,"cp":0,"sc":{0}}},"version":{0}}}]}})",
                    version));
    version = reply.body["data"][0]["version"].Int();
    return reply;
  }
};

Server::Options Crowded() {
  static const Server::Options options = [] {
    const auto folder = std::filesystem::temp_directory_path() / "plok-bench-server";
    std::filesystem::remove_all(folder);
    Server::Options made{.file = folder / "server.db", .clock = [] { return TestServer::Start; }};
    made.services.push_back(&greeter);
    Server(made).Do([](Call& c) {
      for (int i = 0; i < 10'000; i++) {
        const Id player = PlayerOfDevice(c, "crowd" + std::to_string(i));
        OpenSession(c, player, Day);
        c.db.Do("insert into standings values(?, ?, 0, ?)", player, i % 30, c.now - i);
        for (auto key : {"map", "levels", "inventory", "dash", "chase"})
          c.db.Do("insert into progress values(?, ?, '{}', 1)", player, key);
      }
    });
    // As in use: some writes later the log has gone into the file.
    Server used(made);
    for (Writer writer{PlayerOf(used, "first")}; writer.version < 3;) writer();
    return made;
  }();
  return options;
}

void ServerAnswers(benchmark::State& state) {
  Server running(Crowded());
  const Caller anna = PlayerOf(running, "anna");
  const std::string race = "/plok-event-service/public/event/dash-1714564800/user/",
                    runs = "/contests-api/public/v1/runs/";
  const std::string league = runs + "TOURNAMENT_WOOD-1714348800";
  anna.Post(race + "join");
  anna.Post(league);
  auto get = [&](std::string path) { return [&anna, path] { return anna.Get(path); }; };
  const std::map<std::string, std::function<Reply()>> requests{
      {"hello", get("/hello")},
      {"read", get("/plok-user-service/public/progress?keyNames=map")},
      {"write", Writer{anna}},
      {"race", get(race + "leaderboard")},
      {"league", get(league + "/board/players-with-rewards")},
      {"world", get(runs + "GLOBAL/board/players?offset=0&limit=50")}};
  requests.at("write")();
  std::map<std::string, std::vector<double>> times;
  for (auto _ : state)
    for (auto& [name, request] : requests) {
      const Reply reply = request();
      if (reply.status != 200) return state.SkipWithError(name.c_str());
      times[name].push_back(duration<double, std::milli>(reply.time).count());
    }
  for (auto& [name, each] : times) state.counters[name] = Median(each) / Median(times["hello"]);
  state.counters["hello"] = Median(times["hello"]);  // in ms; the others as multiples of it
}
BENCHMARK(ServerAnswers)->Unit(benchmark::kMillisecond)->Iterations(2000);

void ServerStartsAndEnds(benchmark::State& state) {
  const Server::Options options = Crowded();
  std::vector<double> starts, ends, megabytes;
  for (auto _ : state) {
    std::optional<Server> running;
    const std::size_t before = mallinfo2().uordblks;
    starts.push_back(Milliseconds([&] { Caller{running.emplace(options).Port()}.Get("/hello"); }));
    PlayerOf(*running, "anna").Get("/contests-api/public/v1/runs/GLOBAL/board/players");
    megabytes.push_back(double(mallinfo2().uordblks - before) / 1e6);
    std::vector<std::jthread> polls;
    for (int i = 0; i < state.range(0); i++)
      polls.emplace_back([port = running->Port()] { Caller{port}.Get("/wait"); });
    while (std::ssize(running->Held()) < state.range(0)) std::this_thread::yield();
    ends.push_back(Milliseconds([&] { running.reset(); }));
  }
  state.counters["first_answer_ms"] = Median(starts);
  state.counters["end_ms"] = Median(ends);
  state.counters["heap_MB"] = Median(megabytes);
}
BENCHMARK(ServerStartsAndEnds)->Arg(0)->Arg(8)->Unit(benchmark::kMillisecond)->Iterations(30);

// The game's own work for a frame, at the pace of a window; drawing is measured in PlayBench. What it misses
// without any client is the machine's doing.
void ServerBesideAGame(benchmark::State& state) {
  constexpr auto Frame = 16'667us;
  Server running(Crowded());
  Engine engine({.drawing = false, .data = "/tmp/plok-bench", .seed = 1});
  PrepareGame(engine, {});
  if (!ShowLevel("20")) return state.SkipWithError("no level");
  for (int i = 0; i < 200; i++) engine.Frame(1 / 60.0);
  std::atomic<int> writes = 0;
  std::vector<std::jthread> clients;
  for (int i = 0; i < state.range(0); i++)
    clients.emplace_back(
        [&, writer = Writer{PlayerOf(running, "writer" + std::to_string(i))}](std::stop_token stop) mutable {
          while (!stop.stop_requested()) writes += writer().status == 200;
        });
  int missed = 0;
  auto due = steady_clock::now();
  for (auto _ : state) {
    engine.Frame(1 / 60.0);
    due += Frame;
    missed += steady_clock::now() > due;
    std::this_thread::sleep_until(due = std::max(due, steady_clock::now()));
  }
  state.counters["missed"] = missed;
  state.counters["writes"] = writes.load();
}
BENCHMARK(ServerBesideAGame)->Arg(0)->Arg(4)->Unit(benchmark::kMillisecond)->Iterations(300);

}  // namespace
