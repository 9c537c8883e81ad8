#include "shell/consent/ZandrimaConsentService.h"

#include "data/PlayerPrefsManager.h"
#include "framework/HybridDebug.h"
#include "framework/Json.h"

std::string Consent::ToString() const {
  return fmt::format("Type {} : Accepted: {}", type, consentData.accepted);
}

std::string UserResponse::ToJson() const {
  return fmt::format("{{\n  \"type\":{},\n  \"accepted\": {}\n}}", ::ToJson(type), accepted);
}

void PlayerPrefsUserResponseStore::Init() {
  if (PlayerPrefsManager::state.GDPRaccepted) _userResponses.push_back({ConsentTypes::GDPR, true});
}

void ZandrimaConsentService::Init() {
  HybridDebug::Log(DebugLogType::Log, "ZandrimaConsentService Init");
  if (_loginService->IsAuthenticated()) return UpdateConsents();
  _loginService->OnLogin.OnEvent.Add(*this, &ZandrimaConsentService::OnLogin);
}

void ZandrimaConsentService::OnLogin(const ILoginService& loginService) {
  if (loginService.IsAuthenticated()) UpdateConsents();
}

bool ZandrimaConsentService::HasConsentBeenGiven(const std::string& type) const {
  return std::any_of(_consentsOnServer.begin(), _consentsOnServer.end(),
                     [&](auto& c) { return c.type == type && c.consentData.accepted; });
}

void ZandrimaConsentService::UpdateConsents() {
  _isUpdating = true;
  // What the server holds may stay unknown: the device's own answer is posted all the same.
  DownloadConsents()->Finally(*this, [this] {
    SyncLocal();
    UpdateDone();
  });
}

void ZandrimaConsentService::SetConsent(const std::string& type, bool accepted) {
  _isUpdating = true;
  PostConsentOnService({type, accepted})
      ->Catch(*this, [](const ExceptionPtr& e) { HybridDebug::Log(DebugLogType::Exception, e->Message()); })
      ->Finally(*this, [this] { UpdateDone(); });
}

void ZandrimaConsentService::UpdateDone() {
  HybridDebug::Log(DebugLogType::Log, "ZandrimaConsentService Update Done");
  _isUpdating = false;
}

void ZandrimaConsentService::SyncLocal() {
  auto responses = _localUserResponseStore->ConsentRequestResponses();
  auto answered = [&](const std::string& type) {
    return std::any_of(responses.begin(), responses.end(), [&](auto& r) { return r.type == type; });
  };
  bool known = std::any_of(_consentsOnServer.begin(), _consentsOnServer.end(),
                           [](auto& c) { return c.type == ConsentTypes::GDPR; });
  if (answered(ConsentTypes::GDPR) && !known)
    PostConsentOnService({ConsentTypes::GDPR, true})->Catch(*this, [](const ExceptionPtr& e) {
      HybridDebug::Log(DebugLogType::Exception, "ZandrimaConsentService: SyncLocal Failed: {}", e->Message());
    });
  if (answered(ConsentTypes::CCPA))
    HybridDebug::Log(DebugLogType::Exception,
                     "ZandrimaConsentService SyncLocal: Skipping CCPA, not implemented ");
}

// ---- Requests

ZkvApiRequest ZandrimaConsentService::Request(std::string method) const {
  return {.Url = _zkvEnvironment->BaseUrl() + ConsentServiceRelativeUrl,
          .Method = std::move(method),
          .Headers = {{"accept", "*/*"}, {"session-user_id", _loginService->UserId()}}};
}

// Both requests are answered by an object of consents by their types.
IPromise<std::vector<Consent>> ZandrimaConsentService::Send(ZkvApiRequest request) {
  auto promise = NewPromise<std::vector<Consent>>("ZandrimaConsentService");
  _httpUtils->SendRequest(std::move(request), true, TimeLimit)
      ->Then(*this,
             [promise](const ZkvApiResult& result) {
               if (!result.IsOk()) return promise->Fail(Exception(result.Data));
               std::string error;
               std::vector<Consent> consents;
               const JsonValue answer = JsonValue::Parse(result.Data, &error);
               if (!answer.IsObject()) return promise->Fail(Exception("no consents in the answer: " + error));
               for (auto& [type, data] : answer.Members())
                 if (!FromJson(data, consents.emplace_back(Consent{type, {}}).consentData, &error))
                   return promise->Fail(Exception(error));
               promise->Resolve(std::move(consents));
             })
      ->Catch(*this, [promise](const ExceptionPtr& e) { promise->Fail(e); });
  return promise;
}

IPromise<> ZandrimaConsentService::DownloadConsents() {
  auto downloaded = NewPromise<>("DownloadConsents");
  Send(Request("GET"))
      ->Then(*this,
             [this](const std::vector<Consent>& consents) {
               _consentsOnServer.insert(_consentsOnServer.end(), consents.begin(), consents.end());
             })
      ->Catch(*this, [](const ExceptionPtr& e) { HybridDebug::Log(DebugLogType::Exception, e->Message()); })
      ->Finally(*this, [downloaded] { downloaded->Resolve(); });
  return downloaded;
}

IPromise<> ZandrimaConsentService::PostConsentOnService(const UserResponse& response) {
  auto posted = NewPromise<>("PostConsentOnService");
  auto request = Request("POST");
  request.bodyData = response.ToJson();
  Send(std::move(request))
      ->Then(*this,
             [this, posted](const std::vector<Consent>& echo) {
               if (echo.empty()) return posted->Fail(Exception("the server did not confirm the consent"));
               _consentsOnServer.push_back(echo.front());
               posted->Resolve();
             })
      ->Catch(*this, [posted](const ExceptionPtr& e) { posted->Fail(e); });
  return posted;
}
