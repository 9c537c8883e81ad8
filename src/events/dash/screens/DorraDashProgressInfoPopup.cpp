#include "events/dash/screens/DorraDashProgressInfoPopup.h"

#include "engine/Tween.h"
#include "events/dash/screens/DashPrizeReference.h"

static const Register<DorraDashProgressInfoPopup> type;

void PrizeContainer::Bind(Fields& f) { f("root", root)("prize", prize); }

void DorraDashProgressInfoPopup::Bind(Fields& f) { f("containers", containers)("fadeTime", fadeTime); }

void DorraDashProgressInfoPopup::Show(const DashConfig& rules) {
  shown = true;
  Owner()->SetActive(true);
  for (std::size_t place = 0; place < containers.size(); place++) {
    containers[place].root->SetActive(place < rules.prizes.size());
    if (place < rules.prizes.size()) containers[place].prize->Populate(rules.prizes[place]);
  }
  Tween::Stop(Owner());
  Tween(Owner()).Fade(1, fadeTime, Ease::OUT_CUBIC);
}

void DorraDashProgressInfoPopup::Hide() {
  if (!std::exchange(shown, false)) return;
  Tween::Stop(Owner());
  Tween(Owner()).Fade(0, fadeTime, Ease::OUT_CUBIC).Then({*this, [this] { Owner()->SetActive(false); }});
}
