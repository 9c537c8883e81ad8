#include "board/autoplay/SampleLevels.h"

#include "board/Grid.h"
#include "data/LevelFile.h"
#include "data/state/LooksState.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "framework/Json.h"

std::vector<std::shared_ptr<Level>> ShippedLevels() {
  std::vector<std::shared_ptr<Level>> levels;
  int num = 0;
  for (int section = 1;; section++) {
    std::string path = LevelFile::SectionPath(LevelFile::SectionName(section));
    if (!Resources::Exists(path)) return levels;
    JsonValue file = JsonValue::Parse(TextAsset::Load(path)->text);
    for (auto& entry : file["DATA"].Items()) {
      auto level = std::make_shared<Level>();
      LevelFile::ReadTags(*level, entry);
      level->isLevelBonus = entry.Has("BONUS");
      if (!level->isLevelBonus) level->num = ++num;
      level->worldLevelId = level->num - 1;
      if (LevelFile::LoadParts(*level, entry["DATA"], looksState.levelDefaultHeight).empty())
        levels.push_back(level);
    }
  }
}

static std::string RandomCell(Random& chance, int colors) {
  auto color = [&] { return std::to_string(chance.Range(1, colors)); };
  // Half of a board is plain.
  if (chance.Chance(0.5f)) return color();
  static constexpr std::string_view kinds[] = {"6",  "7",  "8",  "9",  "j",  "jj", "c",  "i",  "l",  "t", "f",
                                               "fv", "b",  "bb", "p",  "d",  "d7", "d8", "k",  "m",  "s", "z",
                                               "+",  "cj", "lc", "cb", "li", "ib", "tj", "dc", "lm", "jb"};
  std::string kind(kinds[chance.Range(0, int(std::size(kinds)) - 1)]);
  if (kind == "s" || kind == "z" || (kind.back() >= '0' && kind.back() <= '9')) return kind;
  if (kind == "+") return color() + std::to_string(chance.Range(1, 9)) + (chance.Chance(0.5f) ? color() : "");
  std::string cell = kind + color();
  if (kind.find_first_of("bp") != kind.npos && chance.Chance(0.5f)) cell += color();
  return cell;
}

std::shared_ptr<Level> RandomLevel(std::uint64_t seed) {
  Random chance(seed * 31 + 7);
  auto level = std::make_shared<Level>();
  level->num = 20 + int(seed % 40);
  level->worldLevelId = level->num - 1;
  level->pot = chance.Range(10, 60);
  level->seed = DynamicSeed(chance.Range(0, 5));
  level->isLevelBonus = chance.Chance(0.1f);
  JsonValue parts = JsonValue::Array();
  for (int part = chance.Range(1, 3); part > 0; part--) {
    int width = chance.Range(1, 7), colors = chance.Range(1, 5);
    int height = chance.Chance(0.3f) ? chance.Range(11, 70) : 10;
    int top = height > 10 ? 3 : chance.Range(3, 8);
    Grid<std::string> map(width, height);
    for (int y = top; y < height; y++)
      for (int x = 0; x < width; x++)
        if (chance.Chance(0.9f)) map(x, y) = RandomCell(chance, colors);
    // Holes in the board's shape, and big bricks over what stood there.
    for (int holes = chance.Range(0, 4); holes > 0; holes--)
      if (width > 2) map(chance.Range(0, width - 1), chance.Range(0, height - 1)) = "x";
    static constexpr struct {
      std::string_view code;
      int w, h;
    } bigs[] = {{"g22", 2, 2},  {"g31", 3, 1},  {"g13", 1, 3}, {"g41", 4, 1}, {"g211", 2, 1},
                {"g122", 1, 2}, {"g219", 2, 1}, {"g21", 2, 1}, {"g129", 1, 2}};
    for (int count = chance.Range(0, 3); count > 0; count--) {
      auto big = bigs[chance.Range(0, int(std::size(bigs)) - 1)];
      if (big.w > width) continue;
      int x = chance.Range(0, width - big.w), y = chance.Range(std::min(top, height - big.h), height - big.h);
      bool free = true;
      for (int i = x; i < x + big.w; i++)
        for (int j = y; j < y + big.h; j++) {
          auto& cell = map(i, j);
          free &= cell.find_first_of("gx\"") == cell.npos;
        }
      if (!free) continue;
      for (int i = x; i < x + big.w; i++)
        for (int j = y; j < y + big.h; j++) map(i, j) = "\"";
      map(x, y) = big.code;
    }
    JsonValue rows = JsonValue::Array();
    for (int y = 0; y < height; y++) {
      JsonValue row = JsonValue::Array();
      for (int x = 0; x < width; x++) row.Add(map(x, y) == "\"" ? "" : map(x, y));
      rows.Add(row);
    }
    std::string next;
    for (int i = chance.Range(0, 12); i > 0; i--)
      next += chance.Chance(0.1f) ? "zcj9876mt"[chance.Range(0, 8)] : char('0' + chance.Range(1, colors));
    parts.Add(JsonValue::Object({{"CELLMAP", rows}, {"NEXT", next}, {"COLORS", chance.Range(1, 5)}}));
  }
  // Now and then nothing comes out that could be played.
  return LevelFile::LoadParts(*level, parts, 10).empty() ? level : RandomLevel(seed + 1'000'000);
}
