#include "events/dash/DashListItem.h"

#include "engine/Tween.h"
#include "events/PlokDashTournamentEvent.h"
#include "events/dash/DashEventAvatars.h"
#include "fx/FxLanguage.h"

static const Register<DashListItem> type;

void DashListItem::Bind(Fields& f) {
  f("BGImage", BGImage)("itemBG", itemBG)("playerIcon", playerIcon)("nameTx", name)("country", country);
  f("lane", lane)("racerPanel", racerPanel)("presetPanel", presetPanel);
  f("playerBG", playerBG)("userBG", userBG);
}

void DashListItem::SetValues(bool isUser, const UserScore& entry, const CharacterAvatarData& avatar) {
  SetPlayerIdel(false);
  BGImage->sprite = isUser ? playerBG : userBG;
  itemBG->color = avatar.color;
  playerIcon->sprite = avatar.defaultIcon;
  name->SetText(Text::Literal(entry.GetUserName(isUser)));
  country->SetText(Text::Literal(entry.countryCode.value_or("")));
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
