// Base of the clients of the backend's REST services: joins addresses, and turns a response into a record or
// an error.
//   const std::string url = CompleteUrl("bonus-frontend/v3/bonus");
//   const auto response = co_await WrapWithApiExceptionsAsync(
//       HttpService->GetStringResponseAsync({HttpMethod::Get, url}, token), url);
//   co_return ParseStringResponse<Bonuses>(response);
#pragma once

#include "backend/IDtoFormatter.h"
#include "backend/IHttpService.h"

// An answer whose status is not the expected one.
struct ApiResponseException : Exception {
  explicit ApiResponseException(HttpResponseWithStringContent response);  // the message is the status's name
  ApiResponseException(HttpResponseWithStringContent response, std::string message)
      : Exception(std::move(message)), Response(std::move(response)) {}
  HttpResponseWithStringContent Response;
};

// An answer that can't be read.
struct InvalidApiResponseException : Exception {
  InvalidApiResponseException(HttpResponseWithStringContent response, std::string message, ExceptionPtr inner)
      : Exception(std::move(message), std::move(inner)), Response(std::move(response)) {}
  HttpResponseWithStringContent Response;
};

struct NoApiResponseException : Exception {
  using Exception::Exception;
};

// The same outcome, but that no response becomes NoApiResponseException, which names the address.
IPromise<HttpResponseWithStringContent> WrapWithApiExceptionsAsync(
    IPromise<HttpResponseWithStringContent> call, std::string url);

class ApiServiceBase : public Tracked {
 protected:
  ApiServiceBase(std::string serviceUrl, std::shared_ptr<IHttpService> httpService,
                 std::shared_ptr<IDtoFormatter> dtoFormatter);

  std::string CompleteUrl(std::string_view path) const;
  // Throws for any status but 200. None for the body "null".
  template <class T>
  std::optional<T> ParseStringResponse(const HttpResponseWithStringContent& response) const {
    if (response.StatusCode != 200) ThrowForStatus(response);
    try {
      return DtoFormatter->Deserialize<T>(response.Content);
    } catch (const DtoFormatterException& e) {
      throw InvalidApiResponseException(response, "Failed to parse result.", e);
    }
  }
  // A client whose service has error bodies reads them here.
  [[noreturn]] virtual void ThrowForStatus(const HttpResponseWithStringContent& response) const;

  std::string ServiceUrl;  // without a final "/"
  std::shared_ptr<IHttpService> HttpService;
  std::shared_ptr<IDtoFormatter> DtoFormatter;
};
