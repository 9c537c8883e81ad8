// A hosted kit whose backend is the test: it keeps what was sent, and the test says what comes back and when.
#pragma once

#include <gtest/gtest.h>

#include "framework/Json.h"
#include "hosted/GameSparksManager.h"
#include "platform/HostedKit.h"

class ScriptedKit final : public IHostedKit {
 public:
  struct Request {
    std::string name;  // of an event: its key
    JsonValue fields;
    Callback<const std::string&> reply;
    bool answered = false;
  };

  bool Available() const override { return available; }
  bool Authenticated() const override { return authenticated; }
  void Update() override {}
  std::unique_ptr<IRealTimeRelay> NewRelay() override { return std::move(relay); }
  void Send(const std::string& request, const std::string&, const std::string& fields,
            Callback<const std::string&> reply) override {
    const JsonValue parsed = JsonValue::Parse(fields);
    requests.push_back({parsed["eventKey"].Text(request), parsed, reply});
  }

  std::vector<JsonValue> Sent(std::string_view name) const {
    std::vector<JsonValue> sent;
    for (auto& request : requests)
      if (request.name == name) sent.push_back(request.fields);
    return sent;
  }
  // The oldest such request that still waits. In all texts here ' stands for ".
  void Answer(std::string_view name, const std::string& reply) {
    for (auto& request : requests)
      if (request.name == name && !std::exchange(request.answered, true))
        return Callback(request.reply)(Quoted(reply));
    ADD_FAILURE() << "no " << name << " waits for an answer";
  }
  void Succeed(std::string_view name, const std::string& scriptData = "{}") {
    Answer(name, "{'scriptData':" + scriptData + "}");
  }
  void Fail(std::string_view name, const std::string& error = "error") {
    Answer(name, "{'errors':{'" + error + "':'yes'}}");
  }
  void Push(const std::string& messageClass, const std::string& data) {
    OnMessage(messageClass, Quoted(data));
  }

  bool available = true, authenticated = true;
  std::vector<Request> requests;
  std::unique_ptr<IRealTimeRelay> relay;

 private:
  static std::string Quoted(std::string text) {
    std::ranges::replace(text, '\'', '"');
    return text;
  }
};

// A further player of the running game, under the game's own rules.
inline Ref<GameSparksManager> NewGateway(std::shared_ptr<IHostedKit> kit, const std::string& prefix = "") {
  auto object = NewObject("Gateway");
  object->SetActive(false);
  auto gateway = object->Add<GameSparksManager>();
  gateway->m_serverRules = ServerRules::Load("ServerRules");
  gateway->m_fakePlayerRules = FakePlayerRules::Load("FakePlayerRules");
  gateway->PlayApart(std::move(kit), prefix);
  object->SetActive(true);
  return gateway;
}
