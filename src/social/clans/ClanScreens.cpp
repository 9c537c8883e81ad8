#include "social/clans/ClanScreens.h"

#include "data/state/LivesState.h"
#include "data/state/ProgramState.h"
#include "data/state/SocialState.h"
#include "shell/MainManager.h"
#include "social/UISetName.h"

namespace ClanScreens {

ClanRef OwnClan() { return Gateway() && Gateway()->HasClanData() ? Gateway()->ClanData() : nullptr; }

bool IsOwnClan(const std::string& id) { return OwnClan() && Gateway()->ClanId() == id; }

ClanMember MemberRecord(const ClanData& clan) {
  for (const ClanMember& member : clan.members)
    if (Gateway() && Gateway()->IsPlayer(member.id)) return member;
  return {};
}

bool MayAskForLives() {
  const auto gateway = Gateway();
  return OwnClan() && gateway->ServerTime() > gateway->NextRequest() &&
         livesState.lives <= gateway->ServerRules().MaxLives();
}

void Spinner::Show() {
  if (!std::exchange(shown, true)) UIOverlay::ShowSpinWheel();
}

void Spinner::Hide() {
  if (std::exchange(shown, false)) UIOverlay::HideSpinWheel();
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

std::string InSentence(std::string_view name) { return "\u2068" + Text::Literal(name) + "\u2069"; }

void ShowError(const std::string& key) { UIOverlay::ShowFloatingText(key, {.color = Color(1, 0, 0, 1)}); }

// ---- The name. Its answers take their time, and may find the player in a level or in another window.

static bool StillWaitsIn(const std::string& scene) {
  return programState.scene == scene && MainManager::Instance->windowsList.empty();
}

static void OpenMyClanOnceNamed(const std::string& scene, bool named) {
  if (!named)
    UIOverlay::ShowGenericServerError();
  else if (StillWaitsIn(scene))
    PopupManager::Instance()->Open(PopupName::UIMyClan);
}

// The name popup tells the maker's backend only.
static void AskForName() {
  const auto gateway = Gateway();
  const auto popup = PopupManager::Instance()->GetPopup<UISetName>(PopupName::UISetName);
  popup->SetCallback({*gateway, [gateway, scene = programState.scene](const std::string& name) {
                        gateway->SetDisplayName(
                            name, {*gateway, [scene](bool success) { OpenMyClanOnceNamed(scene, success); }});
                      }});
  popup->Open();
  if (!popup->IsOpen()) ShowError("CONNECTION_ERROR");
}

// A name that this backend refuses must not keep the player out for good.
static void OfferKnownName() {
  auto onReply = [scene = programState.scene](bool success) {
    if (!success && Gateway()->IsConnected() && StillWaitsIn(scene)) return AskForName();
    OpenMyClanOnceNamed(scene, success);
  };
  Gateway()->SetDisplayName(socialState.userName, {*Gateway(), onReply});
}

bool AskForNameFirst(UIPopupWindow& window) {
  const auto gateway = Gateway();
  if (!gateway || !gateway->HasPlayerData() || !gateway->DisplayName().empty()) return false;
  if (window.IsOpen()) window.Close();
  socialState.userName.empty() ? AskForName() : OfferKnownName();
  return true;
}

}  // namespace ClanScreens
