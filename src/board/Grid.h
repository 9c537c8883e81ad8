// A table of cells, addressed by column and row.
#pragma once

#include <vector>

template <class T>
class Grid {
 public:
  Grid() = default;
  Grid(int w, int h, const T& value = {}) : w(w), h(h), cells(std::size_t(w * h), value) {}

  int Width() const { return w; }
  int Height() const { return h; }
  bool Has(int x, int y) const { return x >= 0 && x < w && y >= 0 && y < h; }
  decltype(auto) operator()(int x, int y) { return cells[std::size_t(y * w + x)]; }
  decltype(auto) operator()(int x, int y) const { return cells[std::size_t(y * w + x)]; }
  void Fill(const T& value) { cells.assign(cells.size(), value); }
  auto begin() { return cells.begin(); }  // row by row
  auto end() { return cells.end(); }
  auto begin() const { return cells.begin(); }
  auto end() const { return cells.end(); }

 private:
  int w = 0, h = 0;
  std::vector<T> cells;
};
