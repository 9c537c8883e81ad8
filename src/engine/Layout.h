// Places children: in a row, a column or a grid. Runs before drawing; Rebuild does it at once.
// Content files: <row>, <column> and <grid> are objects with this component.
#pragma once

#include "engine/Component.h"

enum class LayoutKind { ROW, COLUMN, GRID };

class LayoutGroup final : public Component {
 public:
  LayoutKind kind = LayoutKind::COLUMN;
  Vec2 spacing;
  Area padding;             // left bottom right top
  Vec2 align{0.5f, 0.5f};   // of the children in the free space; 0 0 is the lower left
  Vec2 cell{0, 0};          // GRID: size of a cell; 0: the first child's
  int columns = 0;          // GRID: 0: as many as fit
  bool fitSize = false;     // the own rectangle takes the size of its content
  bool expand = false;      // children share the free space across the direction

  void Rebuild();
  Vec2 ContentSize() const;
  void Bind(Fields& f) override;
};
