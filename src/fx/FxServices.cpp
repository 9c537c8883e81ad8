#include "fx/FxServices.h"

#include "framework/ServiceContainer.h"
#include "fx/FxLanguageMaterials.h"
#include "fx/GoodsIcons.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/Pools.h"

namespace {

// A table of content/, shared by all who ask.
template <class T>
Registering<T> RegisterAsset(ContainerBuilder& builder, const char* path) {
  return builder
      .RegisterFactory([path](Container&) {
        auto asset = std::dynamic_pointer_cast<T>(LoadDataAsset(path));
        if (!asset) throw ResolutionException(std::string("can't load ") + path);
        return asset;
      })
      .SingleInstance();
}

}  // namespace

void RegisterFxServices(ContainerBuilder& builder) {
  builder.Register<PoolingSystem>().As<IObjectPool>().SingleInstance();
  RegisterAsset<PlokBricksConfigurator>(builder, "PlokBricksConfigurator");
  builder.Register<GoodsIcons>().As<IGetLivesIcon>().As<IGetSpriteBySkuId>();
  RegisterAsset<PlokAnimConfig>(builder, "PlokAnimConfig");
  RegisterAsset<FxLanguageMaterials>(builder, "FxLanguageMaterials").As<IFxLanguageMaterials>();
}
