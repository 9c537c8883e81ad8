// A server in the test's own process, on a clock that the test moves, and plain requests to it.
//   TestServer s;
//   Caller anna = s.Player("anna");
//   EXPECT_EQ(anna.Get("/login-service/me").body["userId"].Long(), anna.id);
//   s.now += server::Day;
#pragma once

#include <atomic>
#include <mutex>
#include <ostream>

#include "server/Server.h"

struct Reply {
  int status = 0;  // 0: no whole answer came
  JsonValue body;
  std::string bytes;
  std::map<std::string, std::string> headers;
  std::chrono::nanoseconds time{};  // from the connection to the last byte
};

// Somebody who sends requests and waits for their answers. Any thread, any server on this machine.
struct Caller {
  int port = 0;
  std::string session;  // sent along unless empty
  server::Id id = 0;

  // `request`: "POST /path?query"
  Reply Send(std::string_view request, const std::string& bytes = "",
             const std::map<std::string, std::string>& headers = {}) const;
  Reply Get(const std::string& path) const { return Send("GET " + path); }
  Reply Post(const std::string& path, const JsonValue& body = {}) const;
};

// A player of that server with a session that never ends; the same one for the same device.
Caller PlayerOf(server::Server& server, const std::string& device);
// The access token of one of the social network's people (content/Server/Social.json): 101 to 104.
std::string SocialToken(const Caller& anybody, server::Id person);
// Of a text that must be JSON; ' stands for ".
JsonValue Json(std::string text);

class TestServer {
 public:
  static constexpr server::Moment Start = 1'714'564'800'000;  // Wednesday, 1 May 2024, 12:00 UTC

  // The clock is `now`; without a file it has one in the test's own folder.
  explicit TestServer(server::Server::Options options = {});
  void Restart();  // on the same file and port

  server::Server* operator->() { return running.get(); }
  server::Server& operator*() { return *running; }
  Caller Stranger() const { return {running->Port()}; }
  Caller Player(const std::string& device) { return PlayerOf(*running, device); }
  void Pass(server::Moment time);  // moves the clock, and wakes what waits for it
  void AwaitHeld(int count);       // until so many long polls or faults rest
  // The requests so far whose "METHOD /path" contains the text, in the order of their turns.
  std::vector<server::Exchange> Heard(std::string_view request = "") const;

  std::atomic<server::Moment> now = Start;

 private:
  mutable std::mutex lock;
  std::vector<server::Exchange> heard;
  server::Server::Options options;
  std::unique_ptr<server::Server> running;
};

inline void PrintTo(const JsonValue& value, std::ostream* out) { *out << value.Write(); }
