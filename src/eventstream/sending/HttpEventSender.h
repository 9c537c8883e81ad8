// Posts events to the backend, with or without the user's session. Any status from 200 to 299 is a delivery.
#pragma once

#include "eventstream/LogAction.h"
#include "eventstream/sending/ContentCreators.h"
#include "eventstream/sending/IZkvEventSender.h"

class IHttpService;

namespace eventstream {

// Url goes with _httpService and AuthUrl with _authHttpService; isAuthorized switches both
// together.
struct EventStreamHttpSettings {
  std::string Url, AuthUrl;
};

class HttpEventSender final : public IZkvEventSender {
 public:
  HttpEventSender(EventStreamHttpSettings httpSettings,
                  std::shared_ptr<IEventStreamHttpContentCreator> contentCreator,
                  std::shared_ptr<IHttpService> httpService, std::shared_ptr<IHttpService> authHttpService,
                  LogAction logAction = {})
      : _httpSettings(std::move(httpSettings)),
        _contentCreator(std::move(contentCreator)),
        _httpService(std::move(httpService)),
        _authHttpService(std::move(authHttpService)),
        _logAction(std::move(logAction)) {}

  // Must not be called on the main thread: the answer arrives by that thread, which would be
  // waiting for itself. Events must not be empty.
  ZkvEventSenderResult SendAsync(std::span<const Event> events, const std::string& requestId,
                                 bool isAuthorized, std::stop_token stop) override;

 private:
  EventStreamHttpSettings _httpSettings;
  // Used without a null check, so it is required.
  std::shared_ptr<IEventStreamHttpContentCreator> _contentCreator;
  // Either may be null as long as no post needs it; one that does comes back as a failed result.
  std::shared_ptr<IHttpService> _httpService, _authHttpService;
  LogAction _logAction;
};

}  // namespace eventstream
