#pragma once

class ISignInWithApple {
 public:
  virtual ~ISignInWithApple() = default;
  virtual void Login() = 0;
};
