#include "social/facebook/Services.h"

#include "framework/ServiceContainer.h"
#include "social/facebook/DesktopAppleSignIn.h"
#include "social/facebook/FacebookManager.h"
#include "social/facebook/FacebookService.h"
#include "social/facebook/HttpSocialKit.h"

void RegisterFacebookServices(ContainerBuilder& builder) {
  builder.Register<HttpSocialKit>().As<ISocialKit>().SingleInstance();
  builder.Register<FacebookService>().As<IFacebookService>().SingleInstance();
  builder.Register<FacebookManager>().As<IFacebookManager>().SingleInstance();
  builder.Register<DesktopAppleSignIn>().As<ISignInWithApple>().SingleInstance();
}
