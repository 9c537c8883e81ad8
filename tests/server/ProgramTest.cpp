// plok-server as a process of its own: shared, and killed.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>

#include <csignal>
#include <filesystem>

#include "engine/Files.h"
#include "server/TestServer.h"

// Runs the real server binary in child processes and talks to it from outside, to show what needs
// a process of its own: exit codes, a port already taken, data that outlives a kill. Program
// starts the child, waits for its first line and takes the port from it, and LogIn makes a Caller
// for that port. A restart opens the same file on a new port, so callers must be given the new one
// before they go on. Saver and Scorer count their answered writes, to be compared with what the
// server stored.
extern char** environ;

namespace {

class Program {
 public:
  explicit Program(std::vector<std::string> words = {"--file", Files::DataFolder() + "/shared.db", "--port",
                                                     "0"}) {
    // The server is looked for in the folder of the test's own executable.
    words.insert(words.begin(),
                 std::filesystem::read_symlink("/proc/self/exe").replace_filename("plok-server"));
    std::vector<char*> arguments;
    for (auto& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    int ends[2];
    // O_CLOEXEC closes both ends in the child; only the copies made by dup2 as its stdout and
    // stderr stay open.
    if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error("no pipe");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    for (int stream : {STDOUT_FILENO, STDERR_FILENO})
      posix_spawn_file_actions_adddup2(&actions, ends[1], stream);
    const int error = posix_spawn(&process, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // While this copy of the writing end is open, the read below would never see the end of a
    // child that dies without a word.
    close(ends[1]);
    output = ends[0];
    if (error) throw std::runtime_error(words[0] + " doesn't start");
    // Blocks until the child has written a whole line or ended, so a server that starts has its
    // port known when the constructor returns.
    for (char letter; read(output, &letter, 1) == 1 && letter != '\n';) firstLine += letter;
  }
  ~Program() {
    if (process) End(SIGKILL);
    close(output);
  }
  // Its exit code; without a signal it must end by itself.
  int End(int signal = 0) {
    int status = 0;
    kill(process, signal);
    // Sets process to 0, so that the destructor doesn't kill again. Call End once only: kill with
    // process 0 would signal the test's own process group.
    waitpid(std::exchange(process, 0), &status, 0);
    // -1 stands for a child ended by a signal, which has no exit code.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }
  // Takes the number after the last colon: a line ending in ":43121" gives 43121. A line without a
  // number there makes stoi throw.
  int Port() const { return std::stoi(firstLine.substr(firstLine.rfind(':') + 1)); }

  std::string firstLine;

 private:
  pid_t process = 0;
  int output = -1;
};

Caller LogIn(int port, const std::string& guid) {
  Caller caller{port};
  const Reply registered = caller.Post("/mobile-user-registration-service/migration/registration/android",
                                       JsonValue::Object({{"guid", guid}}));
  caller.session = caller.Post("/login-service/v2/login/mobile", registered.body).body["sessionToken"].Text();
  return caller;
}

TEST(ServerProgram, ExplainsItselfAndNeverSharesItsPort) {
  EXPECT_EQ(Program({"--help"}).End(), 0);
  EXPECT_EQ(Program({"--port", "70000"}).End(), 2);
  Program first;
  // It has a file of its own, so the port is all that the two could quarrel over.
  Program second({"--file", Files::DataFolder() + "/other.db", "--port", std::to_string(first.Port())});
  EXPECT_EQ(second.End(), 1) << second.firstLine;
  const std::string damaged = Files::DataFolder() + "/damaged.db";
  Files::Write(damaged, std::string(5000, 'x'));
  Program third({"--file", damaged, "--port", "0"});
  EXPECT_EQ(third.End(), 1);
  EXPECT_NE(third.firstLine.find(damaged + " is damaged"), std::string::npos) << third.firstLine;
  // The first server must still answer after the others failed beside it.
  EXPECT_EQ(LogIn(first.Port(), "anna").Get("/login-service/me").status, 200);
  EXPECT_EQ(first.End(SIGTERM), 0);
}

TEST(ServerProgram, TwoPlayersRaceEachOtherAcrossItsRestart) {
  std::optional<Program> program(std::in_place);
  Caller anna = LogIn(program->Port(), "anna"), ben = LogIn(program->Port(), "ben");
  // It has the real clock: a race that is about to end is let pass.
  auto offered = [&] {
    return anna.Get("/vrel-config-service/auth/config?keyNames=dashEvent")
        .body["data"][0]["data"]["events"][0];
  };
  while (offered()["end"].Long() < std::time(nullptr) + 20)
    std::this_thread::sleep_for(std::chrono::seconds(1));
  const std::string race = "/plok-event-service/public/event/" + offered()["id"].Text() + "/user/";
  anna.Post(race + "join");
  ben.Post(race + "join");
  anna.Post(race + "score", Json("{'scoreData':{'levelsCompleted':4}}"));

  // emplace destroys the old Program first, which kills and reaps it, and only then starts the new
  // one on the same file.
  program.emplace();
  // With "--port 0" the port changes at each start. The sessions are kept as they are, so they too
  // must have outlived the kill.
  anna.port = ben.port = program->Port();
  EXPECT_EQ(anna.Get(race + "leaderboard").body["user"]["position"].Int(), 1);
  ben.Post(race + "score", Json("{'scoreData':{'levelsCompleted':5}}"));
  const JsonValue board = anna.Get(race + "leaderboard").body;
  EXPECT_EQ(board["user"]["position"].Int(), 2);
  EXPECT_EQ(board["leaderboard"][0]["userId"], ben.Get("/login-service/me").body["userId"]);
}

// Saves a record at the maker's backend, again and again. Each save holds its own version, and is some pages
// long.
struct Saver {
  Caller caller;
  int answered = 0;

  int Stored() const {
    const JsonValue stored = caller.Get("/plok-user-service/public/progress?keyNames=levels").body["data"][0];
    // Both numbers were sent in one record; a difference would mean a mix of two saves.
    EXPECT_EQ(stored["data"]["count"], stored["version"]);
    return stored["version"].Int();
  }
  // Sends the same record until it is answered. With answered at 7 it sends count 8 on version 7;
  // if a kill swallowed the answer, the repeat must again give version 8, not 9.
  int Next() {
    const JsonValue data = JsonValue::Object({{"count", answered + 1}, {"filling", std::string(9000, 'x')}});
    const JsonValue record = JsonValue::Object({{"key", "levels"}, {"data", data}, {"version", answered}});
    const Reply reply = caller.Post("/plok-user-service/public/progress",
                                    JsonValue::Object({{"data", JsonValue::Array({record})}}));
    if (reply.status == 200) EXPECT_EQ(reply.body["data"][0]["version"].Int(), ++answered);
    return reply.status;
  }
};

// Adds one point after the other in a tournament of the hosted backend, where only its id tells a repeat.
struct Scorer {
  explicit Scorer(Caller player)
      : caller(std::move(player)), id(caller.Get("/login-service/me").body["userId"].Text()) {
    // Only this answer brings the id of the tournament, so JOIN_TOURNAMENT must come before every
    // other event.
    tournament = Event("JOIN_TOURNAMENT", Json("{'matchmakingPower':0}")).body["scriptData"]["challengeId"];
    Event("START_TOURNAMENT");
  }
  Reply Event(const char* key, JsonValue fields = {},
              const std::map<std::string, std::string>& headers = {}) const {
    fields.Set("eventKey", key);
    fields.Set("challengeId", tournament);
    return caller.Send("POST /hosted/LogEvent", fields.Write(), headers);
  }
  int Stored() const {
    const JsonValue answer = Event("GET_CHALLENGE_DATA").body;
    for (auto& row : answer["scriptData"]["leaderboard"].Items())
      if (row["userId"].Text() == id) return row["score1"].Int();
    // -1 is below even an answered of 0, so a player without points must have a row too.
    return -1;
  }
  // request_id moves on only after a 200. A point whose answer was lost is sent again under the
  // same id and must not be added twice.
  int Next() {
    const Reply reply = Event("POST_TO_LEADERBOARD", Json("{'scoreEventKey':'POST_TO_CHALLENGE','score1':1}"),
                              {{"request_id", std::to_string(answered)}});
    if (reply.status == 200) answered++;
    return reply.status;
  }

  Caller caller;
  std::string id;
  JsonValue tournament;
  int answered = 0;
};

// PLOK_KILLS=300 for the long run.
TEST(ServerProgram, KillsLoseNothingThatWasAnsweredAndTheUnansweredCanBeRepeated) {
  // Writing to a connection whose server was just killed would otherwise end the test itself.
  std::signal(SIGPIPE, SIG_IGN);
  const char* wanted = std::getenv("PLOK_KILLS");
  std::vector<Saver> savers;
  std::vector<Scorer> scorers;
  for (int kills = 0; kills <= (wanted ? std::atoi(wanted) : 25) && !HasFailure(); kills++) {
    SCOPED_TRACE("after kill " + std::to_string(kills));
    Program program;
    for (int i = 0; i < 3 && !kills; i++) {
      savers.push_back({LogIn(program.Port(), "saver" + std::to_string(i))});
      scorers.emplace_back(LogIn(program.Port(), "scorer" + std::to_string(i)));
    }
    auto forEachWriter = [&](auto work) {
      std::ranges::for_each(savers, work);
      std::ranges::for_each(scorers, work);
    };
    forEachWriter([&](auto& writer) {
      writer.caller.port = program.Port();
      // Stored may be one ahead of answered, when the kill fell between storing and answering.
      // Next repeats that write, and then both must be equal.
      EXPECT_GE(writer.Stored(), writer.answered);
      EXPECT_EQ(writer.Next(), 200);
      EXPECT_EQ(writer.Stored(), writer.answered) << "what was asked again counts once";
    });
    std::vector<std::jthread> threads;
    forEachWriter([&](auto& writer) {
      // The reference stays valid because the vectors grow only in the first round, before any
      // thread starts.
      threads.emplace_back([&writer] {
        int status;
        while ((status = writer.Next()) == 200) continue;
        // Status 0 means that no whole answer came, as is right after a kill; any other status is
        // a failure.
        EXPECT_EQ(status, 0);
      });
    });
    // Spreads the kills over 2000 to 11999 microseconds, the same way in each run: 2000 for round
    // 0, 9919 for round 1, 7838 for round 2.
    std::this_thread::sleep_for(std::chrono::microseconds(2000 + kills * 7919 % 10'000));
    // Must come before the threads are joined at the end of the round, since they stop only when
    // the server no longer answers.
    program.End(SIGKILL);
  }
}

}  // namespace
