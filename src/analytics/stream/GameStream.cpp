/*
 * Builds the stream's pipeline from the environment's address and ties it to the engine. In each
 * frame's input phase the captured errors are handed over and the link gets its turn. Close undoes
 * this at shutdown or destruction: error capture ends first, then posting, and what remains is
 * flushed before the facade is disposed of.
 */
#include "analytics/stream/GameStream.h"

#include "analytics/stream/ErrorAnalytics.h"
#include "analytics/stream/StreamLink.h"
#include "backend/IZkvEnvironment.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "framework/HybridDebug.h"

using namespace eventstream;

namespace {

constexpr std::chrono::seconds PatienceAtExit(2);

EventStreamConfig Configure(const std::shared_ptr<StreamLink>& link, const std::string& baseUrl,
                            const std::shared_ptr<IDtoFormatter>& formatter) {
  const std::string folder = Files::DataFolder() + "/EventStream";
  const Files::Silence silence;
  Files::MakeFolder(folder + "/" + NullUserId);
  return {.DtoFormatter = formatter,
          .Endpoint = baseUrl + "/client-event-stream/non-authenticated/events",
          .AuthEndpoint = baseUrl + "/client-event-stream/authenticated/events",
          .HttpContentCreator = EventStreamCompressedHttpContentCreator::WithGzip(formatter),
          .HttpService = link->Http(false),
          .AuthHttpService = link->Http(true),
          .UserIdSource = [link] { return link->UserId(); },
          .AuthorizedFlagSource = [link] { return !link->UserId().empty(); },
          .StorageBaseDir = folder,
          .NameOfNameField = "eventName"};
}

}  // namespace

// The pipeline needs the link and the facade needs the pipeline, so the members must stay declared
// in this order.
GameStream::GameStream(std::shared_ptr<IZkvEnvironment> environment, std::shared_ptr<IDtoFormatter> formatter)
    : link(std::make_shared<StreamLink>()),
      pipeline(Configure(link, environment->BaseUrl(), formatter)),
      facade(pipeline.Resolve()) {
  facade->SendFailed().Add(*this,
                           [] { HybridDebug::Log(DebugLogType::Error, ErrorAnalytics::SendFailedLine); });
  // From here on new errors get a uuid and are due in the next frame; those queued earlier start
  // to drain.
  ErrorAnalytics::Get().SetStream(facade);
  Engine::Get().On(Engine::Phase::INPUT, "the event stream", Callback<>(*this, [this] {
                     // Errors go first, so that they are with the stream before the link's own
                     // work of this frame.
                     ErrorAnalytics::Get().SendDue(link->UserId());
                     link->Frame();
                   }));
  // The threads must not outlive the engine, whoever still holds this.
  Engine::Get().On(Engine::Phase::SHUTDOWN, "the event stream", Callback<>(*this, &GameStream::Close));
}

bool GameStream::FlushWithin(std::chrono::milliseconds patience) {
  return pipeline.EventsBatcher->FlushWithin(patience);
}

// Runs at shutdown and again from the destructor, so each step must bear being repeated.
void GameStream::Close() {
  // Must come first: errors logged while closing would otherwise be queued for a stream that is
  // ending.
  ErrorAnalytics::Get().ForgetStream(*facade);
  pipeline.BatchSender->Dispose();  // no frame is left to post in
  // Waits two seconds at most, so a slow disk can't hold up the exit for longer.
  FlushWithin(PatienceAtExit);
  facade->Dispose();
}
