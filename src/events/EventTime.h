// The time that a star tournament or a chase has left, as their buttons and windows show it.
#pragma once

#include <string>

// A clock of two digits each; whole days while the hours would need a third.
std::string EventTimeText(float seconds);
