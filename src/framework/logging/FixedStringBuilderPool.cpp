/*
 * Lends out seven reusable strings, with one atomic flag per slot in place of a lock.
 */
#include "framework/logging/FixedStringBuilderPool.h"

#include <array>
#include <atomic>

namespace {

constexpr std::size_t FirstCapacity = 500, LargestKept = 5000;

struct Slot {
  Slot() { builder.reserve(FirstCapacity); }
  std::atomic<bool> lent = false;
  std::string builder;
};

auto& Slots() {
  static auto& slots = *new std::array<Slot, 7>;  // threads may log while the process ends
  return slots;
}

}  // namespace

std::string& FixedStringBuilderPool::Get(int& slot) {
  static std::atomic<unsigned> counter = 0;
  // Moves round the slots until exchange finds one that was free; the same step claims it, so two
  // threads can't get the same builder.
  do {
    slot = int(counter++ % Slots().size());
  } while (Slots()[slot].lent.exchange(true));
  return Slots()[slot].builder;
}

void FixedStringBuilderPool::Return(int slot) {
  auto& [lent, builder] = Slots().at(slot);
  builder.clear();
  if (builder.capacity() > LargestKept) {
    builder.shrink_to_fit();
    builder.reserve(LargestKept);
  }
  // Must come last: from here another thread may take the builder, which has to be empty by then.
  lent = false;
}
