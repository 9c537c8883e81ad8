#include "userservice/login/LoginTracking.h"

#include "backend/TimeZoneFormatter.h"

void LoginTracking::TrackLogin(std::optional<std::string> clientType) {
  TrackLoginAsync(std::move(clientType))
      ->Then(*this,
             [this] {
               if (_observer->OnSuccess) _observer->OnSuccess();
             })
      ->Catch(*this, [this](const ExceptionPtr& error) {
        if (!error.As<OperationCanceledException>()) _observer->OnException(*error);
      });
}

IPromise<> LoginTracking::TrackLoginAsync(std::optional<std::string> clientType) {
  JsonValue report = co_await _device->GetAuthenticationContextAsync();
  const bool hasDevice = !report.IsNone();
  report.Set("clientType", TextOrNull(clientType));
  report.Set("link", TextOrNull(_clientInfo->Link.Url));
  report.Set("linkType", TextOrNull(_clientInfo->Link.Type));
  if (hasDevice) report.Set("clientTime", TimeZoneFormatter::GetLocalTimeWithOffset());
  if (hasDevice && _clientInfo->GetAppsflyerIdAsync) {
    const auto id = co_await _clientInfo->GetAppsflyerIdAsync();
    report.Set("appsflyerId", TextOrNull(id));
  }
  co_await _api->Send({_device->Calls().track, std::move(report)}, {});
}
