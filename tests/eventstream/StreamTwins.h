// For the tests of the event stream: small events and batches, a backend that answers at once, and a wait for
// what other threads do.
#pragma once

#include <zlib.h>

#include <thread>

#include "backend/IHttpService.h"
#include "eventstream/EventsBatch.h"

// Gives the stream tests a polling wait, numbered events and a fake backend. Backend answers a
// request by its current status and records it with that status; Taken later unpacks the accepted
// posts and lists their numbers. The stream's threads post while the test thread reads, so the
// status is atomic and the posts are locked.
inline bool Eventually(const std::function<bool()>& condition) {
  const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(60);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > limit) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return true;
}

inline eventstream::Event Numbered(int number) { return {"test", JsonValue::Object({{"n", number}})}; }

inline std::string Gunzip(std::string bytes) {
  z_stream stream{.next_in = reinterpret_cast<Bytef*>(bytes.data()), .avail_in = uInt(bytes.size())};
  // Adding 16 makes zlib accept a gzip wrapper and nothing else, so a plain body fails instead of
  // passing unnoticed.
  inflateInit2(&stream, MAX_WBITS + 16);
  std::string text;
  int result = Z_OK;
  // The append runs after each inflate, the last one included, and adds what was written to the
  // part. Cut or empty input ends with an error code and gives "no gzip".
  for (char part[1 << 16]; result == Z_OK; text.append(part, sizeof part - stream.avail_out)) {
    stream.next_out = reinterpret_cast<Bytef*>(part);
    stream.avail_out = sizeof part;
    result = inflate(&stream, Z_NO_FLUSH);
  }
  inflateEnd(&stream);
  return result == Z_STREAM_END ? text : "no gzip";
}

class Backend final : public IAuthorizedHttpService {
 public:
  // NoAnswer fails the promise at once; Silence leaves it unsettled.
  static constexpr int NoAnswer = 0, Silence = -1;
  std::atomic<int> status = 204;

  IPromise<HttpResponseWithStringContent> GetStringResponseAsync(HttpRequest request,
                                                                 CancellationToken token) override {
    auto answer = NewPromise<HttpResponseWithStringContent>();
    // Read once, so the answer and the record agree even if a test changes the status meanwhile.
    const int given = status;
    if (given == NoAnswer) answer->Fail(NoResponseException("no network"));
    if (given > 0) answer->Resolve(HttpResponseWithStringContent{{.StatusCode = given}});
    std::lock_guard guard(lock);
    posts.push_back({std::move(request), token, given});
    return answer;
  }
  IPromise<std::shared_ptr<HttpContentResponse>> SendRequestAsync(HttpRequest, CancellationToken) override {
    return nullptr;
  }
  void Dispose() override {}

  struct Post : HttpRequest {
    CancellationToken token;
    int status;
    std::string Id() const { return Headers.at("request_id").at(0); }
    JsonValue Events() const { return JsonValue::Parse(Gunzip(Content->Content)); }
  };
  // Returns a copy, so the caller can walk through it while new posts arrive.
  std::vector<Post> Posts() {
    std::lock_guard guard(lock);
    return posts;
  }
  // "n" of the events that it took, in their order.
  std::vector<int> Taken() {
    std::vector<int> numbers;
    for (auto& post : Posts()) {
      // Whole division leaves 2 for 200 to 299 alone; NoAnswer and Silence both give 0.
      if (post.status / 100 != 2) continue;
      const JsonValue events = post.Events();
      for (auto& event : events.Items()) numbers.push_back(event["n"].Int());
    }
    return numbers;
  }

 private:
  std::mutex lock;
  std::vector<Post> posts;
};
