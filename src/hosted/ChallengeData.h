// One challenge of the hosted backend as the device holds it: its board, its state and its timers. The
// gateway updates the records it holds in place; screens share them. Moments are milliseconds since 1970 UTC
// by the server's clock, spans are milliseconds.
#pragma once

#include "hosted/ChallengeType.h"
#include "hosted/FakePlayerRules.h"
#include "hosted/IGatewayContext.h"

class ChallengeData {
 public:
  static constexpr int MIN_PLAYERS = 2, MAX_PLAYERS = 50;
  static constexpr const char* UP_TO_DATE = "UP_TO_DATE";

  explicit ChallengeData(Ref<IGatewayContext> gateway = {}) : gateway(gateway) {}
  ChallengeData(const ChallengeData&) = delete;
  virtual ~ChallengeData() = default;

  virtual void Reset();
  virtual void Refresh();  // rank and score from the board
  virtual int GetMatchmakingPower() const { return 0; }
  virtual void Parse(const GSData& data);
  static ChallengeState StringToState(std::string_view text);
  void PreAddPoints(int points);  // shows them before the backend has them

  std::int64_t TimeLeft() const { return endDate - ServerTime(); }
  std::string TimeLeftStr() const;
  std::int64_t TimeElapsed() const { return ServerTime() - startDate; }
  bool HasFinished() const { return state == ChallengeState::COMPLETE || TimeLeft() <= 0; }
  std::int64_t MatchmakingTimeLeft() const;
  std::string MatchmakingTimeLeftStr() const;
  bool HasMatchmakingFinished() const { return MatchmakingTimeLeft() <= 0; }
  bool HasTournament() const;
  bool IsVisible() const;
  bool IsRunning() const { return !id.empty() && state == ChallengeState::RUNNING; }
  bool IsReadyToStart() const;

  std::string id;              // empty: no challenge
  std::string postAsId;        // of a clan tournament: the member on whose row the clan's points are booked
  std::int64_t lastEvent = 0;  // sent back with a read, so that the backend can say that nothing is new
  int pushes = 0;              // counts the pushed messages about it
  int rank = -1;               // from 1; below that the player has no row
  int score = 0;               // of a clan task: the clan's
  int minPlayers = MIN_PLAYERS, maxPlayers = MAX_PLAYERS;
  int realPlayerCount = 0;
  float matchmakingHours = 12, expiresHours = 18;
  ChallengeState state = ChallengeState::NONE;
  std::int64_t startDate = 0, endDate = 0;
  LeaderboardRows leaderboard;

 protected:
  std::int64_t ServerTime() const;
  bool CanRead(const GSData& data) const;
  virtual int ScoreOnBoard() const;

  Ref<IGatewayContext> gateway;
};

// The player's own tournament, whose end decides about the league.
class TournamentData final : public ChallengeData {
 public:
  static constexpr int FAKE_COUNT = 5;
  using ChallengeData::ChallengeData;

  void Refresh() override;
  int GetMatchmakingPower() const override { return lastScore; }
  void Parse(const GSData& data) override;
  int PoolIndex() const;         // not in use
  float NormalizedTime() const;  // 0 to 1; stands still from a forced end on

  int lastScore = 0;
  std::vector<FakePlayer> fakePlayerArray;
  bool hasBeenForceEnded = false;
  std::int64_t endedAt = 0;
  float durationHours = 48;
  int poolSize = 100, poolCount = 2;
  int fakePlayers = FAKE_COUNT;
  float fakeScoreScale = 1;

 private:
  std::string fakesOf;  // the id that they were drawn for
};

// The members of a clan collect points towards a target.
class ClanTaskData final : public ChallengeData {
 public:
  static constexpr int SCORE_TO_WIN = 250;
  using ChallengeData::ChallengeData;

  void Reset() override;
  void Refresh() override;  // has a task that reached its target finished
  void Parse(const GSData& data) override;

  int scoreToWin = SCORE_TO_WIN;
  std::string taskType = "NONE";
  std::vector<std::string> members;  // who was in the clan when it began

 private:
  int ScoreOnBoard() const override;
};

// Clans against each other: every row is a clan.
class ClanTournamentData final : public ChallengeData {
 public:
  using ChallengeData::ChallengeData;

  int GetMatchmakingPower() const override;
  void Parse(const GSData& data) override;
};

// The members' own board inside a clan tournament; its sum is the clan's score there.
class LinkedTournamentData final : public ChallengeData {
 public:
  using ChallengeData::ChallengeData;

  void Parse(const GSData& data) override;

  std::vector<std::string> members;
};
