// Places children: in a row, a column or a grid, in sibling order, inactive ones left out. Runs before
// drawing, after animators and tweens; Rebuild does it at once. Content files: <row>, <column> and <grid> are
// objects with this.
#pragma once

#include "engine/Component.h"

enum class LayoutKind { ROW, COLUMN, GRID };

class LayoutGroup final : public Component {
 public:
  LayoutKind kind = LayoutKind::COLUMN;
  Vec2 spacing;
  Area padding;            // left bottom right top
  Vec2 align{0.5f, 0.5f};  // of the children in the free space; 0 0 is the lower left
  Vec2 cell{0, 0};         // GRID: size of a cell; 0: the first child's
  int columns = 0;         // GRID: 0: as many as fit
  bool fitSize = false;    // the own rectangle takes the size of its content
  bool expand = false;     // children fill the width of a column, the height of a row, the cells of a grid

  LayoutGroup() { role = Role::LIST; }
  void Rebuild();            // groups below it first
  Vec2 ContentSize() const;  // with the padding
  void OnEnable() override;
  void Bind(Fields& f) override;

 private:
  template <class F>
  void EachChild(F&& visit) const;
  int ColumnCount(Vec2 cellSize) const;
  Vec2 CellSize() const;
  int Count() const;
};
