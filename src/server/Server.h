// The other side of the wire for everything online: HTTP on loopback, state as rows in one SQLite file.
// The game embeds one, plok-server wraps one, tests make their own. A request goes from here to the Desk, and
// on to a Service: those of the maker's backend are in maker/, those of the hosted one (clans, leagues) in
// hosted/. Both know the same People and Neighbours, keep their rows in the Store, and follow the Rules.
#pragma once

#include <functional>
#include <memory>

#include "server/Service.h"

namespace server {

// What a test makes of the next answers. With LOST, HALF and `late` the work is done, but the client can't
// know.
struct Fault {
  static constexpr int Always = 1 << 30;

  int status = 0;  // with `body`, in place of the endpoint, which isn't asked
  JsonValue body;
  Moment delay = 0;                                    // before the endpoint is asked, by the server's clock
  Moment late = 0;                                     // after it
  enum { WHOLE, HALF, LOST, SILENCE } answer = WHOLE;  // SILENCE: not asked, and not a byte until Mend
  int times = 1;
};

// A request that has had its turn.
struct Exchange {
  std::string request;  // "POST /login-service/v2/login/mobile"
  JsonValue query, body;
  Id player = 0;
  int status = 0;  // 0: none was sent
};

class Server {
 public:
  struct Options {
    std::string file;
    int port = 0;                   // 0: a free one
    std::function<Moment()> clock;  // called from any thread; none: the real one
    bool developers = false;
    // For the game that started it, and for nobody else: every user of the machine reaches its port, so Url()
    // holds a secret of this run, without which nothing is answered. And a damaged file is kept aside and begun
    // anew; of a shared server, where that would touch everybody, it is left alone, and the server refuses.
    bool embedded = false;
    std::vector<std::string> content = Rules::BesideTheProgram();
    std::vector<const Service*> services = AllServices();
    std::function<void(const Exchange&)> witness;  // called on the server's threads, one at a time
  };

  // Takes the port, or throws. The rest starts on a thread of its own; early requests wait in the port's
  // queue.
  explicit Server(Options options);
  ~Server();  // ends within milliseconds, long polls too
  std::string Url() const;
  std::string Address() const;  // the same without a secret
  int Port() const;
  // Waits for the start. After a failed one, and once a shared file is found damaged, every answer is 503;
  // the log says why.
  bool Started();

  // ---- For a clock that is stepped.
  void Tick();  // it has moved: wakes the requests whose time has come
  // Requests that rest until the clock moves or the store changes (long polls, faults), by their callers'
  // ports.
  std::vector<int> Held();

  // ---- For tests.
  // Of the requests whose "METHOD /path" contains the text, known to a service or not. The latest switch
  // counts.
  void Fail(std::string_view request, Fault fault);
  void Mend();                                      // all switches off; what they hold goes on
  void Do(const std::function<void(Call&)>& work);  // one transaction, as an endpoint has it
  void EditRules(const std::function<void(Rules&)>& edit);

 private:
  class Desk;
  class Door;
  std::unique_ptr<Desk> desk;
  std::unique_ptr<Door> door;
};

}  // namespace server
