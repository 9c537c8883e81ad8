#include <gtest/gtest.h>

#include "backend/AuthenticatedServiceInitializer.h"
#include "backend/connection/OfflineBackend.h"
#include "engine/Engine.h"
#include "engine/Scene.h"

namespace {

struct Login final : OfflineLoginService {
  std::string id;
  bool IsAuthenticated() const override { return !id.empty(); }
  std::string UserId() const override { return id; }
  IPromise<> Authenticate() override { return nullptr; }
  void In(std::string who) {
    id = who;
    OnLogin.Dispatch(*this);
  }
};

}  // namespace

TEST(LoginListeners, HearTheirKindOfLoginInTheOrderOfTheirPriority) {
  Engine engine({});
  auto executor = NewObject("Executor")->Add<CoroutineExecutor>();
  auto login = std::make_shared<Login>();
  AuthenticatedServiceInitializer registry(
      login, std::shared_ptr<ICoroutineExecutor>(std::shared_ptr<void>(), executor.Get()));
  std::string heard;
  auto listener = [&](const char* name, int priority) {
    return LoginListener{
        name, priority, {Always, [&heard, name](const std::string& id) { heard += name + id + " "; }}};
  };
  using enum AuthenticationType;
  registry.AddLoginListener({"broken", 1, {Always, [] { throw std::runtime_error("no"); }}},
                            {FirstTimeLogin});
  registry.AddLoginListener(listener("late", 2), {FirstTimeLogin, UserChange});
  registry.AddLoginListener(listener("first", 1), {FirstTimeLogin});
  registry.AddLoginListener(listener("change", 1), {UserChange});
  registry.AddLoginListener(listener("off", 1), {OfflineMode});
  registry.AddLogoutListener(listener("out", 1));

  auto expect = [&](const char* wanted) {
    EXPECT_EQ(heard, wanted);
    heard.clear();
  };
  login->OnLogout.Dispatch("nobody");
  login->OnLoginFailed.Dispatch(*login);
  login->OnLoginFailed.Dispatch(*login);
  expect("off ");
  login->In("A");
  expect("firstA ");
  for (int i = 0; i < 35; i++) engine.Frame(0.1);
  expect("lateA ");
  login->OnLoginFailed.Dispatch(*login);
  login->OnLogout.Dispatch("A");
  login->In("B");
  expect("offA outA changeB ");
  registry.AddLoginListener(listener("new", 2), {FirstTimeLogin});
  expect("newB ");
}
