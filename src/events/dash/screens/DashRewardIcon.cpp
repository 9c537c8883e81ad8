#include "events/dash/screens/DashRewardIcon.h"

#include "engine/Time.h"
#include "engine/Tween.h"
#include "fx/FxLanguage.h"

static const Register<DashRewardIcon> type;

void DashRewardIconElement::Bind(Fields& f) {
  f("container", container)("rewardLid", rewardLid)("playerPositionText", playerPositionText);
}

void DashRewardIcon::Bind(Fields& f) { f("rewardItems", rewardItems)("treasure", treasure); }

void DashRewardIcon::UpdatePlayerIcon(int position, bool open) {
  const int element = ElementOf(position);
  if (element != newRewardIcon) {
    oldRewardIcon = std::exchange(newRewardIcon, element);
    if (oldRewardIcon >= 0) sinceSwitch = 0;
  }
  const DashRewardIconElement& chest = rewardItems.at(std::size_t(element));
  chest.rewardLid->SetActive(!open);
  chest.playerPositionText->SetText(fmt::format("#{}", position));
  treasure->SetActive(open);
}

void DashRewardIcon::Hide() {
  oldRewardIcon = newRewardIcon = -1;
  treasure->SetActive(false);
}

void DashRewardIcon::OnUpdate() {
  sinceSwitch += Time::Delta();
  const float turn = sinceSwitch / SwitchTime;  // 0 … 1: the old one goes; 1 … 2: the new one comes
  const int shown = turn < 1 ? oldRewardIcon : newRewardIcon;
  const float size = turn < 1 ? 1 - turn : Eased(Ease::OUT_BACK, Clamp01(turn - 1));
  for (int i = 0; i < int(rewardItems.size()); i++)
    rewardItems[std::size_t(i)].container->scale = i == shown ? Vec2{size, size} : Vec2{0, 0};
}
