#include "engine/loading/ContentFile.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/Resources.h"

std::shared_ptr<const ContentFile> ContentFile::Read(std::string_view path) {
  std::string name = std::string(path) + ".xml";
  auto bytes = Resources::Bytes(name);
  if (bytes) return Parse(std::move(name), std::move(*bytes));
  LogError("there is no content file \"{}\"", name);
  return nullptr;
}

std::shared_ptr<const ContentFile> ContentFile::Parse(std::string name, std::string text) {
  auto file = std::make_shared<ContentFile>();
  file->name = std::move(name);
  file->text = std::move(text);
  if (file->text.starts_with("\xEF\xBB\xBF")) file->text.erase(0, 3);
  auto result = file->document.load_buffer(file->text.data(), file->text.size(), pugi::parse_default,
                                           pugi::encoding_utf8);
  if (!result) {
    file->ComplainAt(std::size_t(result.offset), result.description());
    return nullptr;
  }
  if (!file->Check()) return nullptr;
  return file;
}

int ContentFile::LineOf(std::size_t offset) const {
  return 1 +
         int(std::count(text.begin(), text.begin() + std::ptrdiff_t(std::min(offset, text.size())), '\n'));
}

std::string ContentFile::Place(pugi::xml_node element, std::string_view attribute) const {
  std::size_t at = std::size_t(std::max<std::ptrdiff_t>(element.offset_debug(), 0));
  if (!attribute.empty()) {
    // Goes through the start tag: names stand outside of quotes.
    char quote = 0;
    for (std::size_t i = at; i < text.size(); i++) {
      char c = text[i];
      if (quote) {
        if (c == quote) quote = 0;
      } else if (c == '"' || c == '\'') {
        quote = c;
      } else if (c == '>') {
        break;
      } else if (std::string_view(" \t\r\n").find(c) != std::string_view::npos &&
                 text.compare(i + 1, attribute.size(), attribute) == 0 &&
                 std::string_view("= \t\r\n").find(text[i + 1 + attribute.size()]) !=
                     std::string_view::npos) {
        at = i + 1;
        break;
      }
    }
  }
  return fmt::format("{}:{}", name, LineOf(at));
}

void ContentFile::Complain(pugi::xml_node element, std::string_view attribute,
                           std::string_view message) const {
  LogPlace bare("");
  LogError("{}: {}", Place(element, attribute), message);
}

void ContentFile::ComplainAt(std::size_t offset, std::string_view message) const {
  LogPlace bare("");
  LogError("{}:{}: {}", name, LineOf(offset), message);
}

bool ContentFile::Check() const {
  CheckEntities();
  auto check = [&](auto& self, pugi::xml_node element, int depth) -> bool {
    if (depth > MostDepth) {
      Complain(element, {}, fmt::format("elements are nested deeper than {}", MostDepth));
      return false;
    }
    for (auto a : element.attributes())
      for (auto b = a.next_attribute(); b; b = b.next_attribute())
        if (std::string_view(a.name()) == b.name())
          Complain(element, a.name(), fmt::format("{} is given twice", a.name()));
    for (auto child : element.children())
      if (child.type() == pugi::node_element && !self(self, child, depth + 1)) return false;
    return true;
  };
  return check(check, Root(), 1);
}

void ContentFile::CheckEntities() const {
  for (std::size_t i = 0; (i = text.find_first_of("<&", i)) != text.npos; i++) {
    std::string_view rest = std::string_view(text).substr(i);
    if (rest.starts_with("<!--")) {
      i = std::min(text.find("-->", i), text.size() - 1);
    } else if (rest.starts_with("<![CDATA[")) {
      i = std::min(text.find("]]>", i), text.size() - 1);
    } else if (rest[0] == '&') {
      auto entity = rest.substr(0, std::min(rest.find(';'), std::size_t(12)) + 1);
      constexpr std::string_view known[] = {"&lt;", "&gt;", "&amp;", "&quot;", "&apos;"};
      bool number = entity.starts_with("&#") && entity.ends_with(';');
      if (!number && std::find(std::begin(known), std::end(known), entity) == std::end(known))
        ComplainAt(i, fmt::format("unknown entity {}", entity));
    }
  }
}
