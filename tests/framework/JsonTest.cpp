#include "framework/Json.h"

#include <gtest/gtest.h>

namespace {

enum class Colour { RED, BLUE = 5 };
enum class League { WOOD, GOLD };

}  // namespace

template <>
inline constexpr bool EnumByName<League> = true;

namespace {

struct Result {
  int sc = 0;
  std::int8_t st = 0;
  bool operator==(const Result&) const = default;
  void Bind(Fields& f) { f("sc", sc)("st", st); }
};

struct Base {
  std::int64_t ChangeTime = 0;
  virtual ~Base() = default;
};

struct Sample : Base {
  std::map<std::string, Result> _levels;
  std::vector<Result> list;
  std::optional<std::int64_t> segmentId;
  std::shared_ptr<Result> best;
  Colour colour = Colour::RED;
  League league = League::WOOD;
  std::string name = "none";
  float share = 0.1f;
  double exact = 1;
  bool on = false;
  JsonValue rest;
  void Bind(Fields& f) {
    f("_levels", _levels)("list", list)("segmentId", segmentId)("best", best)("colour", colour)("league",
                                                                                                league);
    f("name", name)("share", share)("exact", exact)("on", on)("rest", rest)("ChangeTime", ChangeTime);
  }
};

}  // namespace

TEST(Json, WritesRecordsInTheOrderOfTheirFieldsAndReadsThemBack) {
  Sample s;
  EXPECT_EQ(
      ToJson(s),
      R"({"_levels":{},"list":[],"segmentId":null,"best":null,"colour":0,"league":"WOOD","name":"none",)"
      R"("share":0.1,"exact":1.0,"on":false,"rest":null,"ChangeTime":0})");
  s._levels["lv1"] = {500, 3};
  s.list = {{1, 2}, {3, 4}};
  s.segmentId = 9007199254740993;  // does not fit a double
  s.best = std::make_shared<Result>(Result{7, 1});
  s.colour = Colour::BLUE;
  s.league = League::GOLD;
  s.name = "a \"b\"\\\n\x01 \xC3\xA9 \xFF";
  s.rest = JsonValue::Object({{"x", 1}, {"y", JsonValue::Array({true, nullptr, 2.5})}});
  s.ChangeTime = std::numeric_limits<std::int64_t>::min();
  Sample back;
  std::string error;
  ASSERT_TRUE(FromJson(ToJson(s), back, &error)) << error;
  EXPECT_EQ(ToJson(back, true), ToJson(s, true));
  EXPECT_EQ(back.segmentId, 9007199254740993);
  EXPECT_EQ(back.name, "a \"b\"\\\n\x01 \xC3\xA9 \xEF\xBF\xBD");
  EXPECT_EQ(back.rest["y"][2].Real(), 2.5);
}

TEST(Json, ReadsWhatOthersSendAndKeepsARecordThatDoesNotFit) {
  Sample s;
  s.list = {{9, 9}};
  s.exact = 4;
  std::string error;
  ASSERT_TRUE(
      FromJson(R"({"unknown":[{}],"colour":"BLUE","league":1,"share":"0.5","exact":null,"ChangeTime":5.0,
                          "list":[{"st":1}],"name":12,"ON":"true"})",
               s, &error))
      << error;
  EXPECT_EQ(s.colour, Colour::BLUE);
  EXPECT_EQ(s.league, League::GOLD);
  EXPECT_EQ(s.share, 0.5f);
  EXPECT_EQ(s.exact, 4);
  EXPECT_EQ(s.ChangeTime, 5);
  EXPECT_EQ(s.list, (std::vector<Result>{{0, 1}}));
  EXPECT_EQ(s.name, "12");
  EXPECT_TRUE(s.on);

  const std::string before = ToJson(s);
  struct {
    const char *text, *error;
  } cases[] = {
      {R"({"name":"new","_levels":{"lv2":{"st":300}}})", "_levels.lv2.st: 300 is no whole number"},
      {R"({"name":"new","list":[{},{"sc":2.5}]})", "list[1].sc: 2.5 is no whole number"},
      {R"({"list":{"a":1}})", "list: {\"a\":1} is no list"},
      {R"({"league":"TIN"})", "league: \"TIN\" is no name of a value"},
      {R"([1])", "[1] is no record"},
  };
  for (auto& c : cases) {
    EXPECT_FALSE(FromJson(c.text, s, &error)) << c.text;
    EXPECT_EQ(error, c.error);
    EXPECT_EQ(ToJson(s), before);
  }
  EXPECT_FALSE(FromJson(R"({"name":"new",)", s, &error));
  EXPECT_TRUE(error.starts_with("parse error at line 1")) << error;
  EXPECT_EQ(ToJson(s), before);
}

TEST(Json, DocumentsNeverThrow) {
  auto v =
      JsonValue::Parse(R"({"data":[{"key":"map","version":12345678901234}],"HARD":false,"x":null,"big":1e300,
                               "n":16777217,"r":-2.9,"twice":1,"twice":2})");
  EXPECT_EQ(v["data"][0]["key"].Text(), "map");
  EXPECT_EQ(v["data"][0]["version"].Long(), 12345678901234);
  EXPECT_EQ(v["data"][7]["none"]["at"][-1].Text("fallback"), "fallback");
  EXPECT_TRUE(v.Has("HARD") && v.Has("x") && !v.Has("y"));
  EXPECT_EQ(v["big"].Long(), std::numeric_limits<std::int64_t>::max());
  EXPECT_EQ(v["big"].FloatInt(), std::numeric_limits<int>::max());
  EXPECT_EQ(v["n"].Int(), 16777217);
  EXPECT_EQ(v["n"].FloatInt(), 16777216);
  EXPECT_EQ(v["r"].Int(), -2);
  EXPECT_EQ(v["twice"].Int(), 2);
  v.Edit("friends").Set("id", JsonValue::Object({{"sc", 3}}));
  v.Remove("data");
  EXPECT_EQ(JsonValue::Parse(v.Write(true)), v);
}

TEST(Json, RefusesWhatIsNoDocument) {
  for (const std::string& text :
       {std::string(), std::string("{"), std::string("<html>"), std::string("{} x"), std::string("\"\xFF\""),
        std::string(200000, '['), std::string(20 << 20, ' ')}) {
    std::string error;
    EXPECT_TRUE(JsonValue::Parse(text, &error).IsNone());
    EXPECT_FALSE(error.empty()) << text.substr(0, 20);
  }
}
