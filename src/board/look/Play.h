// A sound of the board: Play(&Sounds::Play_Game_Hit). Nothing where there are no sounds.
#pragma once

#include "fx/Sounds.h"

inline void Play(void (Sounds::*sound)()) {
  if (Sounds::Instance) ((*Sounds::Instance).*sound)();
}
