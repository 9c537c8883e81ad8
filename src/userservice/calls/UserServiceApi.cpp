/*
 * Turns an ApiCall into an HTTP request, sends it and sorts out failures. Send is the path for
 * each call: CreateRequest fills in the row's path and keys, the row's access picks the HTTP
 * service, and ValidateResponse throws unless the status is a success.
 */
#include "userservice/calls/UserServiceApi.h"

#include <sstream>

#include "backend/UriQueryBuilder.h"

HttpRequest UserServiceApi::CreateRequest(const ApiCall& call) const {
  const Endpoint& endpoint = *call.endpoint;
  const std::string path = fmt::format(fmt::runtime(endpoint.path), UriUtil::Encode(call.applicationName));
  UriQueryBuilder url(CompleteUrl(fmt::format("{}/{}", endpoint.client.root, path)));
  JsonValue body;
  std::istringstream keys(endpoint.keys);
  for (std::string key; keys >> key;) {
    if (endpoint.method == HttpMethod::Post)
      body.Set(key, call.values[key]);
    else
      url.AppendArgument(key, call.values[key].Text());
  }
  HttpRequest request(endpoint.method, url.Build());
  if (!body.IsNone()) request.WithJsonContent(body.Write());
  return request;
}

IPromise<HttpResponseWithStringContent> UserServiceApi::Send(ApiCall call, CancellationToken token) {
  const Endpoint& endpoint = *call.endpoint;
  const HttpRequest request = CreateRequest(call);
  // SESSION calls need the service that was given as the authorized one; the login calls can't use
  // it, since they are what obtains the session.
  auto& service = endpoint.access == Endpoint::SESSION ? HttpService : _unauthorizedHttpService;
  auto answer = service->GetStringResponseAsync(request, token);
  if (endpoint.client.wrapsNoResponse) answer = WrapWithApiExceptionsAsync(std::move(answer), request.Url);
  HttpResponseWithStringContent response = co_await std::move(answer);
  ValidateResponse(response, endpoint);
  co_return response;
}

void UserServiceApi::ValidateResponse(const HttpResponseWithStringContent& response,
                                      const Endpoint& endpoint) const {
  if (response.IsSuccess()) return;
  std::optional<UserServiceErrorResponse> body;
  try {
    body = DtoFormatter->Deserialize<UserServiceErrorResponse>(response.Content);
  } catch (const DtoFormatterException&) {  // a page of some gateway: the status is all there is to know
  }
  if (!body) throw ApiResponseException(response);
  auto type = UserServiceError::UserServiceApiException;
  // The type starts as the general one, so an unknown code still throws with its code and
  // description.
  for (const ErrorCode& known : endpoint.client.errors)
    if (known.code == body->code) type = known.type;
  const std::string methodName(endpoint.methodName);
  // Must come before the general throw, so that callers can catch token errors by their own type.
  if (TokenException::Covers(type)) throw TokenException(type, methodName, *body, response);
  throw UserServiceApiException(type, methodName, *body, response);
}
