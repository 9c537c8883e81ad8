// The server's door: the only file that knows cpp-httplib (0.11, of Debian 12), whose defaults cost seconds.
#include "server/Server.h"

#include <httplib.h>

#include "server/Desk.h"

namespace server {

namespace {

constexpr std::size_t MaxBody = 1 << 20;

// Grows with what waits: a long poll holds a thread, and must not hold up anybody else.
class Threads final : public httplib::TaskQueue {
 public:
  void enqueue(std::function<void()> job) override {
    std::lock_guard guard(lock);
    jobs.push_back(std::move(job));
    if (jobs.size() > idle) threads.emplace_back([this] { Work(); });
    wake.notify_one();
  }
  void shutdown() override {
    enqueue(nullptr);  // the last job: it stays, and each thread that finds it ends
    for (auto& thread : threads) thread.join();
  }

 private:
  void Work() {
    for (std::unique_lock guard(lock);; guard.lock()) {
      idle++;
      wake.wait(guard, [&] { return !jobs.empty(); });
      idle--;
      if (!jobs.front()) return wake.notify_one();
      auto job = std::move(jobs.front());
      jobs.pop_front();
      guard.unlock();
      job();
    }
  }

  std::mutex lock;
  std::condition_variable wake;
  std::deque<std::function<void()>> jobs;
  std::vector<std::thread> threads;
  std::size_t idle = 0;
};

JsonValue QueryOf(const httplib::Request& request) {
  JsonValue query = JsonValue::Object();
  for (auto& [name, value] : request.params)
    query.Set(name, query.Has(name) ? query[name].Text() + "," + value : value);
  return query;
}

}  // namespace

class Server::Door {
 public:
  Door(Desk& desk, int wantedPort) : desk(desk) {
    Configure();
    Bind(wantedPort);
    thread = std::thread([this] {
      this->desk.Open(Url());
      http.listen_after_bind();
      ended = true;
    });
  }

  ~Door() {
    desk.Close();
    while (!http.is_running() && !ended) std::this_thread::yield();  // a stop before that would be forgotten
    http.stop();
    thread.join();
  }

  std::string Url() const { return fmt::format("http://127.0.0.1:{}", port); }
  int Port() const { return port; }

 private:
  void Configure() {
    http.set_tcp_nodelay(true);        // head and body leave apart: the body would wait 40 ms
    http.set_keep_alive_max_count(1);  // an idle connection would hold a thread, and our end, for 5 s
    http.set_keep_alive_timeout(1);
    http.set_read_timeout(2);
    http.set_payload_max_length(MaxBody);
    http.new_task_queue = [] { return new Threads; };
    // The default sends the exception's text.
    http.set_exception_handler([](auto&, auto& response, auto) { response.status = 500; });
    auto bare = [this](auto& request, auto& response) { Serve(request, "", response); };
    auto full = [this](auto& request, auto& response, auto& read) {
      // Without a length the library would wait for a body until the connection ends.
      if (!request.has_header("Content-Length") && !request.has_header("Transfer-Encoding"))
        return Serve(request, "", response);
      if (request.is_multipart_form_data()) return void(response.status = 415);
      std::string body;  // counted here: the library's limit overlooks chunks, and what gzip unpacks
      if (read([&](auto bytes, auto count) { return body.append(bytes, count).size() <= MaxBody; }))
        Serve(request, std::move(body), response);
      else if (body.size() > MaxBody)
        response.status = 413;
    };
    http.Get(".*", bare).Post(".*", full).Put(".*", full).Delete(".*", full);
  }

  void Bind(int wanted) {
    http.set_socket_options([this](int socket) {  // the default lets two servers share a port
      const int yes = 1;
      setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof(yes));
      listener = socket;
    });
    port = !wanted                                  ? http.bind_to_any_port("127.0.0.1")
           : http.bind_to_port("127.0.0.1", wanted) ? wanted
                                                    : -1;
    if (port < 0) throw std::runtime_error(fmt::format("port {} can't be had", wanted));
    listen(listener, 128);  // the library lets 5 wait: the sixth would come a second late
  }

  void Serve(const httplib::Request& request, std::string body, httplib::Response& response) {
    auto [answer, sent] = desk.Serve(
        {request.method + " " + request.path, QueryOf(request), request.get_header_value("sessionToken"),
         request.get_header_value("request_id"), std::move(body), request.remote_port});
    response.status = answer.status ? answer.status : 503;
    for (auto& [name, value] : answer.headers) response.set_header(name, value);
    // Without the charset the library packs the text, which takes it up to 16 ms.
    const char* type = answer.png.empty() ? "application/json;charset=utf-8" : "image/png";
    const std::string text = answer.body.IsNone() ? std::move(answer.png) : answer.body.Write();
    if (sent == Fault::WHOLE) return response.set_content(text, type);
    if (response.status == 204) response.status = 200;  // else its head would be the whole answer
    const std::string part = sent == Fault::HALF ? text.substr(0, text.size() / 2) : "";
    response.set_content_provider(text.size() + 1, type, [part](auto, auto, auto& out) {
      out.write(part.data(), part.size());
      return false;
    });
  }

  Desk& desk;
  httplib::Server http;
  int listener = -1, port = 0;
  std::atomic<bool> ended = false;
  std::thread thread;
};

Server::Server(Options options) {
  const int port = options.port;
  desk = std::make_unique<Desk>(std::move(options));
  door = std::make_unique<Door>(*desk, port);
}

Server::~Server() = default;
std::string Server::Url() const { return door->Url(); }
int Server::Port() const { return door->Port(); }

}  // namespace server
