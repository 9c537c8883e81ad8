// The league that the popup UILeagueHelp is to explain. Without this it explains the hosted backend's.
#pragma once

#include <array>
#include <string>

#include "engine/Sprite.h"

struct LeagueHelpOpening {
  std::string nameKey;
  SpriteRef trophy;
  Color tint = Color::Hex(0xFFFFFF);
  std::array<int, 3> coins{};  // of the first places
  bool leadsUp = true, leadsDown = true;
};
