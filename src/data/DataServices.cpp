#include "data/DataServices.h"

#include "data/EnergySystemConfig.h"
#include "data/PlokConfigurationDataHodler.h"
#include "data/PlokUserProgressDataHolder.h"
#include "economy/Goods.h"

void RegisterDataServices(ContainerBuilder& builder) {
  builder.Register<PlokConfigurationDataHodler>().As<IConfigurationDataHolder>().SingleInstance();
  builder.Register<PlokUserProgressDataHolder>().As<IUserProgressDataHolder>().SingleInstance();
  builder.Register<GetSku>().As<IGetSku>();
  builder.Register<EnergySystemConfig>().As<IEnergySystemConfig>().SingleInstance();
}
