// Turns a content file into a tree of objects with components. First the whole tree is built, then the fields
// are filled, so that every name in the file can be referred to from everywhere.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Component.h"
#include "engine/loading/ContentFile.h"

class TemplateLoader {
 public:
  static constexpr int MostObjects = 10000;

  explicit TemplateLoader(const ContentFile& file) : file(file) {}

  std::unique_ptr<SceneObject> LoadObject(std::string_view path);
  void LoadRecord(const Layout& layout, void* record);  // the root element is the record

  static bool IsObject(std::string_view element);

 private:
  struct Made {
    pugi::xml_node element;
    SceneObject* object;
    Component* component;     // null: the element is the object itself
    std::size_t ownChildren;  // of a used piece: those that came with it
  };
  struct Place {
    Component* component = nullptr;
    const Field* field = nullptr;
    explicit operator bool() const { return field != nullptr; }
  };

  std::unique_ptr<SceneObject> Build(pugi::xml_node element, int depth);
  std::unique_ptr<SceneObject> CopyPiece(pugi::xml_node element, int depth);
  void BuildComponent(pugi::xml_node element, SceneObject& object, std::vector<Component*>& unclaimed);

  void FillObject(const Made& made);
  void SetObjectAttribute(const Made& made, pugi::xml_attribute attribute, SceneObject& object,
                          std::string_view name);
  static Place FindField(SceneObject& object, std::string_view name);
  static Place FindCompanionField(SceneObject& object, std::string_view name);
  Place FindFieldBelow(const Made& made, std::string_view name);

  void FillRecord(const Layout& layout, void* record, pugi::xml_node element, std::string_view label,
                  Component* component = nullptr, std::string_view known = {});
  void FillValue(const ValueType& type, void* value, pugi::xml_node element);
  void SetValue(const ValueType& type, void* value, std::string_view text, pugi::xml_node element,
                std::string_view attribute);
  void SetList(const ValueType& type, void* value, std::string_view text, pugi::xml_node element,
               std::string_view attribute);
  void SetReference(const ValueType& type, void* value, std::string_view text, pugi::xml_node element,
                    std::string_view attribute);
  SceneObject* Find(std::string_view path, SceneObject* from) const;
  void RefuseText(pugi::xml_node element) const;

  const ContentFile& file;
  std::vector<Made> made;
  std::unordered_multimap<std::string, SceneObject*> names;
  SceneObject* scope = nullptr;  // whose fields are being filled
  int objects = 0;
};
