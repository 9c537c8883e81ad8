// Where the library's diagnostic lines go, from any of its threads. Without a receiver none is even
// formatted.
#pragma once

#include <fmt/core.h>

#include <functional>
#include <string>

namespace eventstream {

struct LogAction {
  std::function<void(const std::string&)> receiver;

  explicit operator bool() const { return bool(receiver); }

  template <class... A>
  void operator()(fmt::format_string<A...> format, A&&... args) const noexcept {
    try {
      if (receiver) receiver(fmt::format(format, std::forward<A>(args)...));
    } catch (...) {  // costs its line, not the events
    }
  }
};

}  // namespace eventstream
