/*
 * Finds content by relative path in a list of folders and keeps what was loaded in one Store,
 * under that path. A template goes from ContentFile to TemplateLoader, which comes back to
 * LoadTemplate for the pieces it uses. Prepare does the reading and parsing on another thread and
 * leaves the results in the Store, where LoadTemplate picks them up; objects are built only after
 * that. Failed loads are remembered as well, as null entries.
 */
#include "engine/Resources.h"

#include <filesystem>
#include <future>
#include <unordered_map>

#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/loading/ContentFile.h"
#include "engine/loading/TemplateLoader.h"
#include "engine/text/Typeface.h"

namespace fs = std::filesystem;

namespace {

std::vector<fs::path> Folders() {
  if (auto& given = Engine::Get().Options().content; !given.empty()) return {given};
  // The program lies in build/play: from there up to the source tree.
  std::vector<fs::path> found;
  std::error_code error;
  fs::path folder = fs::read_symlink("/proc/self/exe", error).parent_path();
  // Looks at build/play, build and the source tree. Each find goes to the front, so the uppermost
  // folder is searched first. If the link can't be read the path is empty and the loop doesn't
  // run.
  for (int i = 0; i < 3 && folder.has_relative_path(); i++, folder = folder.parent_path())
    if (fs::is_directory(folder / "content", error)) found.insert(found.begin(), folder / "content");
  return found;
}

using Parsed = std::unordered_map<std::string, std::shared_ptr<const ContentFile>>;

// A null root with `loading` set is a template being built; without it, one that failed.
struct Template {
  std::unique_ptr<SceneObject> root;
  bool loading = false;
};

struct Store {
  std::vector<fs::path> folders = Folders();
  std::unordered_map<std::string, Template> templates;
  std::unordered_map<std::string, std::shared_ptr<const TextAsset>> texts;
  std::unordered_map<std::string, std::shared_ptr<DataAsset>> data;
  Parsed parsed;  // ahead of their use

  Store() {
    Engine::Get().On(Engine::Phase::SHUTDOWN, "templates", [this] { templates.clear(); });
  }
};
Store& TheStore() { return Engine::Get().Part<Store>(); }

// Made at first use and never destroyed, so types can be added during static initialization in any
// order. The keys are views: the characters of a type's name must live as long as the map.
std::unordered_map<std::string_view, DataType>& DataTypes() {
  static auto& types = *new std::unordered_map<std::string_view, DataType>;
  return types;
}

}  // namespace

// ---- Files

namespace {
// Any thread.
std::string Locate(const std::vector<fs::path>& folders, std::string_view path) {
  // An absolute path or one with ".." gives the empty string, just like a file that isn't there.
  // Otherwise the first folder that has the file wins.
  fs::path relative(path);
  for (auto& part : relative)
    if (part == ".." || relative.is_absolute()) return {};
  std::error_code error;
  for (auto& folder : folders)
    if (fs::exists(folder / relative, error)) return (folder / relative).string();
  return {};
}
}  // namespace

std::string Resources::File(std::string_view path) { return Locate(TheStore().folders, path); }
// The leading :: is needed because inside Resources the name Files means the method.
std::optional<std::string> Resources::Bytes(std::string_view path) { return ::Files::Read(File(path)); }

// Compares without extension: "UI/Tip" is met by UI/Tip.xml, while "UI/Tip.xml" is not. A folder
// that can't be opened gives an empty iteration, because the error is passed in.
bool Resources::Exists(std::string_view path) {
  fs::path relative(path);
  std::error_code error;
  for (auto& folder : TheStore().folders)
    for (auto& entry : fs::directory_iterator(folder / relative.parent_path(), error))
      if (entry.path().stem() == relative.filename()) return true;
  return false;
}

std::vector<std::string> Resources::Files(std::string_view folder, std::string_view extension) {
  std::vector<std::string> files;
  std::error_code error;
  for (auto& root : TheStore().folders)
    for (auto& entry : fs::directory_iterator(root / folder, error))
      if (entry.path().extension() == extension) files.push_back(entry.path().string());
  // Directory order is unspecified; sorting makes the result repeatable.
  std::sort(files.begin(), files.end());
  return files;
}

// ---- Texts

std::shared_ptr<const TextAsset> TextAsset::Load(std::string_view path) {
  auto& texts = TheStore().texts;
  if (auto known = texts.find(std::string(path)); known != texts.end()) return known->second;
  std::shared_ptr<TextAsset> text;
  // The order decides when one name has several extensions. The empty one comes last, for paths
  // that already carry theirs.
  for (auto extension : {".txt", ".json", ".csv", ".xml", ""})
    if (auto bytes = Resources::Bytes(std::string(path) + extension)) {
      text = std::make_shared<TextAsset>(std::move(*bytes));
      break;
    }
  if (!text) LogError("there is no text \"{}\"", path);
  // A null is kept too, so a missing text is searched for and logged once until UnloadUnused drops
  // the entry.
  return texts[std::string(path)] = text;
}

// ---- Templates

Ref<SceneObject> LoadTemplate(std::string_view path) {
  auto& templates = TheStore().templates;
  // The entry must exist before loading starts, since that is how a nested call notices a circle.
  // Nested calls may add entries, but `entry` stays valid: rehashing an unordered_map doesn't move
  // its elements.
  auto [known, fresh] = templates.try_emplace(std::string(path));
  Template& entry = known->second;
  if (!fresh) {
    // If A uses B and B uses A, the second call for A lands here and returns null, as the root is
    // set only once it is complete.
    if (entry.loading)
      LogError("{} uses itself", path);
    else if (!entry.root)
      LogError("there is no template \"{}\"", path);
    return entry.root.get();
  }
  // Takes the prepared file out of the Store, so its document is freed when this call ends.
  auto ahead = TheStore().parsed.extract(known->first);
  auto file = ahead ? ahead.mapped() : ContentFile::Read(path);
  if (!file) return {};
  if (!TemplateLoader::IsObject(file->Root().name())) {
    file->Complain(file->Root(), {}, fmt::format("{} is no object", file->Root().name()));
    return {};
  }
  entry.loading = true;
  entry.root = TemplateLoader(*file).LoadObject(path);
  entry.loading = false;
  return entry.root.get();
}

namespace {
// Any thread.
void ParseWithPieces(const std::vector<fs::path>& folders, const std::string& path, Parsed& parsed) {
  std::string name = path + ".xml";
  // The test for a known path ends the recursion where pieces use each other, and spares a second
  // read of a shared piece. The entry is made before the descent for that reason.
  auto bytes = parsed.contains(path) ? std::nullopt : Files::Read(Locate(folders, name));
  if (!bytes) return;
  auto file = parsed[path] = ContentFile::Parse(name, std::move(*bytes));
  if (!file) return;
  for (auto& use : file->Root().select_nodes("descendant-or-self::use/@template"))
    ParseWithPieces(folders, use.attribute().value(), parsed);
}
}  // namespace

Routine Resources::Prepare(std::string path) {
  // The folders are copied so that the thread doesn't touch the Store. The async policy matters: a
  // deferred future would never report ready, and the wait below would not end.
  auto reading = std::async(std::launch::async, [path, folders = TheStore().folders] {
    Parsed parsed;
    ParseWithPieces(folders, path, parsed);
    return parsed;
  });
  co_await Until(
      [&reading] { return reading.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
  auto& store = TheStore();
  // Templates already loaded or tried are left out, as nothing would take their files out of
  // `parsed` again.
  for (auto& [name, file] : reading.get())
    if (file && !store.templates.contains(name)) store.parsed.emplace(name, file);
  LoadTemplate(path);
}

// ---- Data assets

void DataType::Add(const DataType& type) {
  if (!DataTypes().emplace(type.name, type).second) LogError("two data types are called {}", type.name);
}

std::shared_ptr<DataAsset> LoadDataAsset(std::string_view path) {
  auto& data = TheStore().data;
  if (auto known = data.find(std::string(path)); known != data.end()) return known->second;
  std::shared_ptr<DataAsset> asset;
  if (auto file = ContentFile::Read(path)) {
    if (auto type = DataTypes().find(file->Root().name()); type != DataTypes().end()) {
      asset = type->second.create();
      Layout layout;
      Fields fields(layout, asset.get());
      // Bind describes the asset's fields in `layout`, by which LoadRecord finds them, so it must
      // come first. OnLoad comes last and sees the values of the file.
      asset->Bind(fields);
      TemplateLoader(*file).LoadRecord(layout, asset.get());
      Guard(type->first, [&] { asset->OnLoad(); });
    } else {
      file->Complain(file->Root(), {}, fmt::format("there is no data type {}", file->Root().name()));
    }
  }
  return data[std::string(path)] = asset;
}

// Fills the caller's record afresh at each call, without a cache. True means that the root element
// had the right name; single bad fields are reported but don't change the result.
bool ReadRecord(std::string_view path, std::string_view name, const Layout& layout, void* record) {
  auto file = ContentFile::Read(path);
  if (!file) return false;
  if (file->Root().name() != name)
    return file->Complain(file->Root(), {}, fmt::format("this is no {}", name)), false;
  TemplateLoader(*file).LoadRecord(layout, record);
  return true;
}

// ---- Memory

void Resources::UnloadUnused() {
  auto& store = TheStore();
  // A count of 1 is the map's own hold. Null entries count 0 and go as well, so a failed load is
  // tried again afterwards. Templates are not touched here.
  auto unused = [](auto& entry) { return entry.second.use_count() <= 1; };
  std::erase_if(store.texts, unused);
  std::erase_if(store.data, unused);
  Letters::Get().LetGo();
}
