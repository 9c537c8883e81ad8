// The whole library with its two threads, from an event to its post.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <numeric>

#include "backend/IDtoFormatter.h"
#include "engine/Files.h"
#include "eventstream/DefaultContainer.h"
#include "eventstream/StreamTwins.h"
#include "eventstream/storage/InMemoryBatchStorage.h"

namespace eventstream {
namespace {

using namespace std::chrono_literals;

// Builds the real container around two fake backends and follows events from the stream through
// the queue and the batch files to a post. A test sets config first, then calls Start, which
// replaces the pipeline; a second Start on the same folder plays a restart of the game. Batching
// and sending happen on other threads, so tests wait with Store for the saving and with Eventually
// for the posts. Numbered events make loss, doubling and order visible by comparing Taken with a
// Range.
std::vector<int> Range(int from, int count) {
  std::vector<int> numbers(std::size_t(count), 0);
  std::iota(numbers.begin(), numbers.end(), from);
  return numbers;
}

struct StreamPipeline : testing::Test, Tracked {
  // No timer ticks unless a test asks for it.
  StreamPipeline() {
    config.DtoFormatter = std::make_shared<JsonDtoFormatter>();
    config.HttpContentCreator = EventStreamCompressedHttpContentCreator::WithGzip(config.DtoFormatter);
    config.Endpoint = "http://open";
    config.AuthEndpoint = "http://session";
    config.HttpService = open;
    config.AuthHttpService = authorized;
    // A blank id counts as no user: such batches land in the folder NullUserId, which Stored lists
    // by default.
    config.UserIdSource = [this] { return user ? std::to_string(user) : " "; };
    config.AuthorizedFlagSource = [this] { return user != 0; };
    config.StorageBaseDir = Files::DataFolder() + "/EventStream";
    // An hour here and for the wakeup below is longer than any wait in these tests, so whatever
    // arrives was caused by a call or a full queue.
    config.DispatchFlushDelayInSeconds = 3600;
    config.BatchSenderWakeupPeriod = 1h;
    config.NameOfNameField = "eventName";
  }

  void Start() {
    // Our handle goes first, then emplace destroys the old pipeline before it builds the new one,
    // so that two pipelines don't share the storage folder.
    stream.reset();
    pipeline.emplace(config);
    stream = pipeline->Resolve();
    stream->SendFailed().Add(*this, [this](const ZkvEventStreamSendFailedDto& failure) {
      // Folds a failure into one number: the status if there was a response, NoAnswer (0) for an
      // exception, -1 for neither.
      failedWith = failure.Response    ? failure.Response->StatusCode
                   : failure.Exception ? Backend::NoAnswer
                                       : -1;
    });
  }
  void Send(int from, int count) {
    for (int n : Range(from, count)) stream->SendAsync(Numbered(n));
  }
  // The assertion leaves just this function when it fails; the calling test runs on.
  void Store() { ASSERT_TRUE(pipeline->EventsBatcher->FlushWithin(60s)); }
  std::vector<std::string> Stored(const std::string& folder = NullUserId) {
    return Files::List(config.StorageBaseDir + "/" + folder);
  }

  // Fields are destroyed from the last to the first, so the stream and the pipeline go before the
  // user, the backends and the config that their callbacks reach through this. Keep that order.
  std::atomic<int> user = 0, failedWith = -1;
  std::shared_ptr<Backend> open = std::make_shared<Backend>(), authorized = std::make_shared<Backend>();
  EventStreamConfig config;
  std::optional<DefaultContainer> pipeline;
  std::shared_ptr<IZkvEventStream> stream;
};

TEST_F(StreamPipeline, TenEventsMakeAPostAndTheTimerTakesTheRest) {
  Start();
  Send(0, 4);
  // The deferred event must keep its place between 3 and 5. In all 13 events are sent: 0 to 9 fill
  // the queue of ten and make a post, 10 to 12 stay behind.
  stream->SendDeferred([] { return Numbered(4); });
  Send(5, 8);
  ASSERT_TRUE(Eventually([&] { return open->Taken() == Range(0, 10); }));
  const auto post = open->Posts().at(0);
  EXPECT_EQ(post.Method, HttpMethod::Post);
  EXPECT_EQ(post.Url, "http://open");
  EXPECT_EQ(post.Id().size(), 36u);
  EXPECT_EQ(post.Headers.at("Content-Encoding").at(0), "gzip");
  EXPECT_EQ(post.Content->MediaType + " " + post.Content->Charset, "application/json utf-8");
  EXPECT_EQ(post.Events()[0].Write(), R"({"n":0,"eventName":"test"})");
  // The file of a batch goes once the backend has taken it.
  ASSERT_TRUE(Eventually([&] { return Stored().empty(); }));

  config.DispatchFlushDelayInSeconds = 0.01;
  Start();  // the three were in no storage
  Send(10, 2);
  EXPECT_TRUE(Eventually([&] { return open->Taken() == Range(0, 12); }));
}

// The user changes while the stream is paused, yet event 1 must end up in the folder of 42 and
// event 3 go out for 7. So the id has to be taken when an event is sent, not when the queue is
// worked off.
TEST_F(StreamPipeline, EventsStayWithTheirUser) {
  Start();
  stream->Pause();
  user = 42;
  Send(1, 1);
  stream->SendUnauthorized(Numbered(2));
  user = 7;
  Send(3, 1);
  stream->SendNow(Numbered(4));
  stream->SendUnauthorizedNow(Numbered(5));
  EXPECT_FALSE(pipeline->EventsBatcher->FlushWithin(60s)) << "it is paused";
  stream->Resume();
  ASSERT_TRUE(Eventually([&] { return authorized->Taken().size() == 2 && open->Taken().size() == 2; }));
  // The events sent with Now overtake the earlier ones: 4 before 3 and 5 before 2. Event 1 isn't
  // posted, as 42 is no longer the current user.
  EXPECT_EQ(authorized->Taken(), (std::vector{4, 3}));
  EXPECT_EQ(open->Taken(), (std::vector{5, 2}));
  EXPECT_EQ(authorized->Posts().at(0).Url, "http://session");
  Store();
  EXPECT_EQ(Stored("42").size(), 1u);

  user = 42;
  stream->SendStoredEvents();
  EXPECT_TRUE(Eventually([&] { return authorized->Taken() == std::vector{4, 3, 1}; }));
}

TEST_F(StreamPipeline, ARefusedBatchKeepsItsPlaceAndItsIdOverARestart) {
  config.BatchSenderWakeupPeriod = 2ms;
  open->status = 500;
  Start();
  // Twenty events make two batches of ten, which lets the test see whether the second one slips
  // past the first.
  Send(0, 20);
  Store();
  // 199 and 300 are the neighbours of the accepted range. Each new status can only be reported
  // after another attempt, so this also proves that the retries go on.
  for (int status : {199, 300, 400, Backend::NoAnswer}) {
    open->status = status;
    EXPECT_TRUE(Eventually([&] { return failedWith == status; })) << status;
  }
  stream->Dispose();
  const std::string first = Stored().at(0);
  // The file name contains the request id. Every attempt has to carry the id of the first file:
  // the id survives retries, and the second batch is never tried before the first is taken.
  for (auto& post : open->Posts()) EXPECT_NE(first.find(post.Id()), first.npos);

  open->status = 200;
  // With the short period gone, the posts after the restart must come from the start itself, which
  // looks into the storage.
  config.BatchSenderWakeupPeriod = 1h;
  Start();
  ASSERT_TRUE(Eventually([&] { return Stored().empty(); }));
  EXPECT_EQ(open->Taken(), Range(0, 20));
}

TEST_F(StreamPipeline, TheEndDoesNotWaitForAnAnswer) {
  // The promise of the post is never settled, so an end that waited for it would hang here.
  open->status = Backend::Silence;
  Start();
  Send(0, 10);
  ASSERT_TRUE(Eventually([&] { return !open->Posts().empty(); }));
  stream->Dispose();
  // A second Dispose must do no harm. The unanswered batch stays on disk and isn't reported as
  // failed, since nobody knows its fate.
  stream->Dispose();
  EXPECT_TRUE(open->Posts().at(0).token.IsCancellationRequested());
  EXPECT_EQ(Stored().size(), 1u);
  EXPECT_EQ(failedWith, -1);
}

TEST_F(StreamPipeline, OnAFullDiskMemoryTakesOverWithoutAWord) {
  std::atomic<int> lines = 0;
  SetLogSink([&](Severity, std::string_view) { lines++; });
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  // Lowers the soft limit alone. The hard one stays, because a process may raise its soft limit
  // again only up to that.
  const rlimit full{100, usual.rlim_max};
  // A write past the limit raises SIGXFSZ, which ends the process by default. Ignored, it leaves
  // the write to fail with an error like that of a full disk.
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  open->status = Backend::NoAnswer;
  Start();
  setrlimit(RLIMIT_FSIZE, &full);
  Send(0, 10);
  // Kept in a variable and checked after the limit is lifted, since the limit holds for the whole
  // process, including a test log written to a file.
  const bool stored = pipeline->EventsBatcher->FlushWithin(60s);
  setrlimit(RLIMIT_FSIZE, &usual);
  std::signal(SIGXFSZ, handler);
  EXPECT_TRUE(stored);
  EXPECT_TRUE(Stored().empty());

  open->status = 204;
  stream->SendStoredEvents();
  EXPECT_TRUE(Eventually([&] { return open->Taken() == Range(0, 10); }));
  // The sink refers to a local counter and has to go before that does.
  SetLogSink({});
  EXPECT_EQ(lines, 0);
}

TEST_F(StreamPipeline, AStorageThatFailsEndsNoLoopAndStartsNoFlood) {
  struct Moody final : IBatchStorage {
    bool Save(const Batch& batch) override {
      return ++saves == 1 ? throw FileException("save") : memory.Save(batch);
    }
    Batch GetNextBatch(const std::string& user) override {
      return ++choices == 1 ? throw FileException("choice") : memory.GetNextBatch(user);
    }
    // The batch stays in memory after its post, so GetNextBatch would offer it again and again.
    // The sender must remember that it is done.
    bool Remove(const Batch&) override { return false; }
    InMemoryBatchStorage memory{10};
    std::atomic<int> saves = 0, choices = 0;
  };
  const auto storage = std::make_shared<Moody>();
  // Shared and captured by value, because config and the pipeline belong to the fixture and may
  // still log after this body has ended.
  const auto rests = std::make_shared<std::atomic<int>>(0);
  config.EventStorage = storage;
  config.LogAction = {
      [rests](const std::string& line) { *rests += line.starts_with("SendingLoopAsync going to sleep"); }};
  Start();
  ASSERT_TRUE(Eventually([&] { return *rests == 2; }));
  stream->SendNow(Numbered(1));
  ASSERT_TRUE(Eventually([&] { return storage->saves > 0; }));
  // The first save threw, so this succeeds only if the batch was kept and saved again.
  Store();
  // Exactly one more rest and one post: the loop went to sleep over a batch that can't be removed
  // instead of sending it in circles.
  ASSERT_TRUE(Eventually([&] { return *rests == 3; }));
  EXPECT_EQ(open->Taken(), std::vector{1});
}

TEST_F(StreamPipeline, ManyThreadsLoseNothing) {
  config.DispatchFlushDelayInSeconds = 0.001;
  Start();
  {
    // The threads join at the end of this block, so Store runs after the last event was sent.
    std::vector<std::jthread> senders;
    for (int i = 0; i < 4; i++)
      senders.emplace_back([this, i] {
        for (int n = i * 200; n < (i + 1) * 200; n += 50) {
          Send(n, 50);
          stream->Pause();
          stream->Resume();
        }
      });
  }
  Store();
  ASSERT_TRUE(Eventually([&] { return Stored().empty(); }));
  auto taken = open->Taken();
  // The order between threads is open. Sorted, the numbers must be 0 to 799, each once.
  std::ranges::sort(taken);
  EXPECT_EQ(taken, Range(0, 800));
}

// 40 parts offline under a cap of 32. A part is a KiB, or as many bytes as PLOK_STREAM_PART says.
TEST_F(StreamPipeline, LongOfflineTheOldestGoAndTheRestArrivesInOrder) {
  const char* wanted = std::getenv("PLOK_STREAM_PART");
  const int part = wanted ? std::atoi(wanted) : 1024;
  config.StorageSizeLimitInBytes = 32 * part;
  // One event to a batch, so one file to a part.
  config.DispatchMaxQueueSize = 1;
  user = 42;
  // User 42 is known but not authorized, which keeps the batches on disk until the flag turns
  // true.
  config.AuthorizedFlagSource = [] { return false; };
  Start();
  for (int n : Range(0, 40)) {
    Event event = Numbered(n);
    event.Fields.Set("filling",
                     std::string(std::size_t(part) - 205, 'x'));  // the rest of a file is some 200 bytes
    stream->SendAsync(event);
  }
  Store();
  config.AuthorizedFlagSource = [] { return true; };
  Start();
  ASSERT_TRUE(Eventually([&] { return Stored("42").empty(); }));
  // Room is made before a save and the new file comes on top: 32 files fit under the cap, the next
  // makes 33. Of 0 to 39 the last 33 remain, 7 to 39.
  EXPECT_EQ(authorized->Taken(), Range(7, 33)) << "the cap counts before a save";
}

TEST_F(StreamPipeline, MalformedEventsComeBackToTheirSender) {
  Start();
  EXPECT_THROW(stream->SendAsync({"", JsonValue::Object()}), ArgumentNullException);
  EXPECT_THROW(stream->SendAsync({"fieldless"}), ArgumentException);
  // By the time this one turns out to be malformed its caller has gone on, so it is dropped and
  // must not hold up the next event.
  stream->SendDeferred([] { return Event{"fieldless"}; });
  stream->SendImmediatelyAsync(Events::LOGGED_IN());
  ASSERT_TRUE(Eventually([&] { return !open->Posts().empty(); }));
  EXPECT_EQ(open->Posts().at(0).Events().Write(), R"([{"eventName":"LOGGED_IN"}])");
}

TEST(StreamBody, ThePlainOneIsAForm) {
  const EventStreamHttpContentCreator creator(std::make_shared<JsonDtoFormatter>());
  const Event events[] = {{"e", JsonValue::Object({{"a", "x y"}, {"b", 1}})}};
  // The fields alone go into the form, without the name "e". Brackets, braces and quotes are
  // percent-encoded, and the space becomes a plus.
  EXPECT_EQ(creator.CreateContent(events).Content, "records=%5B%7B%22a%22%3A%22x+y%22%2C%22b%22%3A1%7D%5D");
  EXPECT_THROW(creator.CreateContent({}), ArgumentException);
}

}  // namespace
}  // namespace eventstream
