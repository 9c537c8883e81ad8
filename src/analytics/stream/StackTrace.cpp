#include "analytics/stream/StackTrace.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <fmt/format.h>

#include <cstring>
#include <memory>
#include <unordered_map>

namespace {

constexpr int Deepest = 40;

// Where the function has no public name: its place in the program, for a debugger.
std::string NameOf(void* frame) {
  Dl_info place{};
  if (!dladdr(frame, &place)) return "??";
  if (!place.dli_sname)
    return fmt::format("{}+{:#x}", basename(place.dli_fname),
                       std::uintptr_t(frame) - std::uintptr_t(place.dli_fbase));
  const std::unique_ptr<char, decltype(&std::free)> readable(
      abi::__cxa_demangle(place.dli_sname, nullptr, nullptr, nullptr), std::free);
  return readable ? readable.get() : place.dli_sname;
}

}  // namespace

StackTrace StackTrace::Here() {
  void* frames[Deepest];
  const int count = backtrace(frames, Deepest);
  StackTrace trace;
  if (count > 1) trace.frames.assign(frames + 1, frames + count);
  return trace;
}

std::string StackTrace::Text() const {
  static std::unordered_map<void*, std::string> known;  // a look-up walks all symbols, and errors repeat
  std::string text;
  for (void* frame : frames) {
    auto [entry, fresh] = known.try_emplace(frame);
    if (fresh) entry->second = NameOf(frame);
    text += "at " + entry->second + "\n";
  }
  return text;
}
