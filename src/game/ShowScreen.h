// A look at any screen or piece of content/ by itself, for tools and tests.
#pragma once

#include <string>

// False: there is no such file. What waits out of sight to be shown is shown. Map and game are those of a
// player who has just come to `level`.
bool ShowScreen(const std::string& path, int level = 5);

// Plays one level at once, without the way there: by its number on the map, or the first one of a level file.
bool ShowLevel(const std::string& numberOrFile);
