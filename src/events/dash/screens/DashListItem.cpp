#include "events/dash/screens/DashListItem.h"

#include "engine/Tween.h"
#include "events/dash/screens/DashEventAvatars.h"
#include "fx/FxLanguage.h"
#include "social/NameLabel.h"

static const Register<DashListItem> type;

void DashListItem::Bind(Fields& f) {
  f("BGImage", BGImage)("itemBG", itemBG)("playerIcon", playerIcon)("nameTx", name)("country", country);
  f("lane", lane)("racerPanel", racerPanel)("presetPanel", presetPanel);
  f("playerBG", playerBG)("userBG", userBG);
}

void DashListItem::SetValues(const DashLineUp::Racer& racer, const CharacterAvatarData& avatar) {
  racerNumber = racer.number;
  SetPlayerIdel(false);
  BGImage->sprite = racer.isUser ? playerBG : userBG;
  itemBG->color = avatar.color;
  playerIcon->sprite = avatar.defaultIcon;
  ShowName(*name, racer.entry.GetUserName(racer.isUser));
  ShowName(*country, racer.entry.countryCode.value_or(""));
}

void DashListItem::SetPlayerIdel(bool idle) {
  presetPanel->SetActive(idle);
  racerPanel->SetActive(!idle);
  if (!idle) return;
  BGImage->sprite = userBG;
  itemBG->color = Color::Hex(0xc3cada);
}

void DashListItem::SetLane(int laneIndex) { lane->SetText(laneIndex + 1); }

void DashListItem::Arrive(float delay) {
  racerPanel->scale = {0, 0};
  Tween(racerPanel).Wait(delay).Scale({1, 1}, 0.25f, Ease::OUT_BACK);
}
