#include "data/LevelFile.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "data/LessonBook.h"
#include "framework/Json.h"

std::string LevelFault::Place(std::string_view file) const {
  std::string place(file);
  const char* separator = ": ";
  auto add = [&](const char* name, int number) {
    if (number > 0) place += fmt::format("{}{} {}", separator, name, number), separator = ", ";
  };
  add("level", entry);
  add("part", part);
  add("row", row);
  add("column", column);
  return place + ": " + what;
}

namespace LevelFile {
namespace {

constexpr int MaxMoves = 9999;  // what the counter shows and the board can add to

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool Has(const std::string& text, char letter) { return text.find(letter) != text.npos; }

// A number's decimal digits from the last to the first; none for 0 and below.
template <class F>
void EachDigit(int number, F&& use) {
  for (; number > 0; number /= 10) use(number % 10);
}

struct BigBrick {
  int columns = 2, rows = 1;
};
BigBrick SizeOfBigBrick(int digits) {
  switch (digits > 99 ? digits / 10 : digits) {
    case 12: return {1, 2};
    case 13: return {1, 3};
    case 22: return {2, 2};
    case 31: return {3, 1};
    case 41: return {4, 1};
    default: return {2, 1};
  }
}

// Why nothing could ever clear the brick of this code; empty when something can.
std::string FaultOfBrick(const CellMap& cell) {
  const std::string& letters = cell.alphas;
  const int digits = cell.digits;
  if (!cell.isActive || cell.IsEmpty()) return {};
  if (Has(letters, 'g'))
    return digits <= 999 ? "" : "a big brick has its columns, its rows and at most one colour";

  bool hasZero = false, hasColour = false;
  EachDigit(digits, [&](int d) { hasZero |= d == 0, hasColour |= d >= 1 && d <= 4; });
  if (Has(letters, 'd'))
    return (digits >= 1 && digits <= 5) || digits == 7 || digits == 8
               ? ""
               : "a balloon is of colour 1 to 5, 7 or 8";
  if (Has(letters, 'm') || Has(letters, 'z') || Has(letters, 'k') || Has(letters, 't') || Has(letters, 'f'))
    return {};
  if (Has(letters, 's'))
    return hasColour ? "" : "a simon brick stands alone (\"s\") or names its colours 1 to 4";
  if (hasZero) return "a layer or inner brick of colour 0 can't be cleared";
  if (Has(letters, 'b') || Has(letters, 'p') || digits > 0) return {};
  if (Has(letters, 'j') || Has(letters, 'c') || Has(letters, 'i')) return {};
  return "nothing can clear this brick";
}

std::string FaultOfCellText(std::string_view text, const CellMap& cell) {
  auto number = std::find_if(text.begin(), text.end(), IsDigit);
  if (cell.isActive && cell.digits == 0 && number != text.end()) {
    std::string_view rest = text.substr(std::size_t(number - text.begin()));
    if (std::any_of(rest.begin(), rest.end(), [](char c) { return !IsDigit(c) && c != ' '; }))
      return "letters stand before the number, not after it";
    if (rest.find_first_not_of("0 ") != rest.npos) return "the number is too long";
  }
  return FaultOfBrick(cell);
}

class PartReader {
 public:
  PartReader(std::vector<LevelFault>& faults, int number) : faults(faults), number(number) {}

  // None when the rows make no board; other faults are only reported.
  std::shared_ptr<LevelData> Read(const JsonValue& entry, int defaultHeight) {
    auto part = std::make_shared<LevelData>();
    auto rows = entry["CELLMAP"].Items();
    part->width = rows.empty() ? 0 : int(rows[0].Size());
    if (rows.empty())
      Fault(0, 0, "there are no rows");
    else if (part->width < 1 || part->width > MaxColumns)
      Fault(1, 0, fmt::format("{} columns, where 1 to {} fit", part->width, MaxColumns));
    for (std::size_t r = 0; r < rows.size(); r++)
      if (int(rows[r].Size()) != part->width || !rows[r].IsArray())
        Fault(int(r) + 1, 0,
              fmt::format("{} cells, where the first row has {}", rows[r].Size(), part->width));
    if (failed) return nullptr;

    const int filler = std::max(0, defaultHeight - int(rows.size()));
    part->height = int(rows.size()) + filler;
    part->cellMap = CellGrid(part->width, part->height);
    for (int r = 0; r < int(rows.size()); r++)
      for (int c = 0; c < part->width; c++) {
        const std::string text = rows[std::size_t(r)][c].Text();
        CellMap& cell = part->cellMap(c, filler + r) = ReadCell(text);
        if (auto why = FaultOfCellText(text, cell); !why.empty())
          Fault(r + 1, c + 1, fmt::format("\"{}\": {}", text, why));
      }

    part->next = entry["NEXT"].Text();
    for (char& c : part->next)
      if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    part->minColors = entry["COLORS"].FloatInt(1);
    CheckNext(part->next);
    CheckGrid(*part, filler);
    return part;
  }

 private:
  void Fault(int row, int column, std::string what) {
    faults.push_back({0, number, row, column, std::move(what)});
    failed = true;
  }

  void CheckNext(const std::string& next) {
    for (char c : next) {
      CellMap brick;
      if (IsDigit(c))
        brick.digits = c - '0';
      else
        brick.alphas = c;
      if (c == 'g' || !FaultOfBrick(brick).empty())
        Fault(0, 0, fmt::format("NEXT: no brick \"{}\" can be thrown", c));
    }
  }

  // What depends on several cells: big bricks, room to throw, something to clear.
  void CheckGrid(const LevelData& part, int filler) {
    bool bricks = false, room = false;
    for (int x = 0; x < part.width; x++) {
      bool top = true;
      for (int y = 0; y < part.height; y++) {
        const CellMap& cell = part.cellMap(x, y);
        if (!cell.isActive) continue;
        room |= top && cell.IsEmpty();
        top = false;
        bricks |= !cell.IsEmpty();
        if (Has(cell.alphas, 'g')) CheckBigBrick(part, x, y, filler);
      }
    }
    if (!bricks)
      Fault(0, 0, "there is nothing to clear");
    else if (!room)
      Fault(0, 0, "every column is full to the top");
  }

  void CheckBigBrick(const LevelData& part, int x, int y, int filler) {
    const BigBrick size = SizeOfBigBrick(part.cellMap(x, y).digits);
    auto fault = [&](const char* what) { Fault(y - filler + 1, x + 1, what); };
    if (x + size.columns > part.width || y + size.rows > part.height)
      return fault("the big brick reaches over the edge; its code stands in its top left cell");
    for (int dx = 0; dx < size.columns; dx++)
      for (int dy = 0; dy < size.rows; dy++)
        if (const CellMap& under = part.cellMap(x + dx, y + dy);
            (dx || dy) && !(under.isActive && under.IsEmpty()))
          return fault("the cells that a big brick covers are left empty");
  }

  std::vector<LevelFault>& faults;
  int number;
  bool failed = false;
};

// Each further part of a level has the next lesson.
std::string MisfitOfLesson(const Level& level, int number, const LevelData& part) {
  auto book = level.tutorial > 0 ? LoadData<LessonBook>("Lessons") : nullptr;
  if (!book) return {};
  auto lesson = std::ranges::find(book->lesson, level.tutorial + number - 1, &Lesson::id);
  return lesson == book->lesson.end() ? std::string() : lesson->Misfit(part);
}

// Counts the part's colours and gives its bricks.
int AnalysePart(LevelData& part, bool bonus) {
  auto& count = part.colorCount;
  int total = 0;
  for (int x = 0; x < part.width; x++)
    for (int y = 0; y < part.height; y++) {
      const CellMap& cell = part.cellMap(x, y);
      const std::string& letters = cell.alphas;
      if (!cell.isActive || (bonus && Has(letters, 'z'))) continue;
      if (Has(letters, 'g')) {
        const bool coloured = cell.digits >= 100;
        const int size = coloured ? cell.digits / 10 : cell.digits;
        const int cells = size * (size % 10) / 10;
        total += cells;
        count[coloured ? std::size_t(cell.digits % 10) : 8] += cells;
      } else if (cell.digits >= 1) {
        EachDigit(cell.digits, [&](int d) {
          total++;
          if (!Has(letters, 'm') && !(d == 8 && Has(letters, 'd'))) count[std::size_t(d)]++;
        });
      } else if (!letters.empty() && !Has(letters, 'i')) {
        total++;
      }
    }

  for (char c : part.next)
    if (IsDigit(c)) count[std::size_t(c - '0')] = std::max(count[std::size_t(c - '0')], 1);
  auto present = std::count_if(count.begin() + 1, count.begin() + 6, [](int n) { return n > 0; });
  for (std::size_t c = 1; c <= 5 && present < part.minColors; c++)
    if (count[c] == 0) count[c] = 1, present++;
  for (std::size_t c = 1; c <= 5; c++)
    if (count[c] > 0) part.colorString += char('0' + c);
  return total;
}

}  // namespace

std::string SectionName(int num) { return fmt::format("Section_{:03}", num); }
std::string SectionPath(std::string_view name) { return fmt::format("Files/{}", name); }

void ReadTags(Level& level, const JsonValue& entry) {
  level.pot = entry["POT"].FloatInt(level.pot);
  if (entry.Has("HARD")) level.hard = true;
  if (entry.Has("SEED"))
    level.seed = DynamicSeed(
        std::clamp(entry["SEED"].FloatInt(int(level.seed)), int(DynamicSeed::ABC), int(DynamicSeed::DCBA)));
  level.difficulty = entry["DF"].FloatInt(level.difficulty);
  level.tutorial = entry["TUTORIAL"].FloatInt(0);
  level.alternateColor = entry["ALT"].FloatInt(0);
}

CellMap ReadCell(std::string_view text) {
  CellMap cell;
  for (std::size_t i = 0; i < text.size(); i++) {
    const char c = text[i];
    if (IsDigit(c)) {
      std::string_view number = text.substr(i);
      number = number.substr(0, number.find_last_not_of(' ') + 1);
      int digits = 0;
      auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), digits);
      cell.digits = error == std::errc() && end == number.data() + number.size() ? digits : 0;
      break;
    }
    if (c == 'x') {
      cell.isActive = false;
      break;
    }
    if (c == ' ') continue;
    if (c == 'i')
      cell.alphas += "iii";  // ice always starts triple
    else
      cell.alphas += c;
    if (c == 'm') cell.digits = 3;
  }
  if (cell.alphas == "s") cell.digits = 1234;
  return cell;
}

std::vector<LevelFault> LoadParts(Level& level, const JsonValue& parts, int defaultHeight) {
  std::vector<LevelFault> faults;
  if (level.pot < 1 || level.pot > MaxMoves)
    faults.push_back({.what = fmt::format("POT: {} moves, where 1 to {} are possible", level.pot, MaxMoves)});
  if (parts.Items().empty()) faults.push_back({.what = "there is no board in DATA"});

  std::vector<std::shared_ptr<LevelData>> data;
  int bricks = level.pot;
  bool simon = false;
  int number = 0;
  for (auto& entry : parts.Items()) {
    auto part = PartReader(faults, ++number).Read(entry, defaultHeight);
    if (!faults.empty()) continue;  // only more of them are of interest
    bricks += AnalysePart(*part, level.isLevelBonus);
    if (part->colorString.empty())
      faults.push_back(
          {.part = number, .what = "no colour for the next bricks: name some in NEXT or COLORS"});
    for (int x = 0; x < part->width; x++)
      for (int y = 0; y < part->height; y++) simon |= part->cellMap(x, y).alphas == "s";
    if (auto misfit = MisfitOfLesson(level, number, *part); !misfit.empty())
      faults.push_back({.part = number, .what = "TUTORIAL: " + misfit});
    data.push_back(std::move(part));
  }
  if (!faults.empty()) return faults;

  level.data = std::move(data);
  level.bricksForMinimumScore = bricks;
  if (simon) level.simonColorsNeeded = true, level.alternateColor = 0;
  level.loaded = true;
  return faults;
}

std::vector<LevelFault> Check(const JsonValue& file, bool wholeSection) {
  std::vector<LevelFault> faults;
  int entryNumber = 0, normal = 0, bonus = 0;
  for (auto& entry : file["DATA"].Items()) {
    entryNumber++;
    Level level;
    level.isLevelBonus = entry.Has("BONUS");
    ++(level.isLevelBonus ? bonus : normal);
    ReadTags(level, entry);
    if (!wholeSection && !entry.Has("DATA")) continue;
    for (auto& fault : LoadParts(level, entry["DATA"], 10)) {
      fault.entry = entryNumber;
      faults.push_back(std::move(fault));
    }
  }
  if (!wholeSection) return faults;
  if (normal != LevelsPerSection)
    faults.push_back(
        {.what = fmt::format("{} normal levels, where a section has {}", normal, LevelsPerSection)});
  if (bonus > 1) faults.push_back({.what = fmt::format("{} bonus levels, where a section has one", bonus)});
  return faults;
}

}  // namespace LevelFile
