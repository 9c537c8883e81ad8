/*
 * Fixes the debug flag at compile time from PLOK_DEBUG.
 */
#include "framework/Debug.h"

const bool Debug::isDebugBuild = PLOK_DEBUG;
