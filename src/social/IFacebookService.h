// The only door to Facebook's own library.
#pragma once

enum class LoginState { None, LoggedIn, LoggingIn, LoggedOut, Offline };

class IFacebookService {
 public:
  virtual ~IFacebookService() = default;
  virtual ::LoginState LoginState() const = 0;
};
