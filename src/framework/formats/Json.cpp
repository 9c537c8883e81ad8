/*
 * Reads JSON text into JsonValue documents and into values described by a ValueType, and writes
 * both. On the way in, the parser of nlohmann/json sends events to JsonReader, which builds the
 * document; RecordReader then copies that into the typed value, guided by its type table. On the
 * way out, WriteDocument and WriteValue walk a document or a typed value and share Pen for the
 * punctuation. The getters of JsonValue convert leniently and return a fallback where they cannot,
 * and RecordReader uses those fallbacks to tell whether a value fits.
 */
#include "framework/Json.h"

#include <charconv>
#include <nlohmann/json.hpp>
#include <unordered_set>

#include "framework/Unicode.h"

namespace {

// Most arrays and objects that may be open at once in a text being read. Writing and reading into
// records recurse once per level, so this also bounds their stack for parsed documents; documents
// put together in code are not checked.
constexpr int MaxDepth = 100;
// In bytes, 16 MB; Parse compares it before the parser starts.
constexpr std::size_t MaxSize = 16 << 20;

using Kind = JsonValue::Kind;

// Converts towards zero and stops at the limits of T; NaN becomes 0. The largest int64 rounds up
// to 2^63 as a double, so the test must be ">=": 2^63 itself no longer fits, and casting it would
// be undefined.
template <class T>
T Cut(double d) {
  if (std::isnan(d)) return 0;
  constexpr double low = double(std::numeric_limits<T>::min()), high = double(std::numeric_limits<T>::max());
  return d <= low ? std::numeric_limits<T>::min() : d >= high ? std::numeric_limits<T>::max() : T(d);
}

// What we write can always be read again: bytes that are no UTF-8 become the replacement character.
void WriteText(std::string_view s, std::string& out) {
  out += '"';
  for (std::size_t i = 0; i < s.size();) {
    auto c = std::uint8_t(s[i]);
    if (c >= 0x80) {
      // NextCharacter moves `i` on, past one byte if there is no character, so the loop always
      // advances. A genuine U+FFFD in the text also takes the replacement branch, which writes the
      // same three bytes.
      std::size_t from = i;
      bool known = NextCharacter(s, i) != UnknownCharacter;
      out += known ? s.substr(from, i - from) : std::string_view("\xEF\xBF\xBD");
      continue;
    }
    i++;
    switch (c) {
      case '"': out += "\\\""; break;
      case '\\': out += "\\\\"; break;
      case '\n': out += "\\n"; break;
      case '\r': out += "\\r"; break;
      case '\t': out += "\\t"; break;
      default:
        if (c < 0x20)
          out += fmt::format("\\u{:04x}", c);
        else
          out += char(c);
    }
  }
  out += '"';
}

// The shortest text that reads as the same number, recognisable as no whole one.
template <class T>
void WriteReal(T d, std::string& out) {
  // JSON has no notation for NaN or infinity.
  if (!std::isfinite(d)) {
    out += "null";
    return;
  }
  char buffer[64];
  std::string_view text(buffer, std::size_t(std::to_chars(buffer, buffer + sizeof buffer, d).ptr - buffer));
  out += text;
  // 3.0 comes out of to_chars as "3" and would be read back as WHOLE; ".0" keeps it REAL. "1e+20"
  // is already recognisable.
  if (text.find_first_of(".e") == text.npos) out += ".0";
}

// Brackets, commas and indentation of the arrays and objects in a text.
class Pen {
 public:
  explicit Pen(bool indented) : indented(indented) {}
  std::string out;

  // Calls must nest: Open, then Item or Name before each value, then Close with the matching
  // bracket.
  void Open(char bracket) {
    out += bracket;
    depth++;
    first = true;
  }
  void Item() {
    if (!first) out += ',';
    first = false;
    NewLine();
  }
  void Name(std::string_view name) {
    Item();
    WriteText(name, out);
    out += indented ? ": " : ":";
  }
  void Close(char bracket) {
    depth--;
    // `first` is still true if nothing was written, so an empty array stays "[]" even when
    // indented.
    if (!first) NewLine();
    // The flag serves all depths. What has just closed was itself an item of the level outside, so
    // the next item there needs a comma.
    first = false;
    out += bracket;
  }

 private:
  void NewLine() {
    if (indented) out.append(1, '\n').append(std::size_t(depth) * 2, ' ');
  }
  bool indented, first = true;
  int depth = 0;
};

// Recurses for arrays and objects; Item or Name has to come before the inner call, so that comma,
// line break and name precede the value.
void WriteDocument(const JsonValue& v, Pen& pen) {
  switch (v.Type()) {
    case Kind::NONE: pen.out += "null"; break;
    case Kind::FLAG: pen.out += v.Flag() ? "true" : "false"; break;
    case Kind::WHOLE: pen.out += std::to_string(v.Long()); break;
    case Kind::REAL: WriteReal(v.Real(), pen.out); break;
    case Kind::TEXT: WriteText(v.Text(), pen.out); break;
    case Kind::ARRAY:
      pen.Open('[');
      for (auto& item : v.Items()) pen.Item(), WriteDocument(item, pen);
      pen.Close(']');
      break;
    case Kind::OBJECT:
      pen.Open('{');
      for (auto& [name, item] : v.Members()) pen.Name(name), WriteDocument(item, pen);
      pen.Close('}');
      break;
  }
}

// The kind in the type table decides how the memory behind `value` is read, so `type` must be the
// table of the object it points to.
void WriteValue(const ValueType& type, const void* value, Pen& pen) {
  void* open = const_cast<void*>(value);  // the tables that only look at items take them as changeable
  switch (type.kind) {
    case ValueType::Kind::FLAG: type.write(value, pen.out); break;
    case ValueType::Kind::INTEGER: type.write(value, pen.out); break;
    case ValueType::Kind::REAL:
      // getReal hands out a double. Narrowing it back to float lets 0.1f appear as "0.1" instead
      // of "0.10000000149011612".
      if (type.size == sizeof(float))
        WriteReal(float(type.getReal(value)), pen.out);
      else
        WriteReal(type.getReal(value), pen.out);
      break;
    case ValueType::Kind::ENUM: {
      std::string name;
      if (type.byName) type.write(value, name);
      // A value for which the table writes no name is stored as its number; RecordReader takes
      // either form.
      if (name.empty())
        pen.out += std::to_string(type.getInteger(value));
      else
        WriteText(name, pen.out);
      break;
    }
    case ValueType::Kind::TEXT: WriteText(*static_cast<const std::string*>(value), pen.out); break;
    case ValueType::Kind::LIST:
      pen.Open('[');
      for (std::size_t i = 0, n = type.count(value); i < n; i++)
        pen.Item(), WriteValue(*type.item(), type.at(open, i), pen);
      pen.Close(']');
      break;
    case ValueType::Kind::OPTIONAL:
    case ValueType::Kind::POINTER:
      // The count tells whether there is an item. An empty one becomes null, which RecordReader
      // reads back as empty.
      if (type.count(value))
        WriteValue(*type.item(), type.at(open, 0), pen);
      else
        pen.out += "null";
      break;
    case ValueType::Kind::MAP: {
      // The callback below captures nothing, so the pen and the item type reach it through the
      // untyped context pointer.
      struct Context {
        Pen& pen;
        const ValueType& item;
      } context{pen, *type.item()};
      pen.Open('{');
      type.each(open, &context, [](void* c, std::string_view key, void* item) {
        auto& [pen, itemType] = *static_cast<Context*>(c);
        pen.Name(key);
        WriteValue(itemType, item, pen);
      });
      pen.Close('}');
      break;
    }
    case ValueType::Kind::RECORD:
      pen.Open('{');
      for (auto& field : type.layout()->fields)
        pen.Name(field.name), WriteValue(*field.type, field.In(value), pen);
      pen.Close('}');
      break;
    default:
      // A JsonValue has no kind of its own and is known by the address of its type table. Through
      // the general branch below it would end up as a quoted string instead of a nested document.
      if (&type == TypeOf<JsonValue>()) {
        WriteDocument(*static_cast<const JsonValue*>(value), pen);
      } else if (type.write) {
        std::string text;
        type.write(value, text);
        WriteText(text, pen.out);
      } else {
        pen.out += "null";
      }
  }
}

// Reads into a value of a record; keeps the way to it for the message.
class RecordReader {
 public:
  // The way to the refused value, followed by ": " and the reason. While no step has been put in
  // front, it begins with the colon.
  std::string error;

  // Null leaves flags, numbers, enums and records as they are, but empties lists, maps, optionals
  // and pointers. There is no rollback: after a refusal, `value` keeps what was read before it.
  bool Read(const ValueType& type, void* value, const JsonValue& from) {
    switch (type.kind) {
      case ValueType::Kind::FLAG: {
        auto& flag = *static_cast<bool*>(value);
        // Two different answers mean that Flag merely returned its fallback, so the value is no
        // flag. The text "yes" gives true and then false and is refused; 1 gives true twice and
        // passes.
        if (from.Flag(true) != from.Flag(false)) return from.IsNone() || Refuse(type, from);
        flag = from.Flag();
        return true;
      }
      case ValueType::Kind::INTEGER:
      case ValueType::Kind::ENUM: return Whole(type, value, from);
      case ValueType::Kind::REAL:
        // The same test with two fallbacks, for numbers.
        if (from.Real(0) != from.Real(1)) return from.IsNone() || Refuse(type, from);
        type.setReal(value, from.Real());
        return true;
      case ValueType::Kind::TEXT:
        // Flags and numbers are accepted as their JSON text: 12 is read as "12".
        if (from.IsArray() || from.IsObject()) return Refuse(type, from);
        *static_cast<std::string*>(value) = from.Text();
        return true;
      case ValueType::Kind::LIST: {
        if (!from.IsNone() && !from.IsArray()) return Refuse(type, from);
        type.clear(value);
        std::size_t i = 0;
        for (auto& item : from.Items())
          if (!Inside(fmt::format("[{}]", i++), *type.item(), type.append(value), item)) return false;
        return true;
      }
      case ValueType::Kind::MAP:
        if (!from.IsNone() && !from.IsObject()) return Refuse(type, from);
        type.clear(value);
        for (auto& [key, item] : from.Members())
          if (!Inside(key, *type.item(), type.insert(value, key), item)) return false;
        return true;
      case ValueType::Kind::OPTIONAL:
      case ValueType::Kind::POINTER:
        // Cleared first, so that null leaves it empty; for anything else `append` supplies the
        // item to read into.
        type.clear(value);
        return from.IsNone() || Read(*type.item(), type.append(value), from);
      case ValueType::Kind::RECORD: {
        if (from.IsNone()) return true;
        if (!from.IsObject()) return Refuse(type, from);
        std::size_t next = 0;
        for (auto& [key, item] : from.Members()) {
          // Members without a matching field are skipped, and fields without a member keep their
          // value.
          const Field* field = FieldFor(type.layout()->fields, key, next);
          if (field && !Inside(key, *field->type, field->In(value), item)) return false;
        }
        return true;
      }
      default:
        if (&type == TypeOf<JsonValue>()) {
          *static_cast<JsonValue*>(value) = from;
          return true;
        }
        if (from.IsNone()) return true;
        // The remaining types are read from text alone, by their own `read`.
        return (type.read && from.Type() == Kind::TEXT && type.read(value, from.Text())) ||
               Refuse(type, from);
    }
  }

 private:
  // Reads integers and enums without loss or refuses them. An enum text that is no known name goes
  // on to the number test, so a number written as text can still pass.
  bool Whole(const ValueType& type, void* value, const JsonValue& from) {
    if (from.IsNone()) return true;
    if (type.kind == ValueType::Kind::ENUM && from.Type() == Kind::TEXT && type.read(value, from.Text()))
      return true;
    std::int64_t whole = from.Long(0), before = type.getInteger(value);
    // Different results for the fallbacks 0 and 1 mean no number. A real must equal its whole
    // part: 3.0 passes, 3.5 is cut to 3 and refused, and so is 1e300, which Cut stops at the
    // limit.
    if (whole != from.Long(1) || (from.Type() == Kind::REAL && double(whole) != from.Real()))
      return Refuse(type, from);
    type.setInteger(value, whole);
    // Reading back shows whether the field was wide enough: an unsigned byte would give 44 for
    // 300. In that case the old value is put back before refusing.
    if (type.getInteger(value) == whole) return true;
    type.setInteger(value, before);
    return Refuse(type, from);
  }
  // By name, else by name in any letter case. Members mostly come in the order of the fields: `next` follows
  // them.
  static const Field* FieldFor(const std::vector<Field>& fields, std::string_view key, std::size_t& next) {
    // The search starts at `next` and wraps around. With fields a, b, c and next = 1, the key "c"
    // is found at i = 1 and next becomes 3, which starts at a again. Without fields the loop never
    // reaches the modulo.
    for (std::size_t i = 0; i < fields.size(); i++)
      if (auto& field = fields[(next + i) % fields.size()]; field.name == key) {
        next += i + 1;
        return &field;
      }
    auto same = [](char a, char b) { return std::tolower(std::uint8_t(a)) == std::tolower(std::uint8_t(b)); };
    // Comes second, so an exact name wins over one that differs in case; among several such fields
    // the first is taken.
    for (auto& field : fields)
      if (std::equal(field.name.begin(), field.name.end(), key.begin(), key.end(), same)) return &field;
    return nullptr;
  }
  bool Inside(std::string_view step, const ValueType& type, void* value, const JsonValue& from) {
    if (Read(type, value, from)) return true;
    // Each level puts its step in front while the calls return: ": … is no …" becomes "id: …",
    // then "[1].id: …", then "rows[1].id: …". The dot is left out before an index or the colon.
    error = std::string(step) + (error.starts_with('[') || error.starts_with(':') ? "" : ".") + error;
    return false;
  }
  bool Refuse(const ValueType& type, const JsonValue& from) {
    std::string text = from.Write();
    // Cuts at one of these ASCII characters, at place 40 or before, so no UTF-8 character is
    // split. If there is none, find_last_of gives npos and the text stays whole.
    if (text.size() > 40) text = text.substr(0, text.find_last_of(" ,:{[", 40)) + "…";
    error = fmt::format(": {} is no {}", text, type.name);
    return false;
  }
};

}  // namespace

// Builds a document from the parser's events.
class JsonReader {
 public:
  JsonValue root;
  std::string error;

  // These handlers are called by the parser in the order of the text; returning false ends the
  // parse.
  bool null() { return Put({}); }
  bool boolean(bool flag) { return Put(flag); }
  bool number_integer(std::int64_t whole) { return Put(whole); }
  bool number_unsigned(std::uint64_t whole) {
    // Above the int64 range the number is kept as a double, which may cost it its last digits.
    if (whole > std::uint64_t(std::numeric_limits<std::int64_t>::max())) return Put(double(whole));
    return Put(std::int64_t(whole));
  }
  bool number_float(double real, const std::string&) { return Put(real); }
  bool string(std::string& text) { return Put(std::move(text)); }
  bool binary(std::vector<std::uint8_t>&) { return false; }
  bool start_object(std::size_t) { return Open(JsonValue::Object()); }
  bool start_array(std::size_t) { return Open(JsonValue::Array()); }
  bool key(std::string& name) {
    // The member waits with an empty value, which Store fills when the next event brings it.
    std::get<std::vector<JsonValue::Member>>(open.back()->value).emplace_back(std::move(name), JsonValue());
    return true;
  }
  bool end_object() {
    // Runs while the object is still open but complete: moving its members earlier would break the
    // pointers in `open` to inner values.
    KeepLast(std::get<std::vector<JsonValue::Member>>(open.back()->value));
    open.pop_back();
    return true;
  }
  bool end_array() {
    open.pop_back();
    return true;
  }
  bool parse_error(std::size_t place, const std::string&, const nlohmann::detail::exception& e) {
    std::string_view why = e.what();  // "[json.exception…] parse error at line 1, column 2: …"
    if (auto end = why.find("] "); end != why.npos) why.remove_prefix(end + 2);
    error = why.empty() ? fmt::format("no JSON from byte {} on", place) : std::string(why);
    return false;
  }

 private:
  // Nothing is added to an outer value while an inner one is open, so the places in `open` stay.
  std::vector<JsonValue*> open;

  // Puts a value where the text has it: at the root, at the end of the open array, or into the
  // member that `key` has just added. Returns its place, so that Open can continue inside it.
  JsonValue* Store(JsonValue v) {
    if (open.empty()) return &(root = std::move(v));
    if (auto* items = std::get_if<std::vector<JsonValue>>(&open.back()->value))
      return &items->emplace_back(std::move(v));
    return &(std::get<std::vector<JsonValue::Member>>(open.back()->value).back().second = std::move(v));
  }
  bool Put(JsonValue v) { return Store(std::move(v)), true; }
  bool Open(JsonValue v) {
    // With 100 levels open, the next bracket is refused.
    if (open.size() == MaxDepth) {
      error = fmt::format("nested deeper than {}", MaxDepth);
      return false;
    }
    open.push_back(Store(std::move(v)));
    return true;
  }
  // Makes names unique: the last value wins but stands in the place of the first.
  // {"a":1,"b":2,"a":3} becomes {"a":3,"b":2}.
  static void KeepLast(std::vector<JsonValue::Member>& members) {
    bool repeated = false;
    // Small objects are compared pair by pair, at most 120 comparisons for 16 members, which saves
    // building a set.
    if (members.size() <= 16) {
      for (std::size_t i = 1; i < members.size() && !repeated; i++)
        for (std::size_t j = 0; j < i && !repeated; j++) repeated = members[i].first == members[j].first;
    } else {
      std::unordered_set<std::string_view> seen;
      for (auto& m : members) repeated |= !seen.insert(m.first).second;
    }
    if (!repeated) return;
    // This map owns copies of the names, because the names in `members` are moved away during the
    // loop. The views in `seen` are gone by then.
    std::unordered_map<std::string, std::size_t> places;
    std::vector<JsonValue::Member> kept;
    for (auto& m : members) {
      auto [place, added] = places.try_emplace(m.first, kept.size());
      if (added)
        kept.push_back(std::move(m));
      else
        kept[place->second].second = std::move(m.second);
    }
    members = std::move(kept);
  }
};

// ---- Documents

JsonValue JsonValue::Array(std::vector<JsonValue> items) {
  JsonValue v;
  v.value = std::move(items);
  return v;
}

JsonValue JsonValue::Object(std::initializer_list<Member> members) {
  JsonValue v;
  v.value = std::vector<Member>(members);
  return v;
}

// A failed parse returns an empty value, and so does the valid text "null"; `error` alone tells
// them apart. It is cleared first, so a message left from an earlier call cannot mislead.
JsonValue JsonValue::Parse(std::string_view text, std::string* error) {
  if (error) error->clear();
  if (text.size() > MaxSize) {
    if (error) *error = fmt::format("{} MB are more than a document may have", text.size() >> 20);
    return {};
  }
  JsonReader reader;
  if (nlohmann::json::sax_parse(text.begin(), text.end(), &reader)) return std::move(reader.root);
  // The reader's own message, such as the one about depth, is preferred; the general one covers a
  // stop without any.
  if (error) *error = reader.error.empty() ? "no JSON" : reader.error;
  return {};
}

std::string JsonValue::Write(bool indented) const {
  Pen pen(indented);
  WriteDocument(*this, pen);
  return std::move(pen.out);
}

// Whole numbers count as true unless 0. Reals, other texts, arrays and objects give the fallback.
bool JsonValue::Flag(bool fallback) const {
  if (auto* flag = std::get_if<bool>(&value)) return *flag;
  if (auto* whole = std::get_if<std::int64_t>(&value)) return *whole != 0;
  if (auto* text = std::get_if<std::string>(&value)) {
    if (*text == "true" || *text == "True") return true;
    if (*text == "false" || *text == "False") return false;
  }
  return fallback;
}

// Reals are cut towards zero, 2.9 to 2, and stopped at the int64 limits. A text counts if
// ReadWhole accepts it.
std::int64_t JsonValue::Long(std::int64_t fallback) const {
  if (auto* whole = std::get_if<std::int64_t>(&value)) return *whole;
  if (auto* real = std::get_if<double>(&value)) return Cut<std::int64_t>(*real);
  std::int64_t whole;
  if (auto* text = std::get_if<std::string>(&value); text && values::ReadWhole(*text, whole)) return whole;
  return fallback;
}

int JsonValue::Int(int fallback) const {
  // Clamped instead of wrapped: 3000000000 becomes 2147483647.
  return int(std::clamp<std::int64_t>(Long(fallback), std::numeric_limits<int>::min(),
                                      std::numeric_limits<int>::max()));
}

double JsonValue::Real(double fallback) const {
  if (auto* whole = std::get_if<std::int64_t>(&value)) return double(*whole);
  if (auto* real = std::get_if<double>(&value)) return *real;
  double real;
  if (auto* text = std::get_if<std::string>(&value); text && values::ReadNumber(*text, real)) return real;
  return fallback;
}

int JsonValue::FloatInt(int fallback) const {
  // Unlike Int, texts and flags give the fallback here. The number passes through float and takes
  // its rounding: 16777217 becomes 16777216.
  if (Type() != Kind::WHOLE && Type() != Kind::REAL) return fallback;
  return Cut<int>(double(float(Real())));
}

std::string JsonValue::Text(std::string_view fallback) const {
  if (auto* text = std::get_if<std::string>(&value)) return *text;
  // Scalars appear as they would in a document, so the real 3 gives "3.0".
  if (Type() == Kind::FLAG || Type() == Kind::WHOLE || Type() == Kind::REAL) return Write();
  return std::string(fallback);
}

// Items is empty for scalars, so their size is 0.
std::size_t JsonValue::Size() const { return IsObject() ? Members().size() : Items().size(); }

// Looks through the members in order, so the time grows with their number. The pointer leads into
// this document and lasts until its members change.
const JsonValue* JsonValue::Find(std::string_view key) const {
  for (auto& [name, item] : Members())
    if (name == key) return &item;
  return nullptr;
}

// Stands for whatever is missing, so that lookups can be chained: doc["a"]["b"] gives this value
// even if "a" does not exist.
static const JsonValue none;

const JsonValue& JsonValue::operator[](std::string_view key) const& {
  auto* item = Find(key);
  return item ? *item : none;
}

const JsonValue& JsonValue::operator[](std::size_t index) const& {
  auto items = Items();
  return index < items.size() ? items[index] : none;
}

// A view into this document, empty for other kinds; adding items may leave it dangling.
std::span<const JsonValue> JsonValue::Items() const& {
  auto* items = std::get_if<std::vector<JsonValue>>(&value);
  return items ? std::span<const JsonValue>(*items) : std::span<const JsonValue>();
}

std::span<const JsonValue::Member> JsonValue::Members() const& {
  auto* members = std::get_if<std::vector<Member>>(&value);
  return members ? std::span<const Member>(*members) : std::span<const Member>();
}

// Finds the member or appends an empty one. A value that is no object is replaced by an empty
// object first, and its content is lost. The reference lasts until another member is added or
// removed.
JsonValue& JsonValue::Edit(std::string_view key) {
  if (!IsObject()) value = std::vector<Member>();
  auto& members = std::get<std::vector<Member>>(value);
  for (auto& [name, item] : members)
    if (name == key) return item;
  return members.emplace_back(std::string(key), JsonValue()).second;
}

JsonValue& JsonValue::Set(std::string_view key, JsonValue item) { return Edit(key) = std::move(item); }

JsonValue& JsonValue::Add(JsonValue item) {
  // As in Edit, whatever is no array gives way to an empty one.
  if (!IsArray()) value = std::vector<JsonValue>();
  return std::get<std::vector<JsonValue>>(value).emplace_back(std::move(item));
}

bool JsonValue::Remove(std::string_view key) {
  auto* members = std::get_if<std::vector<Member>>(&value);
  // False when nothing had that name, or when this is no object.
  return members && std::erase_if(*members, [&](auto& m) { return m.first == key; });
}

// ---- Records

ValueType values::Make<JsonValue>::Type() {
  auto t = Basic<JsonValue>(ValueType::Kind::PLAIN, "JSON");
  t.read = [](void* v, std::string_view text) {
    std::string error;
    auto read = JsonValue::Parse(text, &error);
    // The target changes on success alone. The message is tested, not the value, because "null" is
    // a valid text too.
    if (error.empty()) As<JsonValue>(v) = std::move(read);
    return error.empty();
  };
  t.write = [](const void* v, std::string& text) { text += As<JsonValue>(v).Write(); };
  return t;
}

std::string json::Write(const ValueType& type, const void* value, bool indented) {
  Pen pen(indented);
  WriteValue(type, value, pen);
  return std::move(pen.out);
}

// On success `error` is left as it was, unlike in Parse, which clears it.
bool json::Read(const ValueType& type, void* value, const JsonValue& from, std::string* error) {
  RecordReader reader;
  if (reader.Read(type, value, from)) return true;
  // A refusal at the top has no path, so its leading ": " is dropped.
  if (error) *error = reader.error.starts_with(": ") ? reader.error.substr(2) : reader.error;
  return false;
}

bool json::Read(const ValueType& type, void* value, std::string_view text, std::string* error) {
  std::string why;
  auto document = JsonValue::Parse(text, &why);
  // Broken syntax is found before the record is touched, so `value` is then unchanged.
  if (why.empty()) return Read(type, value, document, error);
  if (error) *error = why;
  return false;
}
