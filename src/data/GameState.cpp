#include "data/GameState.h"

#include "framework/PerGame.h"

MainManagerState mainState;
static const PerGame renewed(mainState);
