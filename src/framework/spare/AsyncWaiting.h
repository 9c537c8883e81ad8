// Waits for a condition by asking again and again, on pool threads. Times in milliseconds.
#pragma once

#include <functional>

#include "framework/Promise.h"

class AsyncWaiting {
 public:
  using Condition = std::function<bool()>;  // called on any thread

  // Until the condition gives the expected result. The first look is at once.
  static IPromise<> AwaitTask(Condition condition, bool expectedResult, int frequency);

  // Block this thread, which must not be the game's main one. What the condition throws fails the promise.
  static IPromise<> While(Condition condition, int frequency);
  static IPromise<> Until(Condition condition, int frequency);

  // Don't block; fail with TimeoutException after so long.
  static IPromise<> While(Condition condition, int frequency, int timeout);
  static IPromise<> Until(Condition condition, int frequency, int timeout);
};
