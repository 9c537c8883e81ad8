// The ladder of continues within one level: each of the first three has a price and moves of its own.
#pragma once

class ExtraMovesCost {
 public:
  int cost = 10, moves = 1;      // of the next continue; these without a price list
  int consecutiveContinues = 0;  // bought in this level

  void Start();    // at the first offer of a level; later calls change nothing
  void Advance();  // one was bought

  // What comes with the next continue besides its moves. Without a price list: nothing.
  int ExtraScore() const;
  bool GivesStarBlaster() const { return listed && consecutiveContinues >= 1; }
  bool GivesRowBlaster() const { return listed && consecutiveContinues >= 2; }

 private:
  bool TakePrice();  // false: the list has none for this step, and the last one holds

  bool started = false, listed = false;
};
