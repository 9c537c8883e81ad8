// The tool that turns drawings into atlas pages, run as the build runs it.
#include <sys/wait.h>

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace {

class AtlasToolTest : public testing::Test {
 protected:
  fs::path folder = fs::path(testing::TempDir()) / ("atlas" + std::to_string(getpid()));
  fs::path art = folder / "art", out = folder / "out";

  AtlasToolTest() { fs::create_directories(out); }
  ~AtlasToolTest() override { fs::remove_all(folder); }

  void Draw(const std::string& name, const std::string& text) {
    fs::create_directories((art / name).parent_path());
    std::ofstream(art / name) << text;
  }
  // What it says; empty when all went well.
  std::string Run() {
    fs::path tool = fs::read_symlink("/proc/self/exe").parent_path() / "plok_atlas";
    std::string command = "'" + tool.string() + "' '" + art.string() + "' '" + out.string() + "' 2>&1", said;
    FILE* pipe = popen(command.c_str(), "r");
    for (int c; (c = fgetc(pipe)) != EOF;) said += char(c);
    int status = pclose(pipe);
    EXPECT_EQ(status == 0, said.empty()) << said;
    return said;
  }
  std::string Read(const fs::path& file) {
    std::ostringstream text;
    text << std::ifstream(out / file, std::ios::binary).rdbuf();
    return text.str();
  }
};

std::string Svg(const std::string& inside, const std::string& attributes = "") {
  return "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"64\" height=\"64\" " + attributes + ">\n" +
         inside + "\n</svg>";
}

TEST_F(AtlasToolTest, PagesHoldPremultipliedSpritesWithTheirEdgesRepeated) {
  Draw("colours/Red.css", ".base { fill: #ff0000; }");
  Draw("colours/Blue.css", ".base { fill: #0000ff; }");
  Draw("toys/bricks.svg", Svg("<svg id=\"brickColour\" x=\"8\" y=\"4\" width=\"16\" height=\"8\" "
                              "data-slice=\"4 2 6 2\" data-pivot=\"0 1\">"
                              "<rect class=\"base\" width=\"16\" height=\"8\" opacity=\"0.5\"/></svg>",
                              "data-colours=\"Red Blue\" data-zoom=\"0.5\""));
  Draw("toys/ball.svg", Svg("<circle r=\"9\"/>"));
  Draw("toys/more.svg", Svg("<svg id=\"empty\" width=\"2\" height=\"2\"/>"));
  Draw("Sheet.sheet", "# by number\n3 ball\n1 brickBlue\n");
  ASSERT_EQ(Run(), "");

  EXPECT_EQ(Read("Sheet.sheet"), "empty\nbrickBlue\nempty\nball\n");

  std::istringstream list(Read("toys.atlas"));
  std::string word, file, name;
  int width, height, found = 0;
  ASSERT_TRUE(list >> word >> file >> width >> height);
  std::string page = Read(file);
  ASSERT_EQ(page.size(), 16 + std::size_t(width) * height * 4);
  EXPECT_EQ(page.substr(0, 4), "PIX1");
  for (std::string line; std::getline(list, line);) {
    std::istringstream words(line);
    int number, x, y;
    if (!(words >> word >> name >> number >> x >> y) || !name.starts_with("brick")) continue;
    std::string rest;
    std::getline(words, rest);
    EXPECT_EQ(rest, " 8 4 64 0 1 2 1 3 1");
    for (auto [px, py] : {std::pair{x, y}, {x - 2, y - 2}, {x + 9, y + 5}}) {
      std::uint8_t pixel[4], half = 128;
      std::memcpy(pixel, &page[16 + (std::size_t(py) * width + px) * 4], 4);
      bool red = name == "brickRed";
      EXPECT_NEAR(pixel[red ? 0 : 2], half, 1) << name;
      EXPECT_EQ(pixel[red ? 2 : 0], 0) << name;
      EXPECT_NEAR(pixel[3], half, 1) << name;
    }
    found++;
  }
  EXPECT_EQ(found, 2);
}

TEST_F(AtlasToolTest, DrawsOnlyWhatChanged) {
  Draw("a/one.svg", Svg("<rect width=\"9\" height=\"9\"/>"));
  Draw("b/two.svg", Svg("<rect width=\"9\" height=\"9\"/>"));
  ASSERT_EQ(Run(), "");
  std::string before = Read("b.atlas");
  fs::file_time_type a = fs::last_write_time(out / "a.atlas"), b = fs::last_write_time(out / "b.atlas");
  Draw("b/two.svg", Svg("<rect width=\"8\" height=\"9\"/>"));
  ASSERT_EQ(Run(), "");
  EXPECT_EQ(fs::last_write_time(out / "a.atlas"), a);
  EXPECT_NE(fs::last_write_time(out / "b.atlas"), b);
  EXPECT_NE(Read("b.atlas"), before);
}

TEST_F(AtlasToolTest, MistakesAreNamedWithTheirPlace) {
  const std::string sprite = "<svg id=\"x\" width=\"4\" height=\"4\"/>";
  struct Case {
    std::string file, text, said;
  } cases[] = {
      {"g/broken.svg", "<svg>\n<rect\n</svg>", "broken.svg:"},
      {"g/twice.svg", Svg(sprite + "\n" + sprite), "twice.svg:3: x is drawn in"},
      {"g/nameless.svg", Svg("<svg width=\"4\" height=\"4\"/>"), "nameless.svg:2: a sprite needs an id"},
      {"g/beyond.svg", Svg("<svg id=\"y\" x=\"62\" width=\"4\" height=\"4\"/>"),
       "beyond.svg:2: y reaches beyond"},
      {"g/half.svg", Svg("<svg id=\"y\" width=\"5\" height=\"4\"/>", "data-zoom=\"0.5\""),
       "half.svg:2: width is no whole"},
      {"Wrong.sheet", "\n4 nobody", "Wrong.sheet:2: there is no sprite nobody"},
  };
  for (auto& c : cases) {
    Draw(c.file, c.text);
    EXPECT_NE(Run().find(c.said), std::string::npos) << c.said;
    fs::remove(art / c.file);
  }
}

}  // namespace
