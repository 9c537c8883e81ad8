// The time that a star tournament has left, as its button and its board show it.
#pragma once

#include <string>

// A clock of two digits each; whole days while the hours would need a third.
std::string TournamentTimeText(float seconds);
