#include "data/synced/Services.h"

#include "data/Goods.h"
#include "data/synced/EnergySystemConfig.h"
#include "data/synced/PlokConfigurationDataHodler.h"
#include "data/synced/PlokUserProgressDataHolder.h"

void RegisterDataServices(ContainerBuilder& builder) {
  builder.Register<PlokConfigurationDataHodler>().As<IConfigurationDataHolder>().SingleInstance();
  builder.Register<PlokUserProgressDataHolder>().As<IUserProgressDataHolder>().SingleInstance();
  builder.Register<GetSku>().As<IGetSku>();
  builder.Register<EnergySystemConfig>().As<IEnergySystemConfig>().SingleInstance();
}
