// The state of the whole game, which scenes, effects and the board read and write directly, as in
// `livesState.lives`. One record a subject, so that a change to one builds anew only those who use it.
#include "data/Level.h"
#include "data/state/HatTrickState.h"
#include "data/state/LevelState.h"
#include "data/state/LivesState.h"
#include "data/state/LooksState.h"
#include "data/state/MapState.h"
#include "data/state/ProgramState.h"
#include "data/state/ProgressState.h"
#include "data/state/SocialState.h"
#include "framework/PerGame.h"

HatTrickState hatTrickState;
LevelState levelState;
LivesState livesState;
LooksState looksState;
MapState mapState;
ProgramState programState;
ProgressState progressState;
SocialState socialState;

static const PerGame renewed[] = {PerGame(hatTrickState), PerGame(levelState), PerGame(livesState),
                                  PerGame(looksState),    PerGame(mapState),   PerGame(programState),
                                  PerGame(progressState), PerGame(socialState)};

bool LevelState::IsNewest() const {
  return currentLevel && currentLevel->num == progressState.worldLevelNum && !isLevelExtra &&
         !PlayingInTornament;
}
