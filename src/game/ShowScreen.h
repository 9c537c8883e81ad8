// A look at any screen or piece of content/ by itself, for tools and tests.
#pragma once

#include <string>

// False: there is no such file. What waits out of sight to be shown is shown.
bool ShowScreen(const std::string& path);
