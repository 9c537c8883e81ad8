#include "social/device/NativeUtils.h"

#include "data/PlayerPrefsManager.h"
#include "data/state/SocialState.h"
#include "engine/Device.h"
#include "events/IStarTournamentManager.h"
#include "framework/CoroutineExecutor.h"
#include "framework/HybridDebug.h"
#include "framework/Unicode.h"
#include "fx/Texts.h"
#include "shell/Addresses.h"
#include "shell/StackableWindow.h"
#include "social/device/FMNativeUtils.h"

namespace {

// The key's text with the values for "{0}", "{1}" …; any other brace stays as the translator wrote it.
std::string Filled(std::string_view key, const std::vector<std::string>& values) {
  const std::string text = Texts::GetText(key);
  std::string filled;
  for (std::size_t i = 0; i < text.size(); i++) {
    const bool braces = text[i] == '{' && i + 2 < text.size() && text[i + 2] == '}';
    const auto number = braces ? std::size_t(text[i + 1] - '0') : values.size();
    if (number < values.size()) {
      filled += values[number];
      i += 2;
    } else {
      filled += text[i];
    }
  }
  return filled;
}

}  // namespace

std::string NativeUtils::GetURL() {
  return fmt::format("{}plok_{}.html", Addresses::Get().landing, PlayerPrefsManager::state.settingsLanguage);
}

void NativeUtils::InviteFriends() { Share(Texts::GetText("INVITE_FRIENDS_SUBJECT"), GetURL()); }

void NativeUtils::ShareTournament() {
  if (!_starTournamentManager->IsVisible()) return;
  Share(Texts::GetText("SHARE_TOURNMNT_TITLE"),
        Filled("SHARE_TOURNMNT_CONTENT", {std::to_string(_starTournamentManager->CurrentRank()),
                                          Texts::GetText(EnumName(socialState.currentLeague)), GetURL()}));
}

void NativeUtils::ShareLeaderboard(const std::string& boardId, int rank, const std::string& country) {
  if (!_starTournamentManager->IsVisible()) return;
  const std::string title = Texts::GetText("SHARE_LEADERB_TITLE"), place = std::to_string(rank);
  if (boardId == "GLOBAL") return Share(title, Filled("SHARE_LEADERB_CONTENT_GLOBAL", {place, GetURL()}));
  if (boardId == "FRIENDS") return Share(title, Filled("SHARE_FRIENDS_LEADERB_CONTENT", {place, GetURL()}));
  if (boardId == "GLOBAL_COUNTRY")
    return Share(title, Filled("SHARE_LEADERB_CONTENT_GLOBAL_COUNTRY", {place, ToLower(country), GetURL()}));
  HybridDebug::Log(DebugLogType::Error,
                   "Could not resolve tag {} into a type of leaderboard to share. Cancelling share attempt",
                   boardId);
}

bool NativeUtils::Begin(const std::string& title, const std::string& content) const {
  if (sharing.Running() || title.empty() || content.empty()) return false;
  StackableWindow::ClickSound();
  return true;
}

void NativeUtils::Share(const std::string& title, const std::string& content) {
  if (Begin(title, content)) FMNativeUtils::OpenShareDialog(content, title);
}

void NativeUtils::ShareWithScreenshot(const std::string& title, const std::string& content) {
  if (Begin(title, content)) sharing = LazySLV<ICoroutineExecutor>()->Run(TakeScreenshot(title, content));
}

Routine NativeUtils::TakeScreenshot(std::string title, std::string content) {
  co_await EndOfFrame();
  FMNativeUtils::OpenShareDialog(content, title, Device::CaptureScreen());
}
