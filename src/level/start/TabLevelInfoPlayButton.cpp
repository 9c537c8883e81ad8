#include "level/start/TabLevelInfoPlayButton.h"

#include "engine/Graphic.h"
#include "framework/ServiceLocator.h"
#include "fx/FxLanguage.h"
#include "fx/GoodsIcons.h"
#include "level/LivesToPlay.h"

static const Register<TabLevelInfoPlayButton> type;

void TabLevelInfoPlayButton::Bind(Fields& f) {
  f("energyCostTx", energyCostTx)("coinCostTx", coinCostTx)("energyIcon", energyIcon);
  f("showOriginalOnly", showOriginalOnly)("showSingleLifeOnly", showSingleLifeOnly);
}

void TabLevelInfoPlayButton::Init(const LivesToPlay& lives) {
  const bool sells = lives.soldSingly && !lives.enough;
  showOriginalOnly->SetActive(!sells);
  showSingleLifeOnly->SetActive(sells);
  coinCostTx->SetText(lives.cost);

  energyIcon->Owner()->SetActive((lives.energy || lives.soldSingly) && (sells || !lives.free));
  auto icons = ServiceLocator::Resolve<IGetLivesIcon>();
  energyIcon->sprite = lives.unlimited ? icons->GetUnlimitedLivesSprite(false) : icons->GetLifeSprite(false);
  energyCostTx->SetText(lives.unlimited ? ""
                        : sells         ? fmt::format("+{}", lives.amount)
                                        : fmt::format("-{}", lives.needed));
}
