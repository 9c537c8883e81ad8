// The hat trick: levels won in a row bring blasters to the next one. The main manager counts them.
// Main thread only.
#pragma once

struct HatTrickState {
  bool hatTrickSeen = false;
  int hatTrickItems = 0;             // 0 to 3
  int hatTrickEnabledSegments = 10;  // 10: all
};

extern HatTrickState hatTrickState;
