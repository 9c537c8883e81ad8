// The opponents that a device adds to the board of a player tournament. Names and curves follow from the
// tournament's id, so all its players see the same ones. One asset, content/FakePlayerRules.xml.
#pragma once

#include "engine/Resources.h"
#include "engine/Tween.h"

class TournamentData;

class FakePlayer {
 public:
  FakePlayer(std::string name, Curve curve, const TournamentData& tournament)
      : m_name(std::move(name)), m_curve(std::move(curve)), tournament(&tournament) {}

  const std::string& Name() const { return m_name; }
  const std::string& Id() const { return m_id; }
  void SetId(std::string id) { m_id = std::move(id); }
  int GetScore(float tNormalized) const;  // 0 is the tournament's start, 1 its end
  int GetScore() const;                   // now

 private:
  std::string m_name, m_id;
  Curve m_curve;
  const TournamentData* tournament;  // which owns this player
};

class FakePlayerRules final : public DataAsset {
 public:
  static std::shared_ptr<const FakePlayerRules> Load(std::string_view path);
  void Bind(Fields& f) override;

  // Fewer when there are fewer names, none without a curve.
  std::vector<FakePlayer> GetFakePlayers(int count, const std::string& eventId,
                                         const TournamentData& tournament) const;
  void DebugCheckNameList() const {}

  std::vector<std::string> m_playerNames;
  std::vector<Curve> m_progressionCurves;
};
