// What the map still has to show: a level or a reward leaves it here, and the map clears it when it has been
// seen. Main thread only.
#pragma once

struct MapState {
  bool advanceLevel = false, advanceLevelExtra = false;
  int addStarsToLevel = 0;
  int flyingHearts = 0, flyingCoins = 0;
  bool firstTimePlayPlokieIntro = false;
  int plokieUnlockedBooster = 0;  // 1 row, 2 star, 3 column
};

extern MapState mapState;
