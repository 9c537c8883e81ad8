// What a developer has typed into a field, read as a whole number: digits with a sign and blanks around them.
// Anything else, and what is too large, is none.
#pragma once

#include <optional>
#include <sstream>

#include "engine/Widgets.h"

inline std::optional<int> TypedNumber(const InputField& field) {
  std::istringstream text(field.value);
  int number = 0;
  char rest = 0;
  if (!(text >> number) || text >> rest) return std::nullopt;
  return number;
}
