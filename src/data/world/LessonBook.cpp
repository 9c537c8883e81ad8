#include "data/LessonBook.h"

#include "data/Level.h"

static const RegisterData<LessonBook> type;

void LessonDrop::Bind(Fields& f) { f("column", column)("color", color); }

void LessonStep::Bind(Fields& f) {
  f("overlay", overlay)("lift", lift)("drop", drop)("call", call)("bubble", bubble)("stays", stays);
  f("tap", tap)("icon", icon)("head", head)("info", info)("shape", shape)("hand", hand);
  f("ring", ring)("column", column)("wave", wave)("waitFor", waitFor)("pause", pause);
}

void Lesson::Bind(Fields& f) { f("id", id)("lastLevel", lastLevel)("news", news)("step", step); }

std::string Lesson::Misfit(const LevelData& part) const {
  auto takesABrick = [&](int x) {
    if (x < 0 || x >= part.width) return false;
    for (int y = 0; y < part.height; y++)
      if (part.cellMap(x, y).isActive) return part.cellMap(x, y).IsEmpty();
    return false;
  };
  for (auto& one : step) {
    std::vector<int> columns;
    if (one.column >= 0) columns.push_back(one.column);
    for (auto& drop : one.drop) columns.push_back(drop.column);
    for (int x : columns)
      if (!takesABrick(x)) return fmt::format("lesson {} needs room in column {}", id, x + 1);
  }
  return {};
}
