// Rings, masks, parsers, groups, keyed tables and sorting.
#include "framework/AssetSelectors.h"
#include "framework/Cacher.h"
#include "framework/Json.h"
#include "framework/StableSort.h"
#include "framework/logging/CircularBuffer.h"
#include "framework/spare/Collections.h"

namespace {

using Texts = std::vector<std::string>;

// Covers the small containers and helpers of the framework, each test on its own and without
// shared state. Ring fills a buffer one letter at a time and Text reads it back from the oldest to
// the newest, so the ring tests can compare short words. The other tests build tiny tables by hand
// and concentrate on missing keys, duplicates and repeated calls.
CircularBuffer<std::string> Ring(unsigned capacity, const std::string& letters) {
  CircularBuffer<std::string> ring(capacity);
  for (char c : letters) ring.Enqueue({c});
  return ring;
}
std::string Text(const CircularBuffer<std::string>& ring) {
  std::string text;
  for (auto& element : ring) text += element;
  return text;
}

TEST(CircularBuffer, OverwritesTheOldest) {
  auto ring = Ring(3, "abc");
  EXPECT_EQ(ring.Enqueue("d"), "a");
  EXPECT_EQ(Text(ring), "bcd");
  // Buffer shows the raw slots: "d" took the slot of "a", so the oldest element now sits in slot
  // 1. IndexOf and the brackets count from the oldest instead.
  EXPECT_EQ(ring.Buffer(), (Texts{"d", "b", "c"}));
  EXPECT_EQ(ring.IndexOf("d"), 2);
  EXPECT_EQ(ring.IndexOf("a"), -1);
  EXPECT_EQ(ring.Dequeue(), "b");
  ring[0] = "C";
  EXPECT_EQ(Text(ring), "Cd");
  ring.Clear();
  // Clear empties the slots too, so no old text stays alive in them.
  EXPECT_EQ(ring.Buffer(), Texts(3));
  EXPECT_THROW(ring.Dequeue(), InvalidOperationException);
  CircularBuffer<int> none(0);
  // Without any room the new element itself is what falls out.
  EXPECT_EQ(none.Enqueue(5), 5);
  EXPECT_EQ(none.Count(), 0);
}

TEST(CircularBuffer, InsertsRemovesAndResizes) {
  struct Case {
    const char* start;
    void (*change)(CircularBuffer<std::string>&);
    const char* after;
  };
  // The ring holds five, so a sixth or seventh letter in front is overwritten and leaves the start
  // in the middle of the slots. Inserting into a full ring drops the oldest: "abcde" with X at 2
  // gives "bXcde". At 0 the X would itself be the oldest, so nothing changes. Shrinking keeps the
  // oldest elements, not the newest.
  for (auto& c : {Case{"abc", [](auto& r) { r.Insert(1, "X"); }, "aXbc"},
                  Case{"abc", [](auto& r) { r.Insert(3, "X"); }, "abcX"},
                  Case{"abcde", [](auto& r) { r.Insert(2, "X"); }, "bXcde"},
                  Case{"zabcde", [](auto& r) { r.Insert(0, "X"); }, "abcde"},
                  Case{"abc", [](auto& r) { r.RemoveAt(1); }, "ac"},
                  Case{"xyabcde", [](auto& r) { r.SetCapacity(3); }, "abc"},
                  Case{"abcde", [](auto& r) { r.SetCapacity(3), r.Enqueue("f"); }, "bcf"},
                  Case{"yabcde", [](auto& r) { r.SetCapacity(7), r.Enqueue("f"); }, "abcdef"}}) {
    auto ring = Ring(5, c.start);
    c.change(ring);
    EXPECT_EQ(Text(ring), c.after) << c.start;
  }
  auto ring = Ring(3, "ab");
  // The plus turns each lambda into a plain function pointer, since a braced list needs one type.
  // The ring has two elements in three slots, so index 2 is already out of range for reading,
  // whereas Insert accepts an index equal to the count.
  for (auto* wrong : {+[](CircularBuffer<std::string>& r) { r[2]; },
                      +[](CircularBuffer<std::string>& r) { r.Insert(3, ""); },
                      +[](CircularBuffer<std::string>& r) { r.RemoveAt(-1); },
                      +[](CircularBuffer<std::string>& r) { r.SetCapacity(-1); }})
    EXPECT_THROW(wrong(ring), ArgumentOutOfRangeException);
  EXPECT_EQ(Text(ring), "ab");
}

// Separate bits, so several sides fit in one value: LEFT and TOP make 5.
enum class Sides { LEFT = 1, RIGHT = 2, TOP = 4 };
enum class Stage { DEV = -1, TEST, PROD };

TEST(EnumMask, SetsAndClearsBits) {
  EnumMask<Sides> mask;
  mask.Set(Sides::LEFT);
  mask.Set(Sides::TOP);
  EXPECT_EQ(mask.Clear(Sides::LEFT), Sides::TOP);
  EXPECT_FALSE(mask.IsSet(Sides::LEFT));
  // Without an argument Set takes every member: 1 + 2 + 4.
  EXPECT_EQ(int(mask.Set()), 7);
  EXPECT_EQ(int(mask.Clear()), 0);
}

TEST(Enums, ParsesWhatPeopleWrite) {
  struct Case {
    const char* text;
    bool good;
    int value;
  };
  for (auto& c :
       {Case{"prod", true, 1}, Case{" Test ", true, 0}, Case{"-1", true, -1}, Case{"7", true, 7},
        Case{"", false, 0}, Case{"production", false, 0}, Case{"1x", false, 0}, Case{"PROD,", false, 0}}) {
    // Starts at -1, so the 0 expected after a failure shows that the parser overwrites the value.
    // A failed parse therefore leaves TEST, not the former stage. A number needs no member of its
    // own, as 7 shows.
    Stage stage = Stage::DEV;
    EXPECT_EQ(EnumUtility::TryParseEnum(c.text, stage), c.good) << c.text;
    EXPECT_EQ(int(stage), c.value) << c.text;
  }
  Sides sides;
  // Names in a list are combined, 1 | 4. An empty item spoils the list, which is why "PROD," fails
  // above.
  EXPECT_TRUE(EnumUtility::TryParseEnum("left, TOP", sides));
  EXPECT_EQ(int(sides), 5);
}

TEST(Dictionaries, LookUpByNameAndCompare) {
  std::map<std::string, int> a{{"PROD", 3}}, b{{"PROD", 4}}, same = a;
  EXPECT_EQ(DictionaryUtils::GetFromDictionary(a, Stage::PROD), 3);
  EXPECT_EQ(DictionaryUtils::GetFromDictionary(a, Stage::TEST), 0);
  EXPECT_TRUE(DictionaryUtils::Equals(&a, &same));
  EXPECT_FALSE(DictionaryUtils::Equals(&a, &b));
  // Null equals only null. The type has to be spelled out, as nullptr gives the compiler nothing
  // to deduce it from.
  EXPECT_FALSE(DictionaryUtils::Equals<decltype(a)>(&a, nullptr));
  EXPECT_TRUE(DictionaryUtils::Equals<decltype(a)>(nullptr, nullptr));
  // The result is a position, that of the first match, or -1; it is not a yes or no.
  EXPECT_EQ(ExtensionArray::ContainsExtension(std::vector{5, 7, 7}, 7), 1);
  EXPECT_EQ(ExtensionArray::ContainsExtension(std::vector{5, 7, 7}, 9), -1);
}

TEST(StableSort, EqualElementsKeepTheirOrder) {
  using Row = std::pair<int, int>;  // a score, and the place before
  std::vector<Row> rows, expected;
  // Scores run 0, 1, 2, 0, 1, 2 and so on, so every score has over thirty equal rows. The expected
  // list picks them score by score in their old order.
  for (int place = 0; place < 100; place++) rows.emplace_back(place * 7 % 3, place);
  for (int score : {2, 1, 0})
    std::ranges::copy_if(rows, std::back_inserter(expected), [&](Row row) { return row.first == score; });
  StableSort(rows, std::greater(), &Row::first);
  EXPECT_EQ(rows, expected);
}

TEST(Cacher, ATagStaysInItsGroup) {
  Cacher<int> cache;
  cache.Add("7", 1, "A");
  cache.Add("8", 2, "A");
  cache.Add("9", 3, "B");
  cache.Add("7", 10, "B");         // replaced, still in A
  cache.Add("8", 20, Texts{"B"});  // there already: stays
  // Groups come in the order asked for, and the unknown C adds nothing. Tag 7 has its new value 10
  // but is listed under A, not B; tag 8 keeps 2, as the call with a list of groups doesn't
  // replace.
  EXPECT_EQ(cache.GetAllElementsInGroups({"B", "A", "C"}), (std::vector{3, 10, 2}));
  EXPECT_EQ(cache.GetAllElementsInGroups(), (std::vector{10, 2, 3}));
  EXPECT_FALSE(cache.RemoveElement("none"));
  EXPECT_FALSE(cache.RemoveElementInGroup("7", "B"));
  EXPECT_TRUE(cache.RemoveGroup("A"));
  // Removing a group that doesn't exist counts as success, unlike removing a missing element.
  EXPECT_TRUE(cache.RemoveGroup("C"));
  int value = 5;
  EXPECT_FALSE(cache.TryGet("7", value));
  // A miss resets the output, so a caller can't keep a default in it.
  EXPECT_EQ(value, 0);
  EXPECT_TRUE(cache.RemoveElement("9"));
  cache.Add("9", 4);
  EXPECT_TRUE(cache.TryGet("9", value));
  EXPECT_EQ(value, 4);
}

TEST(AssetSelectors, MissingKeysFallBackToTheFirst) {
  ElementsByKey<int> table;
  EXPECT_EQ(table.GetAsset("A"), 0) << "an empty table has an empty value";
  ASSERT_TRUE(
      FromJson(R"({"Assets":[{"Key":"A","Value":1},{"Key":"C","Value":3},{"Key":"C","Value":4}]})", table));
  EXPECT_EQ(table.GetAsset("C"), 3);
  EXPECT_EQ(table.GetAsset("X"), 1);
  // Deletes the first match alone, which uncovers the second entry of the same key.
  EXPECT_TRUE(table.DeleteAsset("C"));
  EXPECT_EQ(table.GetAsset("C"), 4);
}

TEST(AssetSelectors, SetupAddsAndRemovesKeysButKeepsValues) {
  ElementsSelectorByType<int> selector;
  selector.Setup({"small", "big"}, {"A", "C"});
  // AddAssets and AddAsset return the entries that Setup made, so the 5 lands in the existing one.
  selector.AddAssets("big").AddAsset("A").Value = 5;
  // The first round drops "small" and key C and adds "huge" and key B; the second must change
  // nothing. The 5 under "big" and "A" survives both.
  for (int twice = 0; twice < 2; twice++) {
    selector.Setup({"big", "huge"}, {"A", "B"});
    ASSERT_EQ(selector.Assets.size(), 2u);
    EXPECT_EQ(selector.GetAssets("small"), nullptr);
    auto& big = selector.Assets[0].Assets;
    ASSERT_EQ(big.size(), 2u);
    EXPECT_EQ(big[0].Value, 5);
    EXPECT_EQ(big[1].Key, "B");
  }
  EXPECT_EQ(selector.GetAsset("none", "A"), 0);
  // The function turns a type into the name it is stored under, here "big" into "big2".
  selector.Setup({"big"}, {"A"}, [](auto& type) { return type + "2"; });
  EXPECT_NE(selector.GetAssets("big2"), nullptr);

  BackGroundSpriteKey keys;
  EXPECT_EQ(keys.GetValue("TitleBackGround"), "TitleBackGround");
  EXPECT_EQ(keys.GetValue("other"), "MainBackGround");
}

}  // namespace
