// The calls that led here. Taking them is cheap, on any thread; their names are looked up when they are
// wanted.
#pragma once

#include <string>
#include <vector>

class StackTrace {
 public:
  static StackTrace Here();
  std::string Text() const;  // a line "at Function()" for each, the innermost first; main thread

 private:
  std::vector<void*> frames;
};
