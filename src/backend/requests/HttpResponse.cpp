#include "backend/HttpResponse.h"

#include "framework/Async.h"
#include "framework/StringExtensions.h"

const std::vector<std::string>* HttpResponse::TryGetHeader(std::string_view name) const {
  const std::vector<std::string>* found = nullptr;
  for (auto& [key, values] : Headers)
    if (StringExtensions::SameIgnoringCase(key, name)) found = &values;
  return found && !found->empty() ? found : nullptr;
}

IPromise<std::optional<std::string>> HttpContentResponse::ReadContentAsStringAsync() {
  if (contentWasRead) throw InvalidOperationException("Content data has already been read.");
  if (disposed) throw ObjectDisposedException();
  contentWasRead = true;
  if (!HasContent()) co_return std::nullopt;
  try {
    co_return co_await ReadContentAsStringInternalAsync();
  } catch (...) {
    throw ResponseContentReadException(*this, "Failed to read response content.", ExceptionPtr::Current());
  }
}

void HttpContentResponse::Dispose() {
  if (!std::exchange(disposed, true)) Release();
}
