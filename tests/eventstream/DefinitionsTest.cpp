// Sampling and enrichment by the definitions of events, and the older stream that goes by them too.
#include <gtest/gtest.h>

#include "eventstream/EventProcessors.h"
#include "eventstream/StreamTwins.h"
#include "eventstream/spare/EventStream.h"

namespace eventstream {
namespace {

// Runs events through the filter by sampling and the enrichment by definitions, first as a bare
// chain and then inside the older EventStream. The fixture defines one event, "test", sampled at
// 50, with a static field and two fields read from the shared context. Tests change that context,
// the settings or the seed between calls, and the same objects serve the chain and the stream, so
// a change counts from the next event on. The last two tests leave definitions aside and check how
// events are grouped, delayed and retried on their way to a sender.
struct StreamDefinitions : testing::Test, Tracked {
  StreamDefinitions() {
    auto ambient = [](const char* name, const char* key) {
      return std::make_shared<ReferenceFieldDefinition>(
          name, std::make_shared<DynamicFieldDefinition>(key, ConfigFieldType::String));
    };
    configuration->AllEvents["test"] = {{std::make_shared<StaticFieldDefinition>("os", "7"),
                                         ambient("who", "user_id"), ambient("at", "timestamp")},
                                        50,
                                        "test"};
  }

  // The fields that pass, or why none do.
  std::string Processed(const char* name, const char* fields) {
    // The filter comes first, so a stopped event gets no enrichment. Results, stops and errors all
    // become one string, which lets a test compare any outcome with a literal.
    const CompositeEventProcessor chain(
        {std::make_shared<EligibilityFilter>(context, settings, configuration),
         std::make_shared<EnrichEventProcessor>(context, configuration)});
    try {
      const auto result = chain.Process({name, JsonValue::Parse(fields)});
      return result.StopProcessing ? "stopped" : result.Event.Fields.Write();
    } catch (const std::exception& error) {
      return error.what();
    }
  }

  std::shared_ptr<AmbientContext> context = std::make_shared<AmbientContext>();
  std::shared_ptr<EventStreamSettings> settings = std::make_shared<EventStreamSettings>();
  std::shared_ptr<EventsConfiguration> configuration = std::make_shared<EventsConfiguration>();
};

TEST_F(StreamDefinitions, UsersAreSampledByTheirSeed) {
  // The expectations fit a remainder by 100 that has to be below 50: 149 leaves 49 and passes, 150
  // leaves 50 and stops. -77 must pass, so its absolute value, 77, can't be what is compared.
  for (auto [seed, passes] : {std::pair{149, true}, {150, false}, {-77, true}}) {
    context->SetUserSeed(seed);
    EXPECT_EQ(Processed("test", "{}") != "stopped", passes) << seed;
  }
  EXPECT_TRUE(Processed("other", "{}").ends_with("Unknown event other"));
  context->SetUserSeed(99);
  settings->IsSamplingEnabled = false;
  EXPECT_NE(Processed("test", "{}"), "stopped");
  // With the stream off, even an unknown name is stopped quietly: the switch has to be looked at
  // before the definition, or this would be the error from above.
  settings->IsEnabled = false;
  EXPECT_EQ(Processed("other", "{}"), "stopped");
}

TEST_F(StreamDefinitions, DefinedFieldsComeFirstAndCannotBeContradicted) {
  // A field may repeat its defined value. The null is dropped, and so are "who" and "at", which
  // have no value in the context yet.
  EXPECT_EQ(Processed("test", R"({"n":1,"nothing":null,"os":"7"})"), R"({"os":"7","n":1})");
  // The number 7 is not the text "7", though the message prints both alike.
  EXPECT_TRUE(
      Processed("test", R"({"os":7})").starts_with("Trying to replace 'os': '7' -> '7'. It is forbidden"));
  context->SetUserId("anna");
  // Counts its calls, so the 1 and then the 2 below show that each event asks for the time once.
  context->SetTimestampFunc([now = 0]() mutable { return ++now; });
  EXPECT_EQ(Processed("test", "{}"), R"({"os":"7","who":"anna","at":1})");
  context->ClearUserId();
  EXPECT_EQ(Processed("test", "{}"), R"({"os":"7","at":2})");
}

TEST_F(StreamDefinitions, TheOlderStreamSendsInGroupsAndItsSenderMaySendMore) {
  std::vector<std::size_t> groups, failed;
  // Empty at first because the sender below calls the stream, while the stream needs the
  // dispatcher built around that sender.
  std::optional<EventStream> stream;
  const auto dispatcher = std::make_shared<BufferingEventDispatcher>(std::make_shared<DelegateEventSender>(
      [&](const std::vector<Event>& events, IEventSender::Answer answer) {
        groups.push_back(events.size());
        EXPECT_EQ(events.at(0).Fields["os"].Text(), "7");
        // Sends from inside the sender, while the first group of ten is still unanswered. The new
        // event has to wait for a group of its own and must neither join the ten nor block.
        if (groups.size() == 1) stream->SendAsync(Numbered(10));
        answer(groups.size() == 1);
      }));
  dispatcher->FlushDelay = std::chrono::hours(1);
  dispatcher->SendFailed().Add(*this,
                               [&](const std::vector<Event>& events) { failed.push_back(events.size()); });
  stream.emplace(context, dispatcher, settings, configuration);
  for (int n = 0; n < 10; n++) stream->SendAsync(Numbered(n));
  // Seed 50 is just outside the sample of 50, so event 11 is dropped. The first Flush sends the
  // event 10 alone and it is refused; the second finds nothing, hence groups of 10 and 1 and one
  // failure of size 1.
  context->SetUserSeed(50);
  stream->SendAsync(Numbered(11));
  stream->Flush();
  stream->Flush();
  EXPECT_EQ(groups, (std::vector<std::size_t>{10, 1}));
  EXPECT_EQ(failed, std::vector<std::size_t>{1});
  settings->IsSamplingEnabled = false;
  EXPECT_THROW(stream->SendAsync(Events::BEFORE_SESSION()), ArgumentException);
}

TEST(StreamDispatcher, ALoneEventGoesAfterTheDelay) {
  // Declared before the dispatcher and so destroyed after it: a send during the dispatcher's end
  // still finds its counter.
  std::atomic<int> sent = 0;
  BufferingEventDispatcher dispatcher(std::make_shared<DelegateEventSender>([&](auto&, auto) { sent++; }));
  dispatcher.FlushDelay = std::chrono::milliseconds(2);
  // The second round shows that the delay starts again after it has run out once.
  for (int n = 1; n <= 2; n++) {
    dispatcher.Dispatch(Numbered(n));
    EXPECT_TRUE(Eventually([&] { return sent == n; }));
  }
}

TEST(StreamProxy, AFailedGroupStaysFirstInLine) {
  std::vector<int> tried, told;
  IEventSender::Answer pending;
  const auto proxy = std::make_shared<StoringEventSenderProxy>(std::make_shared<DelegateEventSender>(
      [&](const std::vector<Event>& events, IEventSender::Answer answer) {
        tried.push_back(events.at(0).Fields["n"].Int());
        // Holds back the first answer, so groups 2 and 3 have to queue behind group 1. Later
        // groups are accepted at once.
        tried.size() == 1 ? void(pending = answer) : answer(true);
      }));
  auto send = [&](int n) { proxy->SendEvents({Numbered(n)}, [&, n](bool) { told.push_back(n); }); };
  for (int n : {1, 2, 3}) send(n);
  // The refusal keeps group 1 in line and starts no retry by itself. The next send does: 1 goes
  // again, then 2, 3 and 4, and each callback hears once, after its group was accepted.
  std::exchange(pending, nullptr)(false);
  EXPECT_EQ(proxy->UnsentCount(), 3);
  send(4);
  EXPECT_EQ(tried, (std::vector{1, 1, 2, 3, 4}));
  EXPECT_EQ(told, (std::vector{1, 2, 3, 4}));
}

}  // namespace
}  // namespace eventstream
