// The social network's own library: its start, its login dialog, reads of its graph, and requests to friends.
// It keeps the access token between runs. Main thread; every callback comes once, and never inside the call.
// The desktop's twin shows a dialog, and so stands with the game: social/facebook/HttpSocialKit.h.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Callback.h"

struct AccessToken {
  std::string TokenString, UserId;
};

struct FacebookInititalizationInfo {
  std::string AppId, ClientToken;
  bool Cookie = true, Logging = true, Status = true, Xfbml = false, FrictionlessRequests = true;
  std::string AuthResponse, JavascriptSdkLocale = "en_US";
};

struct SocialResult {
  std::string error;  // empty: none
  bool cancelled = false;
  std::string rawText;  // JSON
};

enum class GraphMethod { GET, DELETE };
enum class AppRequestAction { SEND, ASKFOR };

struct AppRequest {
  std::string message;
  AppRequestAction action = AppRequestAction::SEND;
  std::string objectId;
  std::vector<std::string> to;
  std::string data, title;
};

class ISocialKit {
 public:
  using Answer = Callback<const SocialResult&>;

  virtual ~ISocialKit() = default;

  // `onHide` hears false when a screen of the network covers the game, and true when the game shows again.
  virtual void Init(const FacebookInititalizationInfo& info, Callback<bool> onHide,
                    Callback<> onComplete) = 0;
  virtual bool IsInitialized() const = 0;
  virtual void ActivateApp() = 0;

  virtual void LogInWithReadPermissions(const std::vector<std::string>& permissions, Answer answer) = 0;
  virtual void LogOut() = 0;
  virtual std::optional<AccessToken> CurrentToken() const = 0;
  bool IsLoggedIn() const { return CurrentToken().has_value(); }

  virtual void Api(const std::string& path, GraphMethod method, Answer answer) = 0;
  virtual void SendAppRequest(const AppRequest& request, Answer answer) = 0;

  std::string GraphApiVersion;  // empty: the library's own
};
