// How the stream learns who the user is. Asked by whoever sends an event, and by the sending loop on its
// thread.
#pragma once

#include <functional>
#include <string>

#include "framework/StringExtensions.h"

namespace eventstream {

class IUserIdProvider {
 public:
  virtual ~IUserIdProvider() = default;
  virtual std::string GetUserId() = 0;  // empty: nobody
};

class IAuthorizedFlagProvider {
 public:
  virtual ~IAuthorizedFlagProvider() = default;
  virtual bool IsAuthorized() = 0;
};

class UserIdProvider final : public IUserIdProvider {
 public:
  explicit UserIdProvider(std::function<std::string()> source) : source(std::move(source)) {}
  std::string GetUserId() override {
    std::string id = source();
    return StringExtensions::IsBlank(id) ? std::string() : id;
  }

 private:
  std::function<std::string()> source;
};

class AuthorizedFlagProvider final : public IAuthorizedFlagProvider {
 public:
  explicit AuthorizedFlagProvider(std::function<bool()> source) : source(std::move(source)) {}
  bool IsAuthorized() override { return source(); }

 private:
  std::function<bool()> source;
};

}  // namespace eventstream
