// Whether a purchase is under way: while it is, the store's popups outlive a scene change, and no other player
// takes over.
#pragma once

struct Purchasing {
  static inline bool purchasing = false;
};
