#include "engine/Ref.h"

#include <mutex>
#include <vector>

namespace lives {

std::atomic<std::uint32_t> generations[Capacity];

namespace {
// Entries are taken and given back on any thread: promises and services live on pool threads too.
struct Free {
  std::mutex lock;
  std::vector<std::uint32_t> list;
  std::uint32_t next = 1;
};
Free& Pool() {
  static Free& pool = *new Free;  // outlives every static object that is tracked
  return pool;
}
}  // namespace

std::uint32_t Take() {
  Free& pool = Pool();
  std::lock_guard guard(pool.lock);
  if (!pool.list.empty()) {
    std::uint32_t index = pool.list.back();
    pool.list.pop_back();
    return index;
  }
  if (pool.next == Capacity) throw std::runtime_error("too many living objects");
  return pool.next++;
}

void End(std::uint32_t index) { generations[index].fetch_add(1, std::memory_order_release); }

void GiveBack(std::uint32_t index) {
  Free& pool = Pool();
  std::lock_guard guard(pool.lock);
  pool.list.push_back(index);
}

}  // namespace lives

const Tracked Always;
