#include "shell/Addresses.h"

#include "engine/Engine.h"
#include "engine/Resources.h"

void Addresses::Bind(Fields& f) {
  f("terms", terms)("privacy", privacy)("privacyRequest", privacyRequest)("ccpa", ccpa)("support", support)(
      "ccpaPrivacy", ccpaPrivacy);
  f("googlePlay", googlePlay)("appleStore", appleStore)("location", location)("locationKey", locationKey);
  f("probe", probe)("landing", landing)("facebookApp", facebookApp)("facebookWebApp", facebookWebApp);
}

Addresses& Addresses::Get() {
  struct Loaded {
    Addresses addresses;
    Loaded() {
      if (auto read = LoadRecord<Addresses>("Addresses")) addresses = *read;
    }
  };
  return Engine::Get().Part<Loaded>().addresses;
}
