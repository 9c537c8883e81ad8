#include "backend/ApiServiceBase.h"

#include "backend/Masking.h"
#include "framework/Async.h"
#include "framework/StringExtensions.h"

namespace {

std::string GetResponseMessage(int status) {
  // clang-format off
  static constexpr std::pair<int, const char*> Names[] = {
      {100, "Continue"}, {101, "SwitchingProtocols"},
      {200, "OK"}, {201, "Created"}, {202, "Accepted"}, {203, "NonAuthoritativeInformation"},
      {204, "NoContent"}, {205, "ResetContent"}, {206, "PartialContent"},
      {300, "MultipleChoices"}, {301, "MovedPermanently"}, {302, "Found"}, {303, "SeeOther"},
      {304, "NotModified"}, {305, "UseProxy"}, {306, "Unused"}, {307, "TemporaryRedirect"},
      {400, "BadRequest"}, {401, "Unauthorized"}, {402, "PaymentRequired"}, {403, "Forbidden"},
      {404, "Not Found"}, {405, "MethodNotAllowed"}, {406, "NotAcceptable"},
      {407, "ProxyAuthenticationRequired"}, {408, "RequestTimeout"}, {409, "Conflict"}, {410, "Gone"},
      {411, "LengthRequired"}, {412, "PreconditionFailed"}, {413, "RequestEntityTooLarge"},
      {414, "RequestUriTooLong"}, {415, "UnsupportedMediaType"}, {416, "RequestedRangeNotSatisfiable"},
      {417, "ExpectationFailed"}, {426, "UpgradeRequired"},
      {500, "Internal server error"}, {501, "NotImplemented"}, {502, "BadGateway"},
      {503, "ServiceUnavailable"}, {504, "GatewayTimeout"}, {505, "HttpVersionNotSupported"}};
  // clang-format on
  for (auto& [code, name] : Names)
    if (code == status) return name;
  return std::to_string(status);
}

}  // namespace

ApiResponseException::ApiResponseException(HttpResponseWithStringContent response)
    : Exception(GetResponseMessage(response.StatusCode)), Response(std::move(response)) {}

IPromise<HttpResponseWithStringContent> WrapWithApiExceptionsAsync(
    IPromise<HttpResponseWithStringContent> call, std::string url) {
  try {
    co_return co_await std::move(call);
  } catch (const NoResponseException& e) {
    throw NoApiResponseException("Failed to get response. Url: " + Masking::Url(url), e);
  }
}

ApiServiceBase::ApiServiceBase(std::string serviceUrl, std::shared_ptr<IHttpService> httpService,
                               std::shared_ptr<IDtoFormatter> dtoFormatter)
    : ServiceUrl(std::move(serviceUrl)),
      HttpService(std::move(httpService)),
      DtoFormatter(std::move(dtoFormatter)) {
  if (StringExtensions::IsBlank(ServiceUrl))
    throw ArgumentException("serviceUrl", "Service url cannot be empty.");
  while (ServiceUrl.ends_with('/')) ServiceUrl.pop_back();
  if (!HttpService) throw ArgumentNullException("httpService");
  if (!DtoFormatter) throw ArgumentNullException("dtoFormatter");
}

std::string ApiServiceBase::CompleteUrl(std::string_view path) const {
  return StringExtensions::CombineUriToString(ServiceUrl, path);
}

void ApiServiceBase::ThrowForStatus(const HttpResponseWithStringContent& response) const {
  throw ApiResponseException(response);
}
