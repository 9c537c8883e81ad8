// A parsed content file that knows where everything in it stands. The XML reader lets several mistakes pass
// and knows no attribute's line, so these are looked for here.
#pragma once

#include <memory>
#include <pugixml.hpp>
#include <string>
#include <string_view>

class ContentFile {
 public:
  static constexpr int MostDepth = 64;

  // Null when there is no such file or it is no XML; then one line is logged. `path` is without extension.
  static std::shared_ptr<const ContentFile> Read(std::string_view path);
  static std::shared_ptr<const ContentFile> Parse(std::string name, std::string text);  // any thread

  const std::string& Name() const { return name; }  // "UI/Tip.xml"
  pugi::xml_node Root() const { return document.document_element(); }

  // "UI/Tip.xml:3", of an element or of one of its attributes.
  std::string Place(pugi::xml_node element, std::string_view attribute = {}) const;
  void Complain(pugi::xml_node element, std::string_view attribute, std::string_view text) const;

 private:
  void ComplainAt(std::size_t offset, std::string_view text) const;
  int LineOf(std::size_t offset) const;
  bool Check() const;
  void CheckEntities() const;

  std::string name, text;
  pugi::xml_document document;
};
