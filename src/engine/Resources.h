// Everything under content/, by its path without extension: "UI/CoinStore", "Sprites/heart",
// "Sounds/song_map". Missing or of another type answers none and logs one line; a resource is loaded once and
// shared.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Fields.h"
#include "engine/Routine.h"
#include "engine/SceneObject.h"

// A text file as it is.
struct TextAsset {
  std::string text;
  static std::shared_ptr<const TextAsset> Load(std::string_view path);
};

// The root of a screen or piece, to be copied by Instantiate. It never wakes itself. In content files a
// reference field without "#" names a template: gameBoosterPrefab="Game/Booster".
Ref<SceneObject> LoadTemplate(std::string_view path);

// An attribute that no component of the object names goes to a companion of one of them, which is added for
// it: so <text key="YES"/> gets a label component of the game.
//   static const Companion keys{"Text", "FxLanguage"};
struct Companion {
  Companion(std::string_view of, std::string_view added);
};

// A content file whose root is no object: tables and settings of the game. Derive, name the fields in
// Bind, and add
//   static const RegisterData<PlokAnimConfig> type;
// to the source file; load with LoadData<PlokAnimConfig>("PlokAnimConfig").
class DataAsset {
 public:
  virtual ~DataAsset() = default;
  virtual void Bind(Fields& f) = 0;
  virtual void OnLoad() {}  // after the fields are filled
};
struct DataType {
  std::string_view name;
  std::shared_ptr<DataAsset> (*create)();
  static void Add(const DataType& type);
};
template <class T>
struct RegisterData {
  RegisterData() {
    DataType::Add({TypeName<T>(), [] { return std::shared_ptr<DataAsset>(std::make_shared<T>()); }});
  }
};
std::shared_ptr<DataAsset> LoadDataAsset(std::string_view path);
template <class T>
std::shared_ptr<const T> LoadData(std::string_view path) {
  return std::dynamic_pointer_cast<const T>(LoadDataAsset(path));
}

// Fills a plain record from a content file whose root element bears its name: <TextMaterial fill="#ffffff"
// …/>. False, with a line logged, when the file is missing or something else.
bool ReadRecord(std::string_view path, std::string_view name, const Layout& layout, void* record);
template <Record T>
std::shared_ptr<const T> LoadRecord(std::string_view path) {
  auto record = std::make_shared<T>();
  return ReadRecord(path, TypeName<T>(), LayoutOf<T>(), record.get()) ? record : nullptr;
}

namespace Resources {
bool Exists(std::string_view path);
// Reads a template's files on another thread, then builds it and what it uses, so that the later load is
// quick.
//   co_await Resources::Prepare("Scenes/Game");
Routine Prepare(std::string path);
void UnloadUnused();  // what nobody holds any more
// The absolute path of a content file or folder; empty when missing. What is drawn or written by hand comes
// before what the build made, and that before what lies beside the program.
std::string File(std::string_view pathWithExtension);
std::vector<std::string> Files(std::string_view folder, std::string_view extension);  // absolute, sorted
std::optional<std::string> Bytes(std::string_view pathWithExtension);
}  // namespace Resources
