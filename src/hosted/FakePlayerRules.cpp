#include "hosted/FakePlayerRules.h"

#include "hosted/ChallengeData.h"
#include "hosted/GameSparksExtensionMethods.h"

static const RegisterData<FakePlayerRules> type;

// A half goes to the even neighbour.
int FakePlayer::GetScore(float tNormalized) const {
  return int(std::lrint(m_curve.Evaluate(tNormalized) * tournament->fakeScoreScale));
}

int FakePlayer::GetScore() const { return GetScore(tournament->NormalizedTime()); }

std::shared_ptr<const FakePlayerRules> FakePlayerRules::Load(std::string_view path) {
  return LoadData<FakePlayerRules>(path);
}

void FakePlayerRules::Bind(Fields& f) {
  f("m_playerNames", m_playerNames)("m_progressionCurves", m_progressionCurves);
}

std::vector<FakePlayer> FakePlayerRules::GetFakePlayers(int count, const std::string& eventId,
                                                        const TournamentData& tournament) const {
  if (m_progressionCurves.empty()) return {};
  const std::int32_t seed = eventId.empty() ? 0 : GameSparksExtensionMethods::Hash(eventId);
  Random curves{std::uint32_t(seed)};
  std::vector<std::string> names = m_playerNames;
  GameSparksExtensionMethods::Shuffle(names, seed);

  std::vector<FakePlayer> players;
  for (const std::string& name : names)
    if (int(players.size()) < count) players.emplace_back(name, curves.Pick(m_progressionCurves), tournament);
  return players;
}
