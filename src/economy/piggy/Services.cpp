#include "economy/piggy/Services.h"

#include "economy/piggy/PiggyBankManager.h"

void RegisterPiggyBankServices(ContainerBuilder& builder) {
  // From the start: it hears of won levels before any screen has asked for it.
  builder.Register<PiggyBankManager>()
      .As<IPiggyBankManager>()
      .As<PiggyBankManager>()
      .SingleInstance()
      .AutoActivate();
}
