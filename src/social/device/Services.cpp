#include "social/device/Services.h"

#include "engine/Engine.h"
#include "framework/ServiceContainer.h"
#include "platform/GameServicesKit.h"
#include "platform/Notifier.h"
#include "platform/PushKits.h"
#include "platform/ShareSheet.h"
#include "shell/UIOverlay.h"
#include "social/device/AchievementsWindow.h"
#include "social/device/NativeUtils.h"

namespace {

auto MakeGameServices(Container&) {
  return std::make_shared<LocalGameServices>(
      LocalGameServices::Screens{AchievementsWindow::Show, AchievementsWindow::Announce});
}

auto MakeNotifier(Container&) {
  return std::make_shared<DesktopNotifier>(Engine::Get().Options().window ? DesktopNotifier::ShowOnDesktop
                                                                          : DesktopNotifier::ShowInLog);
}

auto MakeShareSheet(Container&) {
  return std::make_shared<DesktopShareSheet>(
      [](bool success) { UIOverlay::ShowFloatingText(success ? "SHARE_COPIED" : "TRY_LATER"); });
}

}  // namespace

void RegisterDeviceServices(ContainerBuilder& builder) {
  builder.RegisterFactory(MakeGameServices).As<IGameServicesKit>().SingleInstance();
  builder.RegisterFactory(MakeNotifier).As<INotifier>().SingleInstance();
  builder.RegisterFactory(MakeShareSheet).As<IShareSheet>().SingleInstance();
  builder.Register<LocalPushKit>().As<IPushKit>().SingleInstance();
  builder.Register<LocalPushMarketingKit>().As<IPushMarketingKit>().SingleInstance();
  builder.Register<NativeUtils>().As<INativeShare>().SingleInstance();
}
