#include "backend/transport/RetryHttpServiceDecorator.h"

RequestRetryPolicy NoResponseRetryPolicy(int maxRetryAttemptsCount, int delayBaselineMs) {
  RequestRetryPolicy policy{{maxRetryAttemptsCount, delayBaselineMs}};
  policy.retriesError = [](const ExceptionPtr& error) { return error.As<NoResponseException>() != nullptr; };
  return policy;
}

RequestRetryPolicy ServerErrorsRetryPolicy(int maxRetryAttemptsCount, int delayBaselineMs) {
  RequestRetryPolicy policy{{maxRetryAttemptsCount, delayBaselineMs}};
  policy.retriesResponse = [](const HttpResponse& response) { return response.StatusCode / 100 == 5; };
  return policy;
}

void RetryHttpServiceDecorator::Dispose() {
  if (!_disposed.exchange(true)) HttpServiceDecorator::Dispose();
}
