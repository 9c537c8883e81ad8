// What the clans' screens share. Without the gateway all of them show their empty faces, and their buttons
// do nothing.
#pragma once

#include "engine/Graphic.h"
#include "engine/Text.h"
#include "fx/FxLanguage.h"
#include "hosted/GameSparksManager.h"
#include "shell/PopupManager.h"
#include "shell/UIOverlay.h"

namespace ClanScreens {

inline constexpr int MAX_MEMBERS = 50;
inline constexpr float DisabledAlpha = 0.1f;

inline Ref<GameSparksManager> Gateway() { return GameSparksManager::Instance(); }
ClanRef OwnClan();  // none while its record isn't known
bool IsOwnClan(const std::string& id);
ClanMember MemberRecord(const ClanData& clan);  // the player's; an empty one in another clan
bool MayAskForLives();

// A page's hold on the spinner that lies over everything. A page that closes lets go, so that nobody waits
// for an answer they have given up, and that answer leaves the spinner to whoever has it by then.
class Spinner {
 public:
  void Show();
  void Hide();

 private:
  bool shown = false;
};

void SetUsable(const Ref<CanvasGroup>& group, bool usable, float disabledAlpha = DisabledAlpha);
// What a player wrote, letter for letter. The label may be none.
void ShowWritten(const Ref<Text>& label, std::string_view written);
// A name made fit to stand in a sentence of ours: it is no markup, and its script doesn't turn the sentence
// round.
std::string InSentence(std::string_view name);
void ShowError(const std::string& key);

// A clan's members know each other by name. True when the player has none yet: the window is closed, the name
// is asked for, and the own clan's page opens once the backend has it.
bool AskForNameFirst(UIPopupWindow& window);

}  // namespace ClanScreens
