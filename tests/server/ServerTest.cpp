// The server's frame, with a service of the test's own, and the neighbours.
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <future>

#include "engine/Files.h"
#include "server/Neighbours.h"
#include "server/People.h"
#include "server/TestServer.h"

using namespace server;

namespace {

Answer Note(Call& c) {
  c.db.Do("insert into notes(text) values(?)", c.query["text"].Text());
  if (c.query["text"].Text() == "refused") throw Refusal(409);
  return JsonValue::Object({{"noted", true}});
}

Answer Notes(Call& c) {
  Answer answer = JsonValue::Array();
  for (auto& [text] : c.db.All<std::string>("select text from notes")) answer.body.Add(text);
  answer.later = c.query.Has("wait") && !answer.body.Size();
  return answer;
}

const Service notes{
    "notes", {"create table notes(text text)"}, {{"POST /notes/{text}", Note}, {"GET /notes", Notes}}};

Server::Options With(const Service& service) { return {.services = {AllServices().front(), &service}}; }

struct ServerFrame : testing::Test {
  std::future<Reply> Later(std::string request) {
    return std::async(std::launch::async, [this, request] { return anna.Send(request); });
  }
  JsonValue Noted() { return anna.Get("/notes").body; }

  TestServer s{With(notes)};
  Caller anna = s.Player("anna");
};

TEST_F(ServerFrame, KeepsWhatWasAnsweredAndNothingOfWhatWasRefused) {
  EXPECT_EQ(anna.Post("/notes/it's").status, 200);
  EXPECT_EQ(anna.Post("/notes/refused").status, 409);
  EXPECT_EQ(s.Stranger().Post("/notes/strange").status, 401);
  EXPECT_EQ(anna.Send("POST /notes/broken", "{").status, 400);
  EXPECT_EQ(anna.Post("/notes/a/b").status, 404);
  EXPECT_NE(anna.Send("POST /notes/long", '"' + std::string(1 << 20, 'x') + '"').status, 200);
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
  cutShort.get();

  std::vector<std::future<Reply>> polls;
  for (int i = 0; i < 20; i++) polls.push_back(Later("GET /notes?wait=1"));
  s.AwaitHeld(20);
  anna.Post("/notes/news");
  for (auto& poll : polls) EXPECT_EQ(poll.get().body, Json("['news']"));
}

TEST_F(ServerFrame, FaultSwitches) {
  s->Fail("POST /notes", {.status = 503, .body = Json("{'code':'1'}"), .times = 2});
  EXPECT_EQ(anna.Post("/notes/a").body["code"].Text(), "1");
  EXPECT_EQ(anna.Post("/notes/a").status, 503);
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
  for (int start = 0; start < 2; start++)
    EXPECT_EQ(TestServer(With(later)).Player("anna").Get("/notes").body, Json("['old and new']"));
}

TEST(ServerFile, ADamagedOneIsKeptAsideAndThePlayerKeepsHisId) {
  const std::string file = Files::DataFolder() + "/damaged.db", rubbish(5000, 'x');
  Files::Write(file, rubbish);
  EXPECT_EQ(TestServer({.file = file}).Player("anna").id, TestServer().Player("anna").id);
  EXPECT_EQ(Files::Read(file + ".unreadable"), rubbish);
  struct stat status;
  ASSERT_EQ(stat(file.c_str(), &status), 0);
  EXPECT_EQ(status.st_mode & 077, 0u);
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
      ASSERT_EQ(n.LastWin(next) > t, n.Wins(t, next) > 0);
    }
    EXPECT_NEAR(n.Wins(start, start + 100 * Day), (std::array{300, 800, 1800}[n.temperament]), 20);
  }
  EXPECT_EQ(names.size(), Neighbours().size());
  EXPECT_GT(levels.size(), 15u);
}

}  // namespace
