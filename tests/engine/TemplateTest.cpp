// Content files become objects with components; mistakes in them are named with file and line.
#include "engine/ContentFixture.h"

namespace {

struct Prize {
  std::string item;
  int amount = 1;
  void Bind(Fields& f) { f("item", item)("amount", amount); }
};

struct TestLamp final : Component {
  bool bright = false;
  Color color;
  void Bind(Fields& f) override { f("bright", bright)("color", color); }
};

struct TestLabel final : Component {
  std::string key;
  void Bind(Fields& f) override { f("key", key); }
};

struct TestTip final : Component {
  Ref<TestLamp> lamp;
  std::vector<Ref<TestLamp>> lamps;
  Ref<SceneObject> panel, rowTemplate;
  std::vector<Prize> prizes{{"old", 1}};
  std::vector<std::string> words;
  std::map<std::string, float> prices;
  std::optional<Vec2> offset;
  float speed = 1;
  int created = 0;
  void OnCreate() override { created++; }
  void Bind(Fields& f) override {
    f("lamp", lamp)("lamps", lamps)("panel", panel)("rowTemplate", rowTemplate)("prizes", prizes)("words",
                                                                                                  words);
    f("prices", prices)("offset", offset)("speed", speed);
  }
};

struct TestTuning final : DataAsset {
  float height = 0;
  std::vector<int> steps;
  int loads = 0;
  void OnLoad() override { loads++; }
  void Bind(Fields& f) override { f("height", height)("steps", steps); }
};

const Register<TestLamp> lamp;
const Register<TestLabel> label;
const Register<TestTip> tip;
const RegisterData<TestTuning> tuning;
const Companion labels{"TestLamp", "TestLabel"};

using TemplateTest = ContentTest;

TEST_F(TemplateTest, FillsEveryKindOfField) {
  Write("Row", "<node><TestLamp bright='true'/></node>");
  auto root = Show(R"(
<node name="Screen" tag="screen" anchor="fill">
  <TestTip lamp="#A" lamps="#A #B/Lamp" panel="#B" rowTemplate="Row" offset="1 -2" speed="0.25">
    <prizes item="coin" amount="25"/>
    <prizes item="heart"/>
    <words>two words</words>
    <words>more</words>
    <prices key="small">0.99</prices>
    <prices key="large">9.5</prices>
  </TestTip>
  <node name="A" pos="1 2" size="3" angle="45" active="false"><TestLamp color="#ff0000"/></node>
  <node name="B" anchor="bottom right"><node name="Lamp"><TestLamp enabled="false"/></node></node>
</node>)");
  EXPECT_EQ(lines, std::vector<std::string>());
  auto t = root->Get<TestTip>();
  auto a = root->Child(0), b = root->Child(1);
  EXPECT_EQ(root->tag, "screen");
  EXPECT_EQ(root->ActualSize(), engine->ViewSize());
  EXPECT_EQ(a->size, Vec2(3, 3));
  EXPECT_FALSE(a->ActiveSelf());
  EXPECT_EQ(b->anchorMin, Vec2(1, 0));
  EXPECT_EQ(t->lamp, a->Get<TestLamp>());
  EXPECT_EQ(t->lamp->color, Color::Hex(0xff0000));
  ASSERT_EQ(t->lamps.size(), 2u);
  EXPECT_EQ(t->lamps[1]->Owner(), b->Child(0));
  EXPECT_FALSE(t->lamps[1]->Enabled());
  EXPECT_EQ(t->panel, b);
  EXPECT_TRUE(t->rowTemplate->Get<TestLamp>()->bright);
  ASSERT_EQ(t->prizes.size(), 2u) << "a list in the file replaces the default one";
  EXPECT_EQ(t->prizes[0].amount, 25);
  EXPECT_EQ(t->prizes[1].item, "heart");
  EXPECT_EQ(t->words, (std::vector<std::string>{"two words", "more"}));
  EXPECT_EQ(t->prices["large"], 9.5f);
  EXPECT_EQ(t->offset, Vec2(1, -2));
  EXPECT_EQ(t->created, 1);
}

TEST_F(TemplateTest, UsedPiecesTakeNamesPlacesAndFields) {
  Write(
      "Common/Lamp",
      R"(<node name="Lamp" size="2"><node name="Icon"><TestLamp/></node><node name="Other"><TestLamp/></node></node>)");
  auto root = Show(R"(
<node>
  <TestTip lamp="#Yes/Other"/>
  <use template="Common/Lamp" name="Yes" pos="0 1" bright="true" Other.color="#00ff00" Icon.pos="3" key="YES">
    <node name="Extra"><TestLamp/></node>
  </use>
  <use template="Common/Lamp"/>
</node>)");
  EXPECT_EQ(lines, std::vector<std::string>());
  auto yes = root->Child(0), plain = root->Child(1);
  EXPECT_EQ(yes->name, "Yes");
  EXPECT_EQ(yes->size, Vec2(2, 2));
  EXPECT_EQ(yes->Child(0)->position, Vec2(3, 3));
  EXPECT_TRUE(yes->Child(0)->Get<TestLamp>()->bright);
  EXPECT_FALSE(yes->Child(1)->Get<TestLamp>()->bright) << "only the first that names it";
  EXPECT_EQ(yes->Child(1)->Get<TestLamp>()->color, Color::Hex(0x00ff00));
  EXPECT_EQ(yes->Child(0)->Get<TestLabel>()->key, "YES") << "a companion is added for what else nobody names";
  EXPECT_EQ(yes->Child(2)->name, "Extra") << "after the piece's own";
  EXPECT_EQ(root->Get<TestTip>()->lamp, yes->Child(1)->Get<TestLamp>());
  EXPECT_EQ(plain->name, "Lamp");
  EXPECT_FALSE(plain->Child(0)->Get<TestLamp>()->bright) << "the piece itself is unchanged";
  EXPECT_FALSE(plain->Child(0)->Get<TestLabel>());
}

TEST_F(TemplateTest, AReferenceMeansTheNearestOfItsName) {
  auto root = Show(R"(
<node>
  <node><TestTip lamp="#Icon"/><node name="Icon"><TestLamp/></node></node>
  <node><TestTip lamp="#Icon"/><node name="Icon"><TestLamp/></node></node>
</node>)");
  for (auto& row : root->Children()) EXPECT_EQ(row->Get<TestTip>()->lamp->Owner()->Parent(), row);
}

TEST_F(TemplateTest, TemplatesSleepAndAreNeverFound) {
  Write("Piece", "<node name='Piece' tag='t'><TestTip/></node>");
  auto piece = LoadTemplate("Piece");
  ASSERT_TRUE(piece);
  piece->SetActive(false);
  piece->SetActive(true);
  piece->Add<TestLamp>();
  engine->Frame(0.02);
  EXPECT_EQ(piece->Get<TestTip>()->created, 0);
  EXPECT_FALSE(FindObject("Piece", true));
  EXPECT_TRUE(FindTagged("t", true).empty());
  EXPECT_FALSE(FindLoaded<TestTip>(true));
  EXPECT_EQ(LoadTemplate("Piece"), piece);
}

TEST_F(TemplateTest, MistakesAreNamedWithTheirLineAndTheRestShows) {
  Write("Good", "<node><TestLamp/></node>");
  Write("Loop", "<node>\n<use template='Loop'/></node>");
  struct {
    const char *inside, *line;
  } cases[] = {
      {"<TestTip\n fxFade='1'/>", "Screen.xml:3: TestTip has no field fxFade"},
      {"<TestTip speed='fast'/>", "Screen.xml:2: speed: \"fast\" is no number"},
      {"<TestTip speed='1e39'/>", "Screen.xml:2: speed: \"1e39\" is no number"},
      {"<TestTip><prizes\n amount='2.5'/></TestTip>", "Screen.xml:3: amount: \"2.5\" is no whole number"},
      {"<TestTip lamp='#Nobody'/>", "Screen.xml:2: there is no #Nobody"},
      {"<TestTip lamp='#Screen'/>", "Screen.xml:2: #Screen has no TestLamp"},
      {"<TestTip rowTemplate='Bad'/>", "Screen.xml:2: there is no content file \"Bad.xml\""},
      {"<Tipp/>", "Screen.xml:2: there is no component Tipp"},
      {"<imag/>", "Screen.xml:2: there is no element imag"},
      {"<node pos='left'/>", "Screen.xml:2: pos: \"left\" is no place (x y)"},
      {"<node color='#ff0000'/>", "Screen.xml:2: node has no field color"},
      {"<use template='Good' colour='1'/>", "Screen.xml:2: Good has no field colour"},
      {"<use template='Good' Icon.color='1'/>", "Screen.xml:2: there is no Icon in Good"},
      {"<use template='Bad'/>", "Screen.xml:2: there is no content file \"Bad.xml\""},
      {"<use template='Loop'/>", "Loop.xml:2: Loop uses itself"},
      {"<node pos='1'\n pos='2'/>", "Screen.xml:2: pos is given twice"},
      {"<node>\nhello</node>", "Screen.xml:2: stray text \"\nhello\""},
      {"<Animator>\n<clip time='-1'/></Animator>", "Screen.xml:3: a clip lasts longer than 0 s"},
      {"<TestTip speed='&half;'/>", "Screen.xml:2: unknown entity &half;"},
  };
  for (auto& c : cases) {
    Restart();
    auto root = Show(std::string("<node name='Screen'>\n") + c.inside +
                     "<node name='Rest'><TestLamp/></node></node>");
    ASSERT_FALSE(lines.empty()) << c.inside;
    EXPECT_EQ(lines[0], c.line);
    ASSERT_TRUE(root) << c.inside;
    EXPECT_TRUE(root->Find("Rest")) << c.inside;
  }
  Restart();
  EXPECT_FALSE(Show("<node>\n<node></nod></node>"));
  EXPECT_EQ(lines.at(0), "Screen.xml:2: Start-end tags mismatch");
}

TEST_F(TemplateTest, RefusesWhatWouldNeverEnd) {
  // Each piece holds ten of the one before.
  Write("P0", "<node/>");
  for (int i = 1; i < 7; i++) {
    std::string uses;
    for (int k = 0; k < 10; k++) uses += "<use template='P" + std::to_string(i - 1) + "'/>";
    Write("P" + std::to_string(i), "<node>" + uses + "</node>");
  }
  auto wide = LoadTemplate("P6");
  int count = 0;
  wide->Walk([&](SceneObject&) { return ++count; });
  EXPECT_LE(count, 10000);
  EXPECT_NE(lines.at(0).find("more than 10000 objects"), std::string::npos);

  Restart();
  Write("D0", "<node><node/></node>");
  for (int i = 1; i < 100; i++)
    Write("D" + std::to_string(i), "<node><use template='D" + std::to_string(i - 1) + "'/></node>");
  ASSERT_TRUE(LoadTemplate("D99"));
  EXPECT_NE(lines.at(0).find("nested deeper than 64"), std::string::npos);

  Restart();
  std::string deep;
  for (int i = 0; i < 100000; i++) deep += "<node>";
  for (int i = 0; i < 100000; i++) deep += "</node>";
  EXPECT_FALSE(Show(deep));
  EXPECT_EQ(lines.at(0), "Screen.xml:1: elements are nested deeper than 64");
}

TEST_F(TemplateTest, LoadsDataAssets) {
  Write("TestTuning", "<TestTuning height='2.5' steps='1 2 3'/>");
  auto data = LoadData<TestTuning>("TestTuning");
  ASSERT_TRUE(data);
  EXPECT_EQ(data->height, 2.5f);
  EXPECT_EQ(data->steps, (std::vector<int>{1, 2, 3}));
  EXPECT_EQ(LoadData<TestTuning>("TestTuning")->loads, 1);
  EXPECT_FALSE(LoadData<TestTuning>("Missing"));
  EXPECT_EQ(lines, std::vector<std::string>{"there is no content file \"Missing.xml\""});
}

TEST_F(TemplateTest, FilesOutsideOfTheContentAreNotReached) {
  Write("In", "<node/>");
  EXPECT_TRUE(Resources::Exists("In"));
  EXPECT_FALSE(Resources::File("In.xml").empty());
  EXPECT_EQ(Resources::File("../" + folder.substr(folder.rfind('/') + 1) + "/In.xml"), "");
  EXPECT_EQ(Resources::File(folder + "/In.xml"), "");
}

TEST_F(TemplateTest, PreparesInTheBackground) {
  Write("Piece", "<node><TestLamp/></node>");
  Write("Screen", "<node><use template='Piece'/></node>");
  auto waiter = NewObject("waiter")->Add<TestLamp>();
  auto routine = waiter->StartRoutine(Resources::Prepare("Screen"));
  while (routine.Running()) engine->Frame(0.02);
  std::filesystem::remove_all(folder);
  EXPECT_TRUE(LoadTemplate("Screen")->GetInChildren<TestLamp>());
  EXPECT_EQ(lines, std::vector<std::string>());
}

}  // namespace
