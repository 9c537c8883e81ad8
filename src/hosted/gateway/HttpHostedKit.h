// The hosted kit over HTTP. Requests go one after another to POST /hosted/<Request>, so they keep their
// order; GET /hosted/messages waits for what the backend pushes. When an answer stays out for good the
// connection counts as lost: what waits fails, and the kit knocks until the backend is there again.
#pragma once

#include <deque>
#include <functional>

#include "engine/Web.h"
#include "platform/HostedKit.h"

class HttpHostedKit final : public IHostedKit {
 public:
  struct Setup {
    std::function<std::string()> baseUrl;    // may say "": there is no backend
    std::function<std::string()> deviceKey;  // by which the backend knows the player; asked at each login
    std::string preferencePrefix = {};       // keeps two players of one process apart
  };
  explicit HttpHostedKit(Setup setup) : setup(std::move(setup)) {}
  ~HttpHostedKit() override;

  bool Available() const override { return available; }
  bool Authenticated() const override { return !session.empty(); }
  void Send(const std::string& request, const std::string& id, const std::string& fields,
            Callback<const std::string&> reply) override;
  void Update() override;
  std::unique_ptr<IRealTimeRelay> NewRelay() override;

 private:
  struct Pending {
    std::string request, id, body;
    Callback<const std::string&> reply;
    int attempts = 0;
  };

  std::shared_ptr<WebRequest> Begin(const std::string& path, WebRequest::Options options) const;
  void CarryRequests();
  void TakeAnswer(const WebRequest& answer);
  void Listen();
  void TakeMessages(const WebRequest& answer);
  void Disconnect(double pause);

  Setup setup;
  bool available = false;
  std::string session;
  std::string markKey;  // the preference with the number of the last message taken
  std::deque<Pending> queue;
  std::shared_ptr<WebRequest> sending, listening;
  double sendingUntil = 0, nextKnock = 0;  // seconds of real time
};
