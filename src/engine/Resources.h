// Everything under content/, by its path without extension: "UI/CoinStore", "Sprites/heart", "Sounds/song_map".
// Missing or of another type answers none and logs one line; a resource is loaded once and shared.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Routine.h"
#include "engine/SceneObject.h"

// A text file as it is.
struct TextAsset {
  std::string text;
  static std::shared_ptr<const TextAsset> Load(std::string_view path);
};

// The root of a screen or piece, to be copied by Instantiate. It never wakes itself. In content files a reference
// field without "#" names a template: gameBoosterPrefab="Game/Booster".
Ref<SceneObject> LoadTemplate(std::string_view path);

class Fields;

// A content file whose root is no object: tables and settings of the game. Derive, name the fields in Bind, and add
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
  RegisterData();
};
std::shared_ptr<DataAsset> LoadDataAsset(std::string_view path);
template <class T>
std::shared_ptr<const T> LoadData(std::string_view path) {
  return std::dynamic_pointer_cast<const T>(LoadDataAsset(path));
}

namespace Resources {
bool Exists(std::string_view path);
// Reads files and decodes them on another thread, so that the later loads are quick.
//   co_await Resources::Prepare("Scenes/Game");
Routine Prepare(std::string path);
void UnloadUnused();  // what nobody holds any more
// The content folder's absolute path of a file, for tools; empty when missing.
std::string File(std::string_view pathWithExtension);
}  // namespace Resources
