// The server's frame, with a service of the test's own, and the neighbours.
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/stat.h>

#include <filesystem>
#include <future>

#include "engine/Files.h"
#include "server/Neighbours.h"
#include "server/People.h"
#include "server/TestServer.h"

using namespace server;

namespace {

// Tests the server's frame through a small service that writes and lists notes, and then its file,
// its door and the neighbours. Note and Notes run inside the server; a Caller reaches them by
// request, so that a test sees both the status and what was really stored. The clock moves only by
// Pass, and a test that waits for time first calls AwaitHeld, or time would pass before the
// request is there to be held. Tests of the file start several servers one after the other on the
// same path.
Answer Note(Call& c) {
  c.db.Do("insert into notes(text) values(?)", c.query["text"].Text());
  // Thrown after the insert on purpose: the note must be gone again although it was already
  // written.
  if (c.query["text"].Text() == "refused") throw Refusal(409);
  return JsonValue::Object({{"noted", true}});
}

Answer Notes(Call& c) {
  Answer answer = JsonValue::Array();
  for (auto& [text] : c.db.All<std::string>("select text from notes")) answer.body.Add(text);
  // Only an empty list is held back, and only when the request has "wait"; otherwise the answer
  // goes out at once.
  answer.later = c.query.Has("wait") && !answer.body.Size();
  return answer;
}

const Service notes{
    "notes", {"create table notes(text text)"}, {{"POST /notes/{text}", Note}, {"GET /notes", Notes}}};

// Keeps the address of the service, which must therefore outlive the server.
Server::Options With(const Service& service) { return {.services = {AllServices().front(), &service}}; }

struct ServerFrame : testing::Test {
  std::future<Reply> Later(std::string request) {
    // Needs a thread of its own: a deferred call would be sent only at get(), and AwaitHeld would
    // wait for it in vain.
    return std::async(std::launch::async, [this, request] { return anna.Send(request); });
  }
  JsonValue Noted() { return anna.Get("/notes").body; }

  TestServer s{With(notes)};
  Caller anna = s.Player("anna");
};

TEST_F(ServerFrame, KeepsWhatWasAnsweredAndNothingOfWhatWasRefused) {
  // The quote would break the SQL if the text were pasted into it and not bound.
  EXPECT_EQ(anna.Post("/notes/it's").status, 200);
  EXPECT_EQ(anna.Post("/notes/refused").status, 409);
  EXPECT_EQ(s.Stranger().Post("/notes/strange").status, 401);
  EXPECT_EQ(anna.Send("POST /notes/broken", "{").status, 400);
  EXPECT_EQ(anna.Post("/notes/a/b").status, 404);
  // With its quotes the body has 1048578 bytes. Any outcome but 200 will do, a cut connection too.
  EXPECT_NE(anna.Send("POST /notes/long", '"' + std::string(1 << 20, 'x') + '"').status, 200);
  // What is read afterwards has to come from the file.
  s.Restart();
  EXPECT_EQ(Noted(), JsonValue::Array({"it's"}));
}

TEST_F(ServerFrame, ALongPollEndsWithNewsWithTimeOrWithTheServer) {
  auto timedOut = Later("GET /notes?wait=1");
  s.AwaitHeld(1);
  s.Pass(20 * Second);
  EXPECT_EQ(timedOut.get().body, Json("[]"));

  auto cutShort = Later("GET /notes?wait=1");
  s.AwaitHeld(1);
  s.Restart();
  // Only has to return; what the poll got is not judged.
  cutShort.get();

  std::vector<std::future<Reply>> polls;
  for (int i = 0; i < 20; i++) polls.push_back(Later("GET /notes?wait=1"));
  // All twenty must be held at the same time, and the server must still have room to take the post
  // that frees them.
  s.AwaitHeld(20);
  anna.Post("/notes/news");
  for (auto& poll : polls) EXPECT_EQ(poll.get().body, Json("['news']"));
}

TEST_F(ServerFrame, FaultSwitches) {
  s->Fail("POST /notes", {.status = 503, .body = Json("{'code':'1'}"), .times = 2});
  EXPECT_EQ(anna.Post("/notes/a").body["code"].Text(), "1");
  EXPECT_EQ(anna.Post("/notes/a").status, 503);
  // Either way the caller gets status 0, but the note was stored: hence two of 'b' below, and no
  // 'a', whose requests never reached Note.
  for (auto cut : {Fault::HALF, Fault::LOST}) {
    s->Fail("POST /notes", {.answer = cut});
    EXPECT_EQ(anna.Post("/notes/b").status, 0);
  }
  EXPECT_EQ(Noted(), Json("['b', 'b']"));

  s->Fail("/notes/delayed", {.delay = Minute});
  s->Fail("/notes/late", {.late = Minute});
  s->Fail("/notes/unheard", {.answer = Fault::SILENCE});
  auto delayed = Later("POST /notes/delayed"), late = Later("POST /notes/late"),
       unheard = Later("POST /notes/unheard");
  s.AwaitHeld(3);
  // Shows the difference: "late" has done its work and holds back the answer, "delayed" has not
  // begun, and "unheard" never does.
  EXPECT_EQ(Noted(), Json("['b', 'b', 'late']"));
  s.Pass(Minute);
  EXPECT_EQ(delayed.get().status, 200);
  EXPECT_EQ(late.get().status, 200);
  s->Mend();
  EXPECT_EQ(unheard.get().status, 0);
  EXPECT_EQ(Noted(), Json("['b', 'b', 'late', 'delayed']"));
}

TEST(ServerFile, ALaterVersionDoesOnlyItsNewSteps) {
  TestServer(With(notes)).Player("anna").Post("/notes/old");
  Service later = notes;
  later.tables.push_back("update notes set text = text || ' and new'");
  // The second start finds the step done; done again, it would give "old and new and new".
  for (int start = 0; start < 2; start++)
    EXPECT_EQ(TestServer(With(later)).Player("anna").Get("/notes").body, Json("['old and new']"));
}

// The notes fill pages that only their endpoint reads, and those are damaged.
std::string WithDamagedPages() {
  const std::string file = Files::DataFolder() + "/sound.db";
  {
    TestServer s({.file = file, .services = With(notes).services});
    const Caller anna = s.Player("anna");
    for (int i = 0; i < 40; i++) anna.Post("/notes/" + std::string(900, 'x'));
  }
  // Brings all that is still in the write-ahead log into the main file, which alone is read below.
  server::Store(file).All<int>("pragma wal_checkpoint(truncate)");
  std::string bytes = *Files::Read(file);
  constexpr std::size_t Page = 4096;
  for (std::size_t page = 0; page < bytes.size(); page += Page)
    if (bytes.find(std::string(500, 'x'), page) < page + Page) bytes.replace(page, 100, 100, '\xff');
  return bytes;
}

TEST(ServerFile, ADamagedOneIsBegunAnewByAGameAndLeftAloneWhereOthersPlay) {
  // The first can't be opened as a database at all; the second may start well and fails only when
  // the notes are read.
  const std::pair<const char*, std::string> damages[] = {{"all", std::string(5000, 'x')},
                                                         {"pages", WithDamagedPages()}};
  for (auto& [damage, bytes] : damages)
    for (bool embedded : {false, true}) {
      const std::string file = fmt::format("{}/{}{}.db", Files::DataFolder(), damage, embedded);
      SCOPED_TRACE(file);
      Files::Write(file, bytes);
      TestServer s({.file = file, .embedded = embedded, .services = With(notes).services});
      // The path that follows the address, which holds the secret of an embedded server. From here
      // on the name hides the service notes.
      const std::string notes = s->Url().substr(s->Address().size()) + "/notes";
      if (s->Started()) {
        const Caller anna = s.Player("anna");
        s->Fail("/notes", {.delay = Minute});
        auto resting = std::async(std::launch::async, [&] { return anna.Get(notes); });
        s.AwaitHeld(1);
        // This read meets the damaged pages while the other request is still held, so the file is
        // given up under a waiting request.
        anna.Get(notes);
        s.Pass(Minute);
        EXPECT_NE(resting.get().status, 0) << "its turn comes when the file is gone";
      }
      ASSERT_EQ(s->Started(), embedded);
      // A game's server moves the damaged file aside byte for byte; a shared one leaves it in its
      // place.
      EXPECT_EQ(Files::Read(embedded ? file + ".unreadable" : file), bytes);
      if (!embedded) {
        EXPECT_EQ(s.Stranger().Get(notes).status, 503);
        EXPECT_FALSE(Files::Exists(file + ".unreadable"));
        continue;
      }
      const Caller anna = s.Player("anna");
      EXPECT_EQ(anna.Get(notes).body, Json("[]"));
      EXPECT_EQ(anna.id, TestServer().Player("anna").id) << "the player stays the same";
      struct stat status;
      ASSERT_EQ(stat(file.c_str(), &status), 0);
      // Nobody but the owner may have any right: 0600 passes, 0644 leaves 044 and fails.
      EXPECT_EQ(status.st_mode & 077, 0u);
    }
}

TEST(ServerFile, AGamesServerMakesRoomForItsFile) {
  const std::string file = Files::DataFolder() + "/server.db";
  // Makes server.db a folder, which can't be opened as a database.
  Files::Write(file + "/something", "of the player's");
  TestServer({.file = file, .embedded = true}).Player("anna");
  EXPECT_EQ(Files::Read(file + ".unreadable/something"), "of the player's");
  Files::Remove(file);
  // A link to nowhere is in the way as well. The name ".unreadable" is taken by now, so this one
  // gets ".1".
  std::filesystem::create_symlink("/not/there/server.db", file);
  TestServer({.file = file, .embedded = true}).Player("anna");
  EXPECT_TRUE(std::filesystem::is_symlink(file + ".unreadable.1"));
}

TEST(ServerDoor, OpensToThisMachineAndToWhoKnowsTheSecretOfAGamesOwn) {
  TestServer shared, own({.file = Files::DataFolder() + "/own.db", .embedded = true});
  const std::string secret = own->Url().substr(own->Address().size());
  const std::string port = std::to_string(shared->Port());
  // The shared server goes by the Host header and refuses a foreign name with 421. The game's own
  // wants the whole secret in the path: without it, or with its first 20 characters, the answer is
  // 404, as if nothing were there.
  const struct {
    TestServer& server;
    std::string request, host;
    int status;
  } cases[] = {
      {shared, "GET /social/people", "127.0.0.1:" + port, 200},
      {shared, "GET /social/people", "localhost:" + port, 200},
      {shared, "GET /social/people", "a.page.example:" + port, 421},
      {shared, "HEAD /social/people", "localhost", 200},
      {shared, "HEAD /nothing", "localhost", 404},
      {own, "GET " + secret + "/social/people", "127.0.0.1", 200},
      {own, "GET /social/people", "127.0.0.1", 404},
      {own, "GET " + secret.substr(0, 20) + "/social/people", "127.0.0.1", 404},
      {own, "GET /pictures/gift.png", "127.0.0.1", 404},
  };
  for (auto& c : cases)
    EXPECT_EQ(c.server.Stranger().Send(c.request, "", {{"Host", c.host}}).status, c.status)
        << c.request << " " << c.host;
}

// Each would fill the memory: the library keeps what it reads until a line, or the head, has its end.
TEST(ServerDoor, HangsUpOnARequestWithoutEnd) {
  TestServer s;
  const std::string head = "POST /social/login HTTP/1.1\r\nHost: localhost\r\n";
  // One header line and one chunk size line, neither of which ever ends.
  for (const std::string& begin : {head + "Endless: ", head + "Transfer-Encoding: chunked\r\n\r\n1;"}) {
    const int line = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET,
                        .sin_port = htons(std::uint16_t(s->Port())),
                        .sin_addr = {htonl(INADDR_LOOPBACK)}};
    ASSERT_EQ(connect(line, reinterpret_cast<sockaddr*>(&address), sizeof(address)), 0);
    send(line, begin.data(), begin.size(), 0);
    constexpr std::size_t Most = 64 << 20;
    const std::string more(64 << 10, 'x');
    std::size_t sent = 0;
    while (sent < Most && send(line, more.data(), more.size(), MSG_NOSIGNAL) > 0) sent += more.size();
    // At most 1024 pieces of 64 KiB are sent. Staying below 64 MiB means that a send failed,
    // because the server had closed the connection.
    EXPECT_LT(sent, Most);
    close(line);
  }
}

TEST(ServerNeighbours, AreDifferentPeopleWhoseProgressNeverFalls) {
  std::set<std::string> names;
  std::set<int> levels;
  for (auto& n : Neighbours()) {
    names.insert(n.name);
    const Moment start = TestServer::Start;
    levels.insert(n.Level(start, 30));
    for (Moment t = start; t < start + 2 * Day; t += 37 * Minute) {
      const Moment next = t + 37 * Minute;
      ASSERT_GE(n.Wins(t, next), 0);
      ASSERT_GE(n.Level(next, 300), n.Level(t, 300));
      // Wins counts what lies after t up to and including next, so a win exactly at t belongs to
      // the step before.
      ASSERT_EQ(n.LastWin(next) > t, n.Wins(t, next) > 0);
    }
    // That is 3, 8 or 18 wins a day by temperament, give or take 20 in the hundred days.
    EXPECT_NEAR(n.Wins(start, start + 100 * Day), (std::array{300, 800, 1800}[n.temperament]), 20);
  }
  EXPECT_EQ(names.size(), Neighbours().size());
  EXPECT_GT(levels.size(), 15u);
}

}  // namespace
