#include "server/TestServer.h"

#include <httplib.h>

#include "engine/Files.h"
#include "server/People.h"

Reply Caller::Send(std::string_view line, const std::string& bytes,
                   const std::map<std::string, std::string>& headers) const {
  httplib::Client client("127.0.0.1", port);
  client.set_tcp_nodelay(true);
  client.set_read_timeout(60);
  client.set_url_encode(false);
  httplib::Request request;
  request.method = line.substr(0, line.find(' '));
  request.path = line.substr(line.find(' ') + 1);
  request.body = bytes;
  request.headers.insert(headers.begin(), headers.end());
  if (!bytes.empty()) request.set_header("Content-Type", "application/json");
  if (!session.empty()) request.set_header("sessionToken", session);
  const auto start = std::chrono::steady_clock::now();
  auto result = client.send(request);
  const auto time = std::chrono::steady_clock::now() - start;
  if (!result) return {};
  return {result->status,
          JsonValue::Parse(result->body),
          result->body,
          {result->headers.begin(), result->headers.end()},
          time};
}

Reply Caller::Post(const std::string& path, const JsonValue& body) const {
  return Send("POST " + path, body.IsNone() ? "" : body.Write());
}

Caller PlayerOf(server::Server& server, const std::string& device) {
  Caller caller{server.Port()};
  server.Do([&](server::Call& c) {
    caller.id = server::PlayerOfDevice(c, device);
    caller.session = server::OpenSession(c, caller.id, 10'000 * server::Day);
  });
  return caller;
}

std::string SocialToken(const Caller& anybody, server::Id person) {
  return anybody.Post("/social/login", JsonValue::Object({{"id", person}})).body["accessToken"].Text();
}

JsonValue Json(std::string text) {
  std::ranges::replace(text, '\'', '"');
  std::string error;
  JsonValue value = JsonValue::Parse(text, &error);
  if (!error.empty()) throw std::runtime_error(text + ": " + error);
  return value;
}

TestServer::TestServer(server::Server::Options given) : options(std::move(given)) {
  if (options.file.empty()) options.file = Files::DataFolder() + "/test-server.db";
  options.clock = [this] { return now.load(); };
  options.witness = [this](const server::Exchange& exchange) {
    std::lock_guard guard(lock);
    heard.push_back(exchange);
  };
  Restart();
}

void TestServer::Restart() {
  running.reset();
  running = std::make_unique<server::Server>(options);
  options.port = running->Port();
}

std::vector<server::Exchange> TestServer::Heard(std::string_view request) const {
  std::lock_guard guard(lock);
  std::vector<server::Exchange> found;
  for (auto& exchange : heard)
    if (exchange.request.find(request) != std::string::npos) found.push_back(exchange);
  return found;
}

void TestServer::Pass(server::Moment time) {
  now += time;
  running->Tick();
}

void TestServer::AwaitHeld(int count) {
  using namespace std::chrono;
  for (auto end = steady_clock::now() + 30s; std::ssize(running->Held()) != count;
       std::this_thread::sleep_for(200us))
    if (steady_clock::now() > end)
      throw std::runtime_error(fmt::format("{} requests rest", running->Held().size()));
}
