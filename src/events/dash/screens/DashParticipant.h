// One lane of the track with its runner and its chest. The runner jogs on the spot, sprints to each new step
// while the lane blinks, stumbles when he is passed and jumps for joy at the finish; now and then an opponent
// pretends to be playing. All of it is drawn from clocks, so that a lane is right whenever its window opens.
#pragma once

#include "engine/Component.h"
#include "engine/Sprite.h"
#include "events/dash/DashLineUp.h"

class DashRewardIcon;
class FxLanguage;
class Image;
class ParticleSystem;

class DashParticipant final : public Component {
 public:
  struct Race {
    int total = 0;  // steps to the finish; 0: unknown
    bool claimDone = false;
    float pause = 0;  // seconds until the runners set off
  };
  // What a board has brought this racer.
  struct News {
    bool advanced = false, finished = false;
    int placesWon = 0;  // negative: lost
    float arrival = 0;  // seconds from now
  };

  News AddDataToPlayer(const DashLineUp::Racer& racer, const CharacterAvatarData& avatar, const Race& race);
  void SetQueueing();
  void StopPretending() { sincePretence = LongAgo; }

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  static constexpr float LongAgo = 1000;  // seconds

  void TakeLane(const DashLineUp::Racer& racer, const CharacterAvatarData& avatar);
  void MarkSteps();
  void ActivePlayerIndicator(const UserScore& entry);
  float StepsShown() const;
  float PlaceOf(float steps) const;  // along the lane
  bool IsRunning() const { return sinceStart >= 0 && sinceStart < runTime; }
  bool IsFinished() const { return total > 0 && done >= total; }
  void Arrive();
  void ShowPlace();
  void WriteLabel();
  void DrawRunner();
  void DrawFill();
  void DrawLabel();

  Ref<SceneObject> racerOb, waitingOb, ownMark, runner, speedLines, stepMarks, stepMark;
  Ref<SceneObject> startPosition, finishPosition, upperPosition, lowerPosition;
  Ref<Image> playerImage, disk;
  Ref<Image> trail, fillRect;    // the way he has come, in his colour; what blinks and pulses over it
  std::vector<SpriteRef> disks;  // by DashRewardIcon::ElementOf
  Ref<FxLanguage> positionText, playerTextInfo;
  Ref<ParticleSystem> dust, confetti;
  Ref<DashRewardIcon> playerReward;
  Color laneFlashingColor, activePlayerColor;
  float movementTimer = 0.5f;  // seconds for a step

  std::vector<SpriteRef> strides;
  std::string label;
  Color color;
  int racerNumber = 0;  // 0: the lane is free
  bool isMainPlayer = false, chestOpen = false;
  bool placeWaits = false;  // the chest changes when the runners have come to rest
  bool wasRunning = false, saysPlaying = false;
  int done = 0, total = 0, position = 0, placesWon = 0;
  float from = 0, runTime = 0;  // where the latest sprint began, in steps, and how long it takes
  float gait = 0;               // strides so far
  float sinceStart = LongAgo, sinceChange = LongAgo, sincePretence = LongAgo, sinceStumble = LongAgo;
};
