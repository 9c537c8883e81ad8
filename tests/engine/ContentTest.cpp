// Every screen and piece of the game's content loads without a complaint.
#include "engine/ContentFixture.h"
#include "engine/loading/ContentFile.h"
#include "engine/loading/TemplateLoader.h"

namespace {

TEST(ContentTest, EveryTemplateLoadsWithoutAComplaint) {
  std::vector<std::string> lines;
  SetLogSink([&](Severity, std::string_view line) { lines.emplace_back(line); });
  {
    Engine engine{{.drawing = false}};
    std::filesystem::path root = std::filesystem::path(Resources::File("Common")).parent_path();
    for (auto& entry : std::filesystem::recursive_directory_iterator(root)) {
      if (entry.path().extension() != ".xml") continue;
      std::string path = entry.path().lexically_relative(root).replace_extension().string();
      auto file = ContentFile::Read(path);
      if (file && TemplateLoader::IsObject(file->Root().name())) LoadTemplate(path);
    }
  }
  SetLogSink({});
  std::string all;
  // Screens may be drawn before their classes are written.
  for (auto& line : lines)
    if (line.find("there is no component") == line.npos) all += line + "\n";
  EXPECT_EQ(all, "");
}

}  // namespace
