// Stands in the scene of the title. Once the consent screens are done it has the tracking service ask, where
// the system has such a question and the player has not answered it.
#pragma once

#include "engine/Scene.h"
#include "framework/ServiceLocator.h"

class IAppTracking;
class IiOSAddsTrackingService;

class iOSHomeSceneFlow final : public Component {
 public:
  void OnStart() override { StartRoutine(AskWhenConsentsAreDone()); }
  void Bind(Fields& f) override;

 private:
  Routine AskWhenConsentsAreDone();
  LazySLV<IAppTracking> _tracking;
  LazySLV<IiOSAddsTrackingService> trackingService;
  std::string PopUpMessage;
};
