// An engine with a content folder of its own, into which a test writes its files. Every line logged is kept.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Scene.h"

class ContentTest : public testing::Test {
 protected:
  ContentTest() {
    SetLogSink([this](Severity, std::string_view line) { lines.emplace_back(line); });
  }
  ~ContentTest() override {
    engine.reset();
    SetLogSink({});
    std::filesystem::remove_all(folder);
  }

  void Write(const std::string& path, std::string_view text) {
    auto file = std::filesystem::path(folder) / (path + ".xml");
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file) << text;
  }
  // Loads the text as a template and puts a copy into the scene.
  Ref<SceneObject> Show(std::string_view text, const std::string& path = "Screen") {
    Write(path, text);
    return Instantiate(LoadTemplate(path));
  }
  // The text in a fresh engine: what was loaded before is forgotten.
  void Restart() {
    engine.reset();
    lines.clear();
    engine = std::make_unique<Engine>(options);
  }

  std::string folder = (std::filesystem::temp_directory_path() /
                        ("plok_content_" + std::to_string(getpid()) + "_" + std::to_string(std::rand())))
                           .string();
  std::vector<std::string> lines;
  EngineOptions options{.drawing = false, .content = folder};
  std::unique_ptr<Engine> engine = std::make_unique<Engine>(options);
};
