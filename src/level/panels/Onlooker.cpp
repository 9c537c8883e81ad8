#include "level/panels/Onlooker.h"

#include "board/GameControl.h"
#include "engine/Time.h"
#include "fx/SwingFx.h"
#include "level/Plokie.h"

static const Register<Onlooker> type;

namespace {
constexpr float Lingers = 0.9f;                       // seconds after the landing
constexpr float EyeSpeed = 8, DuckSpeed = 5;          // a second
constexpr float PupilReach = 0.036f, LeanAngle = 12;  // units, degrees

}  // namespace

void Onlooker::Bind(Fields& f) { f("body", body)("pupils", pupils); }

void Onlooker::OnUpdate() {
  const Ref<GameControl> board(GameControl::Instance);
  if (!board) return;
  const float dt = Time::Delta();
  interest = std::max(interest - dt, 0.0f);
  for (auto& brick : board->Bricks())
    if (brick && brick->dropFromPot) {
      throwSeen = MoveTowards(Vec2(), brick->Owner()->WorldPosition() - Owner()->WorldPosition(), 1);
      interest = Lingers;
    }
  gaze = MoveTowards(gaze, interest > 0 ? throwSeen : Vec2(), EyeSpeed * dt);
  pupils->position = gaze * PupilReach;
  body->angle = -gaze.x * LeanAngle;

  const bool speaks = Plokie::Instance && Plokie::Instance->plokieInOut->moveState != MoveState::CLOSED;
  const bool away = speaks || board->gameState == GameState::LEVEL_COMPLETED || board->Bricks().empty();
  presence = Clamp01(presence + (away ? -dt : dt) * DuckSpeed);
  body->scale = {presence, presence};
}
