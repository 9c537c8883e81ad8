// The developers' window on the hosted backend: posts a name, stars and a level, and starts, ends and kills
// tournaments and a clan's challenges. It waits for no reply; what comes of one shows in the game.
#include "data/state/ProgressState.h"
#include "developer/DeveloperMode.h"
#include "developer/DraggableGUI.h"
#include "developer/tools/TypedNumber.h"
#include "engine/Text.h"
#include "hosted/GameSparksManager.h"
#include "platform/HostedKit.h"
#include "shell/PopupManager.h"

namespace {

using enum ChallengeType;

// Without it the controls take no taps.
Ref<GameSparksManager> Gateway() { return GameSparksManager::Instance(); }

class GameSparksDebug final : public DraggableGUI {
 public:
  void Init() override;
  void Bind(Fields& f) override;

 private:
  void DrawContent() override;
  void DrawTournament(const TournamentData& tournament);

  void SetName() { Gateway()->SetDisplayName(m_nameToSet->value); }
  void PostStars();
  void PostLevelAndCups();

  void AddTestUser(int index);  // below 0: the one that is typed
  void StartChallenge(ChallengeType type);
  void StartTournament();
  void End(ChallengeType type) { Gateway()->DebugEndChallenge(type); }
  void Kill(ChallengeType type);
  void Finish(ChallengeType type);

  void LeaveClan() { Gateway()->LeaveClan(); }
  void GetClan() { Gateway()->GetMyClan(); }
  void ShowClan() { PopupManager::Instance()->Open(PopupName::UIClan); }
  void RequestNow() { Gateway()->DebugRequestNow(); }
  void DonateSelf();

  Ref<InputField> m_nameToSet, m_testUserIndex, m_starsToPost, m_levelToPost, m_cupsToPost;
  Ref<Text> stage, standing, timeLeft;
  Ref<SceneObject> quarantined, clans;
  ServerPlayerState m_status = ServerPlayerState::CLEAN;
  bool m_showClans = false;
};
const Register<GameSparksDebug> windowType;

void GameSparksDebug::Bind(Fields& f) {
  using T = GameSparksDebug;
  DraggableGUI::Bind(f);
  f("m_nameToSet", m_nameToSet)("m_testUserIndex", m_testUserIndex)("m_starsToPost", m_starsToPost);
  f("m_levelToPost", m_levelToPost)("m_cupsToPost", m_cupsToPost);
  f("stage", stage)("standing", standing)("timeLeft", timeLeft)("quarantined", quarantined)("clans", clans);
  f("SetName", &T::SetName)("PostStars", &T::PostStars)("PostLevelAndCups", &T::PostLevelAndCups);
  f("AddTestUser", &T::AddTestUser)("StartChallenge", &T::StartChallenge)("End", &T::End)("Kill", &T::Kill);
  f("LeaveClan", &T::LeaveClan)("GetClan", &T::GetClan)("ShowClan", &T::ShowClan);
  f("DonateSelf", &T::DonateSelf)("RequestNow", &T::RequestNow);
}

void GameSparksDebug::Init() {
  if (const auto gateway = Gateway()) {
    m_nameToSet->value = gateway->DisplayName();
    m_status = gateway->Status();
    m_levelToPost->value = std::to_string(gateway->PlayerLevel());
    m_cupsToPost->value = std::to_string(progressState.cups);
  }
  if (DeveloperMode::InTestScene()) m_showClans = true;
  DraggableGUI::Init();
}

// ---- What it shows

void GameSparksDebug::DrawContent() {
  DraggableGUI::DrawContent();
  const auto gateway = Gateway();
  quarantined->SetActive(m_status != ServerPlayerState::CLEAN);
  clans->SetActive(m_showClans);
  standing->Owner()->SetActive(bool(gateway));
  if (gateway) {
    const bool isPreview = GameSparksSettings::Get().previewBuild;
    stage->text = fmt::format("GameSparks: {}", isPreview ? "Preview" : "<color=red>LIVE!</color>");
    DrawTournament(*gateway->Tournament());
  } else {
    stage->text = Text::Literal("GameSparks: <No Instance>");
    timeLeft->Owner()->SetActive(false);
    EnableControls(false);
  }
}

void GameSparksDebug::DrawTournament(const TournamentData& tournament) {
  standing->text =
      fmt::format("State: [{}], Real Players: {}\nMin.: {}, Max.: {}", EnumName(tournament.state),
                  tournament.realPlayerCount, tournament.minPlayers, tournament.maxPlayers);
  // Its place stays when there is no time to tell, so that the buttons below don't move under the finger.
  timeLeft->Owner()->SetActive(true);
  timeLeft->text.clear();
  if (tournament.state == ChallengeState::RUNNING) timeLeft->text = "Time Left: " + tournament.TimeLeftStr();
  if (tournament.state == ChallengeState::ISSUED)
    timeLeft->text = "Matchmaking: " + tournament.MatchmakingTimeLeftStr();
}

// ---- The player

void GameSparksDebug::PostStars() {
  if (const auto stars = TypedNumber(*m_starsToPost)) Gateway()->PostToAllChallenges(*stars);
}

void GameSparksDebug::PostLevelAndCups() {
  const auto level = TypedNumber(*m_levelToPost), cups = TypedNumber(*m_cupsToPost);
  if (level && cups) Gateway()->PostToGlobalLeaderboard(*level, *cups, 0);
}

// ---- Challenges

void GameSparksDebug::AddTestUser(int index) {
  Gateway()->TesterJoinTournament(index < 0 ? TypedNumber(*m_testUserIndex).value_or(1) : index);
}

void GameSparksDebug::StartChallenge(ChallengeType type) {
  if (type == TOURNAMENT) StartTournament();
  if (type == CLAN_TASK) Gateway()->CreateClanTask(0, {});
  if (type == CLAN_TOURNAMENT || type == LINKED) Gateway()->JoinClanTournament();
}

// Requests arrive in their order, so the testers find the tournament that was joined.
void GameSparksDebug::StartTournament() {
  Gateway()->JoinTournament();
  const auto held = Gateway()->Tournament();
  const int places = held->id.empty() ? ChallengeData::MIN_PLAYERS : held->maxPlayers;
  for (int index = 1; index < places; index++) AddTestUser(index);
}

void GameSparksDebug::Kill(ChallengeType type) {
  const auto challenge = Gateway()->GetLocalChallengeData(type);
  if (!challenge) return;
  if (challenge->state == ChallengeState::EXPIRED || challenge->state == ChallengeState::COMPLETE)
    return Finish(type);
  if (challenge->state != ChallengeState::RUNNING) return;
  auto finish = [=, this] { Finish(type); };
  Gateway()->DebugEndChallenge(type, {*this, [=, this] { Gateway()->GetTournament({*this, finish}); }});
}

void GameSparksDebug::Finish(ChallengeType type) {
  if (type == TOURNAMENT) Gateway()->FinishTournament();
  if (type == CLAN_TASK) Gateway()->FinishClanTask();
  if (type == CLAN_TOURNAMENT || type == LINKED) Gateway()->FinishClanTournament();
}

// ---- The clan

void GameSparksDebug::DonateSelf() {
  constexpr int Lines = 50;
  auto donate = [](const ChatMessages& chat, bool) {
    for (auto& line : chat)
      if (line->type == ChatMessageType::ResourceRequest && Gateway()->IsPlayer(line->sourceId))
        return Gateway()->DebugForceDonate(line->targetId, line->id, {}, {}, 1);
  };
  Gateway()->GetClanChat(Lines, 0, {*this, donate});
}

}  // namespace
