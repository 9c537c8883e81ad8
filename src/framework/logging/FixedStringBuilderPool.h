// A few texts to build very long lines in, lent without a lock. Any thread; while all are lent, a borrower
// spins.
#pragma once

#include <string>

class FixedStringBuilderPool {
 public:
  static std::string& Get(int& slot);  // empty
  static void Return(int slot);        // a builder that has grown large gives its memory up
};
