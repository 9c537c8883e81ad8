// A set of enumerators, each taken as the bits of its number: one counts as set when all its bits are. So 0
// is always set.
#pragma once

#include "engine/Enum.h"

template <class Enumeration>
class EnumMask {
 public:
  EnumMask() = default;
  explicit EnumMask(Enumeration flag) { Set(flag); }

  Enumeration Clear() { return Enumeration(_mask = clearAll); }
  Enumeration Clear(Enumeration value) { return Enumeration(_mask &= setAll & ~int(value)); }
  Enumeration Set() { return Enumeration(_mask = setAll); }
  Enumeration Set(Enumeration value) { return Enumeration(_mask |= int(value)); }
  bool IsSet(Enumeration value) const { return (int(value) & _mask) == int(value); }
  Enumeration State() const { return Enumeration(_mask); }

  static constexpr int clearAll = 0;
  static constexpr int setAll = [] {
    int all = 0;
    for (auto& entry : EnumEntries<Enumeration>()) all |= int(entry.value);
    return all;
  }();

 private:
  int _mask = 0;
};
