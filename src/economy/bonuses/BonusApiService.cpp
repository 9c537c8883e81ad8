#include "economy/bonuses/BonusApiService.h"

#include <fmt/format.h>

#include "backend/UriQueryBuilder.h"
#include "framework/Async.h"

namespace {
struct BonusesErrorResponse {
  std::string message, incidentId;
  int code = 0;
  void Bind(auto& f) { f("message", message)("incidentId", incidentId)("code", code); }
};
}  // namespace

BonusesApiException::BonusesApiException(std::string methodName, int errorCode, std::string errorDescription,
                                         std::string incidentId,
                                         const HttpResponseWithStringContent& response)
    : ApiResponseException(
          response, fmt::format("API response status code: {}, endpoint method name: {}, "
                                "error code: {}, error description: {}, incident id: {}",
                                response.StatusCode, methodName, errorCode, errorDescription, incidentId)),
      MethodName(std::move(methodName)),
      ErrorCode(errorCode),
      ErrorDescription(std::move(errorDescription)),
      IncidentId(std::move(incidentId)) {}

std::string BonusApiService::Url(std::string_view operation,
                                 const std::vector<std::int64_t>& bonusIds) const {
  UriQueryBuilder url(CompleteUrl(fmt::format("/bonus-frontend/v3/bonus{}", operation)));
  for (auto id : bonusIds) url.AppendArgument("bonusId", std::to_string(id));
  return url.Build();
}

IPromise<HttpResponseWithStringContent> BonusApiService::MakeRequestAsync(HttpMethod method, std::string url,
                                                                          std::string methodName,
                                                                          CancellationToken token) {
  auto response =
      co_await WrapWithApiExceptionsAsync(HttpService->GetStringResponseAsync({method, url}, token), url);
  ValidateResponse(response, methodName);
  co_return response;
}

void BonusApiService::ValidateResponse(const HttpResponseWithStringContent& response,
                                       const std::string& methodName) const {
  if (response.IsSuccess()) return;
  std::optional<BonusesErrorResponse> error;
  try {
    error = DtoFormatter->Deserialize<BonusesErrorResponse>(response.Content);
  } catch (const DtoFormatterException&) {
    // Not the service's own answer, but that of something on the way.
  }
  if (!error) throw ApiResponseException(response);
  throw BonusesApiException(methodName, error->code, error->message, error->incidentId, response);
}

template <class T>
T BonusApiService::Parse(const HttpResponseWithStringContent& response) const {
  if (response.Content.empty()) return {};  // a success needs no words
  return ParseStringResponse<T>(response).value_or(T());
}

IPromise<std::vector<Bonus>> BonusApiService::GetUserBonusesAsync(CancellationToken token) {
  co_return Parse<std::vector<Bonus>>(
      co_await MakeRequestAsync(HttpMethod::Get, Url("", {}), "GetUserBonusesAsync", token));
}

IPromise<CollectedBonus> BonusApiService::CollectBonusAsync(std::int64_t bonusId, CancellationToken token) {
  co_return Parse<CollectedBonus>(
      co_await MakeRequestAsync(HttpMethod::Post, Url("/collect", {bonusId}), "CollectBonusAsync", token));
}

IPromise<CollectedBonusBatch> BonusApiService::CollectBonusesAsync(std::vector<std::int64_t> bonusIds,
                                                                   CancellationToken token) {
  if (bonusIds.empty()) throw ArgumentException("bonusIds cannot be empty!");
  co_return Parse<CollectedBonusBatch>(co_await MakeRequestAsync(
      HttpMethod::Post, Url("/batch-collect", bonusIds), "CollectBonusesAsync", token));
}

IPromise<> BonusApiService::DeleteBonusAsync(std::int64_t bonusId, CancellationToken token) {
  co_await MakeRequestAsync(HttpMethod::Delete, Url("", {bonusId}), "DeleteBonusAsync", token);
}
