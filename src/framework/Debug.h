// Whether this is a build for debugging the game, in which outside services log more and run in their test
// modes. The developers' windows don't depend on it: see developer/DeveloperMode.h.
#pragma once

namespace Debug {
extern const bool isDebugBuild;
}
