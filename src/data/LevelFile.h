// How a section file becomes levels, and what no board could play. A file is {"DATA": [level, …]}; a level's
// entry holds its tags (POT, HARD, SEED, DF, TUTORIAL, ALT, BONUS) and in its own "DATA" its parts:
//   {"CELLMAP": [["", "1", "j3"], …], "NEXT": "123", "COLORS": 3}
// Rows run from the top; a part lower than the screen gets empty rows above. A cell is letters, then one
// number.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/Level.h"

class JsonValue;

// Something that the board could not play. Counts from 1, as a person does; 0: the whole of it.
struct LevelFault {
  int entry = 0, part = 0, row = 0, column = 0;
  std::string what;
  std::string Place(std::string_view file) const;  // "Section_002: level 7, part 1, row 3, column 2: …"
};

namespace LevelFile {

inline constexpr int MaxColumns = 7;

std::string SectionName(int num);                // "Section_001"
std::string SectionPath(std::string_view name);  // the resource

void ReadTags(Level& level, const JsonValue& entry);
CellMap ReadCell(std::string_view text);

// Gives the level its parts, with the colours of each and the brick count that its stars depend on. What the
// board could not play is answered, and leaves the level as it was: not `loaded`, or with the parts it had.
std::vector<LevelFault> LoadParts(Level& level, const JsonValue& parts, int defaultHeight);

// Everything wrong in a file of levels. A whole section also has its number of levels; a downloaded file
// replaces single levels, some of them without a board of their own.
std::vector<LevelFault> Check(const JsonValue& file, bool wholeSection = true);

}  // namespace LevelFile
