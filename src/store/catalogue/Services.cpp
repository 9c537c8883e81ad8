#include "store/catalogue/Services.h"

#include "backend/IZkvEnvironment.h"
#include "framework/ServiceContainer.h"
#include "store/catalogue/PlayPayments.h"
#include "store/catalogue/StoreCatalogue.h"

void RegisterCatalogueServices(ContainerBuilder& builder) {
  builder.Register<PlayPayments>().As<IPayments>().SingleInstance();
  builder.Register<PaymentPageFactory>().SingleInstance();
  builder.Register<ZkvPaymentPageFetcherService>().SingleInstance();
  builder.Register<StoreCatalogue>().As<IStoreCatalogue>().SingleInstance();
}
