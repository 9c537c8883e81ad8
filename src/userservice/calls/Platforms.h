// The kinds of device that the backend tells apart. Each has its own calls, and its own id beside the GUID.
#pragma once

#include "userservice/calls/Endpoints.h"

enum class ClientPlatform { Android, Ios, Windows, Web };

struct PlatformCalls {
  const char* osName;
  const Endpoint *track, *registration, *deletion;  // the web has no device to register

  static const PlatformCalls& Of(ClientPlatform platform) {
    using namespace DeviceApi;
    static constexpr PlatformCalls Rows[] = {
        {"Android", &TrackingApi::TrackAndroidLogin, &RegistrationAndroid, &DeleteAndroidCredential},
        {"iOS", &TrackingApi::TrackIosLogin, &RegistrationApple, &DeleteAppleCredential},
        {"Windows", &TrackingApi::TrackWindowsLogin, &RegistrationWindows, &DeleteWindowsCredential},
        {nullptr, &TrackingApi::TrackWebLogin, nullptr, nullptr}};
    return Rows[int(platform)];
  }
};
