#include "hosted/gateway/HttpHostedKit.h"

#include "engine/Device.h"
#include "engine/Prefs.h"
#include "engine/Time.h"
#include "framework/Json.h"
#include "platform/LocalSettings.h"
#include "platform/RealTimeRelay.h"

namespace {

constexpr float AnswerSeconds = 8;
constexpr float ListenSeconds = 40;  // the backend holds the request for half of it
constexpr double KnockSeconds = 5;
constexpr int Attempts = 2;
constexpr int NoSession = 401;
constexpr const char* Login = "DeviceAuthentication";
const std::string Unreachable = R"({"errors":{"error":"NOT_AVAILABLE"}})";

}  // namespace

HttpHostedKit::~HttpHostedKit() {
  for (auto& request : {sending, listening})
    if (request) request->canceled = true;
}

// Our backend matches nobody, so there is nothing to relay.
std::unique_ptr<IRealTimeRelay> HttpHostedKit::NewRelay() { return nullptr; }

void HttpHostedKit::Send(const std::string& request, const std::string& id, const std::string& fields,
                         Callback<const std::string&> reply) {
  if (GameSparksSettings::Get().debugBuild) LogInfo("Hosted backend: {}", request);
  JsonValue body = JsonValue::Parse(fields);
  if (request == Login) {
    body.Set("deviceId", setup.deviceKey());
    body.Set("apiKey", LocalSettings::Get("hosted.apiKey"));
    body.Set("apiSecret", LocalSettings::Get("hosted.apiSecret"));
    body.Set("preview", GameSparksSettings::Get().previewBuild);
  }
  queue.push_back({request, id, body.Write(), std::move(reply)});
}

std::shared_ptr<WebRequest> HttpHostedKit::Begin(const std::string& path, WebRequest::Options options) const {
  if (!session.empty()) options.headers["sessionToken"] = session;
  return WebRequest::Send(setup.baseUrl() + "/hosted/" + path, std::move(options));
}

void HttpHostedKit::Update() {
  const bool wayOut = Device::Network() != Reachability::NONE;
  if (available && !wayOut) Disconnect(0);
  CarryRequests();
  if (wayOut) Listen();
}

void HttpHostedKit::CarryRequests() {
  if (sending) {
    if (!sending->IsDone() && Time::Real() < sendingUntil) return;
    const auto answer = std::exchange(sending, nullptr);
    const int status = answer->IsDone() && !answer->networkError ? answer->status : 0;
    answer->Cancel();
    if (status == NoSession)
      Disconnect(0);
    else if (status != 0 && status < 500)
      TakeAnswer(*answer);
    else if (queue.front().attempts == Attempts)
      Disconnect(KnockSeconds);
  }
  if (!available) {
    for (Pending& pending : std::exchange(queue, {}))
      Guard("a reply of the hosted backend", [&] { pending.reply(Unreachable); });
  } else if (!queue.empty()) {
    Prefs::Flush();  // what its sender has noted about a request is on the disk before the backend acts on it
    Pending& next = queue.front();
    next.attempts++;
    sending = Begin(next.request, {.method = "POST",
                                   .body = next.body,
                                   .headers = {{"Content-Type", "application/json"}, {"request_id", next.id}},
                                   .timeout = AnswerSeconds});
    sendingUntil = Time::Real() + AnswerSeconds;
  }
}

void HttpHostedKit::TakeAnswer(const WebRequest& answer) {
  const Pending done = std::move(queue.front());
  queue.pop_front();
  const JsonValue login =
      done.request == Login && !answer.Failed() ? JsonValue::Parse(answer.text) : JsonValue();
  const bool loggedIn = !login["authToken"].Text().empty();
  if (loggedIn) {
    session = login["authToken"].Text();
    markKey = setup.preferencePrefix + "HOSTED_AFTER_" + login["mailbox"].Text();
  }
  std::string reply = answer.Failed() ? Unreachable : answer.text;
  if (done.attempts > 1) {
    JsonValue told = JsonValue::Parse(reply);
    if (told.Has("errors")) {
      told.Set("repeated", true);
      reply = told.Write();
    }
  }
  Guard("a reply of the hosted backend", [&] { done.reply(reply); });
  if (loggedIn) GameSparksAuthenticated(login["userId"].Text());
}

// Without a session the request for messages is refused at once, which is how the kit knocks.
void HttpHostedKit::Listen() {
  if (listening && listening->IsDone()) {
    if (listening->Failed() && sending) return;  // what may have been done already gets its answer first
    const auto answer = std::exchange(listening, nullptr);
    const bool refused = !answer->networkError && answer->status == NoSession;
    if (!available && refused) {
      available = true;
      GameSparksAvailable(true);
    } else if (!available || answer->Failed()) {
      Disconnect(refused ? 0 : KnockSeconds);
    } else {
      TakeMessages(*answer);
    }
    return;  // what was taken is on the disk by the next frame, when the next request confirms it
  }
  if (listening) return;
  if (Authenticated()) {
    listening = Begin("messages?after=" + Prefs::GetString(markKey, "0"), {.timeout = ListenSeconds});
  } else if (!available && Time::Real() >= nextKnock) {
    nextKnock = Time::Real() + KnockSeconds;
    if (!setup.baseUrl().empty()) listening = Begin("messages?after=0", {.timeout = AnswerSeconds});
  }
}

// The mark is written in one piece with the lives that a message brought: none is lost, none counts twice.
void HttpHostedKit::TakeMessages(const WebRequest& answer) {
  const JsonValue messages = JsonValue::Parse(answer.text);
  if (!messages.IsArray()) return Disconnect(KnockSeconds);
  for (const JsonValue& message : messages.Items()) {
    const std::int64_t number = message["number"].Long();
    if (number <= JsonValue(Prefs::GetString(markKey)).Long()) continue;
    Prefs::SetString(markKey, std::to_string(number));
    OnMessage(message["class"].Text(), message["data"].Write());
  }
}

void HttpHostedKit::Disconnect(double pause) {
  for (auto* request : {&sending, &listening})
    if (*request) std::exchange(*request, nullptr)->Cancel();
  session.clear();
  // A backend that keeps refusing sessions is not asked more often than one that is away.
  nextKnock = std::max(nextKnock, Time::Real() + pause);
  if (std::exchange(available, false)) GameSparksAvailable(false);
}
