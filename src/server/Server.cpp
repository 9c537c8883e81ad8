// The server's door: the only file that knows cpp-httplib (0.11, of Debian 12), whose defaults cost seconds.
#include "server/Server.h"

#include <httplib.h>
#include <poll.h>

#include "server/Desk.h"
#include "server/People.h"

namespace server {

namespace {

constexpr std::size_t MaxBody = 1 << 20, MaxRequest = MaxBody + (64 << 10);
constexpr int Patience = 2000;  // milliseconds, with a client that is silent or takes nothing

// One client. The library reads headers and the marks between chunks for as long as they come, and keeps them
// all: so a request ends here once it is longer than any can be.
class Connection final : public httplib::Stream {
 public:
  explicit Connection(int socket) : peer(socket) {}
  ~Connection() override {
    shutdown(peer, SHUT_RDWR);
    close(peer);
  }
  Connection(const Connection&) = delete;

  ssize_t read(char* to, std::size_t most) override {
    if (next == end) {
      if (heard == MaxRequest || !is_readable()) return -1;
      const ssize_t count = recv(peer, buffer, std::min(sizeof(buffer), MaxRequest - heard), 0);
      if (count <= 0) return count;
      heard += std::size_t(count);
      next = buffer;
      end = buffer + count;
    }
    const std::size_t count = std::min(most, std::size_t(end - next));
    std::copy_n(std::exchange(next, next + count), count, to);
    return ssize_t(count);
  }
  ssize_t write(const char* from, std::size_t count) override {
    return is_writable() ? send(peer, from, count, MSG_NOSIGNAL) : -1;
  }
  bool is_readable() const override { return IsReady(POLLIN); }
  bool is_writable() const override { return IsReady(POLLOUT); }
  int socket() const override { return peer; }
  void get_remote_ip_and_port(std::string& ip, int& port) const override { Read(getpeername, ip, port); }
  void get_local_ip_and_port(std::string& ip, int& port) const override { Read(getsockname, ip, port); }

 private:
  bool IsReady(short what) const {
    pollfd wanted{peer, what, 0};
    return poll(&wanted, 1, Patience) > 0;
  }
  void Read(decltype(getpeername) ask, std::string& ip, int& port) const {
    sockaddr_in address{};
    socklen_t size = sizeof(address);
    if (ask(peer, reinterpret_cast<sockaddr*>(&address), &size)) return;
    ip = "127.0.0.1";
    port = ntohs(address.sin_port);
  }

  const int peer;
  std::size_t heard = 0;
  char buffer[4096], *next = buffer, *end = buffer;
};

class Http final : public httplib::Server {
  bool process_and_close_socket(int socket) override {
    Connection connection(socket);
    bool closed = false;
    return process_request(connection, true, closed, nullptr);
  }
};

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

// A web page can have its own name lead here, and would then read the server's answers as its own.
bool IsThisMachine(std::string_view host) {
  host = host.substr(0, host.rfind(':'));
  return host == "127.0.0.1" || host == "localhost";
}

JsonValue QueryOf(const httplib::Request& request) {
  JsonValue query = JsonValue::Object();
  for (auto& [name, value] : request.params)
    query.Set(name, query.Has(name) ? query[name].Text() + "," + value : value);
  return query;
}

}  // namespace

class Server::Door {
 public:
  Door(Desk& desk, int wantedPort, bool embedded)
      : desk(desk), secret(embedded ? "/" + NewToken() : std::string()) {
    Configure();
    Bind(wantedPort);
    thread = std::thread([this] {
      this->desk.Open(Address());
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

  std::string Address() const { return fmt::format("http://127.0.0.1:{}", port); }
  std::string Url() const { return Address() + secret; }
  int Port() const { return port; }

 private:
  void Configure() {
    http.set_tcp_nodelay(true);  // head and body leave apart: the body would wait 40 ms
    http.set_payload_max_length(MaxBody);
    http.new_task_queue = [] { return new Threads; };
    // The default sends the exception's text.
    http.set_exception_handler([](auto&, auto& response, auto) { response.status = 500; });
    http.set_pre_routing_handler([this](auto& request, auto& response) {
      using enum httplib::Server::HandlerResponse;
      if (!IsThisMachine(request.get_header_value("Host")))
        response.status = 421;
      else if (!request.path.starts_with(secret + "/"))
        response.status = 404;
      else
        return Unhandled;
      return Handled;
    });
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
        {(request.method == "HEAD" ? "GET" : request.method) + " " + request.path.substr(secret.size()),
         QueryOf(request), request.get_header_value("sessionToken"), request.get_header_value("request_id"),
         request.get_header_value("device"), std::move(body), request.remote_port});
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
  const std::string secret;  // the first part of every path, or nothing
  Http http;
  int listener = -1, port = 0;
  std::atomic<bool> ended = false;
  std::thread thread;
};

Server::Server(Options options) {
  const int port = options.port;
  const bool embedded = options.embedded;
  desk = std::make_unique<Desk>(std::move(options));
  door = std::make_unique<Door>(*desk, port, embedded);
}

Server::~Server() = default;
std::string Server::Url() const { return door->Url(); }
std::string Server::Address() const { return door->Address(); }
int Server::Port() const { return door->Port(); }

}  // namespace server
