#include "backend/transport/HttpServiceLoggingDecorator.h"

#include <fmt/format.h>

#include "backend/Masking.h"
#include "engine/Enum.h"
#include "framework/StringExtensions.h"

namespace {

// The configuration alone would fill forty screens at every start.
std::string Shown(const std::string& body, bool indented) {
  constexpr std::size_t Longest = 1000;
  const std::string text = Masking::Body(body, indented);
  if (text.size() <= Longest) return text;
  return fmt::format("{} ... ({} bytes in all)", text.substr(0, Longest), body.size());
}

}  // namespace

std::string HttpServiceLoggingDecorator::Format(int id, const HttpRequest& request) {
  std::string text =
      fmt::format("[{}] -> method: {} url: {}", id, EnumName(request.Method), Masking::Url(request.Url));
  if (request.Content && !request.Content->Content.empty()) {
    const std::string& body = request.Content->Content;
    const bool packed = std::ranges::any_of(request.Headers, [](auto& h) {
      return StringExtensions::SameIgnoringCase(h.first, "Content-Encoding");
    });
    text += "\nbody:\n" + (packed ? fmt::format("({} packed bytes)", body.size()) : Shown(body, false));
  }
  if (!request.Headers.empty()) text += "\nheaders:";
  for (auto& [name, values] : request.Headers)
    text += fmt::format("\n{}: {}", name,
                        Masking::IsSecret(name) ? Masking::Mask : fmt::to_string(fmt::join(values, ", ")));
  return text;
}

std::string HttpServiceLoggingDecorator::Format(int id, const HttpResponseWithStringContent& response) {
  return fmt::format("[{}] <- status code: {}, content: {}", id, response.StatusCode,
                     Shown(response.Content, true));
}

std::string HttpServiceLoggingDecorator::Format(int id,
                                                const std::shared_ptr<HttpContentResponse>& response) {
  return fmt::format("[{}] <- status code: {}", id, response->StatusCode);
}

std::string HttpServiceLoggingDecorator::Format(int id, const ExceptionPtr& error) {
  return fmt::format("[{}] <- Http error. {}: {}", id, error->TypeName(), error->Message());
}
