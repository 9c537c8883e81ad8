// The service that pushes messages to a device, the one that decides who gets which, and their twins on a
// desktop, where nobody sends any. Called on the main thread; the push kit answers on threads of its own.
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/LineFile.h"

enum class DependencyStatus { Available = 0, UnavailableOther = 7 };

class IPushKit {
 public:
  struct Handlers {
    std::function<void(const std::string&)> tokenReceived, messageReceived;
  };

  virtual ~IPushKit() = default;
  virtual void CheckAndFixDependencies(std::function<void(DependencyStatus)> done) = 0;
  // Under the lock of the kit's app, so once this has returned the former ones are not called any more.
  virtual void SetHandlers(Handlers handlers) = 0;
};

class IPushMarketingKit {
 public:
  virtual ~IPushMarketingKit() = default;
  virtual void ChangeUser(const std::string& userId) = 0;  // may throw
};

// Always available; whoever listens gets one token.
class LocalPushKit final : public IPushKit {
 public:
  void CheckAndFixDependencies(std::function<void(DependencyStatus)> done) override;
  void SetHandlers(Handlers given) override;

 private:
  std::mutex lock;
  Handlers handlers;
  std::vector<std::jthread> workers;  // last, so that they end first
};

class LocalPushMarketingKit final : public IPushMarketingKit {
 public:
  void ChangeUser(const std::string& userId) override {
    file.Add([userId] { return "user " + userId; });
  }

 private:
  LineFile file{"Analytics/push.log"};
};
