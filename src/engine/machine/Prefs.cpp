// The store is a journal. Each frame that set something adds its lines and a closing line with their sum, in
// one write; reading takes only closed groups, so a frame's settings are there together or not at all. When
// the journal has grown far beyond what it holds, it is written anew.
//
//   i coins 25
//   s name Plokie
//   - oldKey
//   = 5f0c3a91
#include "engine/Prefs.h"

#include <fmt/format.h>

#include <charconv>
#include <variant>

#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace {

using Value = std::variant<int, float, std::string>;

// Keys and texts are one word of a line.
std::string Escape(std::string_view text) {
  std::string out;
  out.reserve(text.size());
  for (char c : text) {
    if (c == '\\')
      out += "\\\\";
    else if (c == '\n')
      out += "\\n";
    else if (c == ' ')
      out += "\\_";
    else if (c == '\0')
      out += "\\0";
    else
      out += c;
  }
  return out;
}

std::string Unescape(std::string_view text) {
  std::string out;
  out.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); i++) {
    if (text[i] != '\\' || i + 1 == text.size()) {
      out += text[i];
      continue;
    }
    char c = text[++i];
    out += c == 'n' ? '\n' : c == '_' ? ' ' : c == '0' ? '\0' : c;
  }
  return out;
}

std::uint32_t Sum(std::string_view bytes) {
  std::uint32_t sum = 2166136261u;
  for (char c : bytes) sum = (sum ^ std::uint8_t(c)) * 16777619u;
  return sum;
}

struct Hash {
  using is_transparent = void;
  std::size_t operator()(std::string_view key) const { return std::hash<std::string_view>()(key); }
};

class Store {
 public:
  Store() : file(Files::DataFolder() + "/settings") {
    Files::RemoveUnfinished(Files::DataFolder());
    Load();
    Engine::Get().On(Engine::Phase::FRAME_END, "saving settings", [this] { Save(); });
    Engine::Get().On(Engine::Phase::SHUTDOWN, "saving settings", [this] {
      if (unsaved) Rewrite();
      Save();
    });
  }

  const Value* Find(std::string_view key) const {
    auto it = values.find(key);
    return it == values.end() ? nullptr : &it->second;
  }

  template <class T>
  void Set(std::string_view key, T value) {
    auto it = values.find(key);
    if (it == values.end())
      it = values.emplace(std::string(key), Value()).first;
    else if (auto old = std::get_if<T>(&it->second); old && *old == value)
      return;
    it->second = std::move(value);
    Line(group, it->first, it->second);
  }

  void Delete(std::string_view key) {
    auto it = values.find(key);
    if (it == values.end()) return;
    group += fmt::format("- {}\n", Escape(key));
    values.erase(it);
  }

  void DeleteAll() {
    values.clear();
    group = "--\n";
  }

  void Save() {
    if (group.empty()) return;
    Close(group);
    // What a failed write left behind would spoil the next group, so then all is written anew.
    if (unsaved || length + group.size() > LongJournal + 4 * contents) return Rewrite();
    if (Files::Append(file, group))
      length += group.size();
    else
      unsaved = true;
    group.clear();
  }

  bool Flush() {
    if (unsaved) Rewrite();
    Save();
    return !unsaved;
  }

 private:
  static constexpr std::size_t LongJournal = 1 << 20;

  static void Line(std::string& out, const std::string& key, const Value& value) {
    if (auto i = std::get_if<int>(&value))
      out += fmt::format("i {} {}\n", Escape(key), *i);
    else if (auto f = std::get_if<float>(&value))
      out += fmt::format("f {} {}\n", Escape(key), *f);
    else
      out += fmt::format("s {} {}\n", Escape(key), Escape(std::get<std::string>(value)));
  }
  static void Close(std::string& group) { group += fmt::format("= {:08x}\n", Sum(group)); }

  void Rewrite() {
    std::string all;
    for (auto& [key, value] : values) Line(all, key, value);
    Close(all);
    unsaved = !Files::Write(file, all);
    length = contents = all.size();
    group.clear();
  }

  void Load() {
    auto read = Files::Read(file);
    if (!read) {
      if (Files::Exists(file)) Files::KeepAside(file);
      return;
    }
    std::string_view text = *read;
    std::size_t begin = 0, at = 0;  // of the group, of the line
    bool damaged = false, closed = false;
    for (std::size_t end; (end = text.find('\n', at)) != text.npos; at = end + 1) {
      std::string_view line = text.substr(at, end - at);
      if (line.starts_with("= ")) {
        std::string_view lines = text.substr(begin, at - begin);
        if (line.substr(2) == fmt::format("{:08x}", Sum(lines))) {
          Take(lines);
          closed = true;
        } else {
          damaged = true;
        }
        begin = end + 1;
      }
    }
    // Only the last frame before a kill may lack its end. Anything else is damage, and a file without a
    // single closed group is none of ours.
    bool torn = begin < text.size();
    if (torn && !closed) damaged = true;
    length = contents = text.size();
    if (damaged) LogError("the settings were damaged; the old file is kept as {}", Files::KeepAside(file));
    if (damaged || torn || length > LongJournal) Rewrite();
  }

  void Take(std::string_view lines) {
    while (!lines.empty()) {
      std::size_t end = lines.find('\n');
      std::string_view line = lines.substr(0, end);
      lines.remove_prefix(end + 1);
      if (line.size() < 2) continue;
      if (line == "--") {
        values.clear();
        continue;
      }
      char type = line[0];
      line.remove_prefix(2);
      std::size_t space = line.find(' ');
      std::string key = Unescape(line.substr(0, space));
      if (type == '-') {
        values.erase(key);
        continue;
      }
      std::string_view word = space == line.npos ? "" : line.substr(space + 1);
      Value& value = values[std::move(key)];
      if (type == 's') value = Unescape(word);
      if (type == 'i') std::from_chars(word.begin(), word.end(), value.emplace<int>());
      if (type == 'f') std::from_chars(word.begin(), word.end(), value.emplace<float>());
    }
  }

  std::string file;
  std::unordered_map<std::string, Value, Hash, std::equal_to<>> values;
  std::string group;         // lines of this frame
  bool unsaved = false;      // a write failed: tried again with the next change and at the end
  std::size_t length = 0;    // of the journal
  std::size_t contents = 0;  // of the journal when it was last written anew
};

Store& TheStore() { return Engine::Get().Part<Store>(); }

template <class T>
T Get(std::string_view key, T fallback) {
  const Value* value = TheStore().Find(key);
  const T* held = value ? std::get_if<T>(value) : nullptr;
  return held ? *held : std::move(fallback);
}

}  // namespace

namespace Prefs {
int GetInt(std::string_view key, int fallback) { return Get(key, fallback); }
float GetFloat(std::string_view key, float fallback) { return Get(key, fallback); }
std::string GetString(std::string_view key, std::string fallback) { return Get(key, std::move(fallback)); }
bool HasKey(std::string_view key) { return TheStore().Find(key); }
void SetInt(std::string_view key, int value) { TheStore().Set(key, value); }
void SetFloat(std::string_view key, float value) { TheStore().Set(key, value); }
void SetString(std::string_view key, std::string_view value) { TheStore().Set(key, std::string(value)); }
void DeleteKey(std::string_view key) { TheStore().Delete(key); }
void DeleteAll() { TheStore().DeleteAll(); }
bool Flush() { return TheStore().Flush(); }
}  // namespace Prefs
