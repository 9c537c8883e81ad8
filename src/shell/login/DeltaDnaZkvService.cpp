#include "shell/login/DeltaDnaZkvService.h"

#include "analytics/DeltaDNAManager.h"
#include "data/PlayerPrefsManager.h"
#include "framework/HybridDebug.h"

void DeltaDnaZkvService::Init() {
  if (std::exchange(listening, true)) return;
  _logins->AddLoginListener(
      {"RegisterCredentialWithZkv", 1, {*this, &DeltaDnaZkvService::RegisterCredentialWithZkv}},
      {AuthenticationType::UserChange, AuthenticationType::FirstTimeLogin});
}

void DeltaDnaZkvService::RegisterCredentialWithZkv() {
  if (PlayerPrefsManager::state.enableDeltaDNA) _executor->Run(Connect());
}

Routine DeltaDnaZkvService::Connect() {
  constexpr const char* Stage = "DeltaDNAZkvService.RegisterCredentialWithZkv";
  while (DeltaDNAManager::state.userID.empty()) co_await NextFrame();
  HybridDebug::Log(DebugLogType::Log, "Connecting delta dna user id credential");
  try {
    co_await _loginService->ConnectExternalUserId(DeltaDNAManager::state.userID);
    HybridDebug::Log(DebugLogType::Log, "Connected delta dna user id credential");
    DeltaDNAManager::EventLoginFlow(Stage, true, "");
  } catch (...) {
    const std::string error = ExceptionPtr::Current()->ToString();
    HybridDebug::Log(DebugLogType::Warning, "Got an error connecting delta dna user id. Ignoring. {}", error);
    DeltaDNAManager::EventLoginFlow(Stage, false, error);
  }
}
