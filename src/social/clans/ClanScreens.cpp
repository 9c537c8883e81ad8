#include "social/clans/ClanScreens.h"

#include "data/GameState.h"
#include "social/UISetName.h"

namespace ClanScreens {

ClanRef OwnClan() { return Gateway() && Gateway()->HasClanData() ? Gateway()->ClanData() : nullptr; }

bool IsOwnClan(const std::string& id) { return OwnClan() && Gateway()->ClanId() == id; }

bool MayAskForLives() {
  const auto gateway = Gateway();
  return OwnClan() && gateway->ServerTime() > gateway->NextRequest() &&
         mainState.lives <= gateway->ServerRules().MaxLives();
}

void SetUsable(const Ref<CanvasGroup>& group, bool usable, float disabledAlpha) {
  if (!group) return;
  group->taps = usable;
  group->alpha = usable ? 1 : disabledAlpha;
}

void ShowWritten(const Ref<Text>& label, std::string_view written) {
  if (!label) return;
  label->markup = false;
  label->text = written;
}

bool IsBlank(std::string_view written) { return written.find_first_not_of(" \t\r\n") == written.npos; }

void ShowError(const std::string& key) { UIOverlay::ShowFloatingText(key, {.color = Color(1, 0, 0, 1)}); }

Callback<bool> ErrorUnlessDone() {
  return {*Gateway(), [](bool success) {
            if (!success) UIOverlay::ShowGenericServerError();
          }};
}

// The name popup tells the maker's backend only.
static void TellName(const std::string& name) {
  if (!Gateway()) return;
  UIOverlay::ShowSpinWheel();
  Gateway()->SetDisplayName(name, {*Gateway(), [](bool success) {
                                     UIOverlay::HideSpinWheel();
                                     if (!success) return UIOverlay::ShowGenericServerError();
                                     PopupManager::Instance()->Open(PopupName::UIMyClan);
                                   }});
}

bool AskForNameFirst(UIPopupWindow& window) {
  const auto gateway = Gateway();
  if (!gateway || !gateway->HasPlayerData() || !gateway->DisplayName().empty()) return false;
  if (window.IsOpen()) window.Close();
  if (!mainState.userName.empty()) {  // chosen for another feature since the gateway's login
    TellName(mainState.userName);
    return true;
  }
  const auto popup = PopupManager::Instance()->GetPopup<UISetName>(PopupName::UISetName);
  popup->SetCallback({*gateway, TellName});
  popup->Open();
  if (!popup->IsOpen()) ShowError("CONNECTION_ERROR");
  return true;
}

}  // namespace ClanScreens
