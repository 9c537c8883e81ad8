// Sorts a list; equal elements keep their order. It is called like std::ranges::stable_sort, in whose place
// it stands: that one makes clang 19 warn from inside libstdc++ 12, at every use.
//   StableSort(rows, std::greater(), &Row::score);
#pragma once

#include <algorithm>
#include <functional>
#include <numeric>
#include <vector>

template <class T, class Before = std::ranges::less, class Key = std::identity>
void StableSort(std::vector<T>& list, Before before = {}, Key key = {}) {
  const auto precedes = [&](std::size_t a, std::size_t b) {
    return before(std::invoke(key, list[a]), std::invoke(key, list[b]));
  };
  std::vector<std::size_t> order(list.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(
      order, [&](std::size_t a, std::size_t b) { return precedes(a, b) || (a < b && !precedes(b, a)); });

  std::vector<T> sorted;
  sorted.reserve(list.size());
  for (std::size_t place : order) sorted.push_back(std::move(list[place]));
  std::ranges::move(sorted, list.begin());
}
