#include "engine/Calls.h"

#include "engine/Component.h"
#include "engine/Log.h"

namespace {

struct Target {
  Ref<Component> component;
  const Method* method = nullptr;
};

Target MethodOn(const SceneObject& object, std::string_view name) {
  for (auto& c : object.Components())
    if (auto* m = c->Type().TheLayout().FindMethod(name)) return {c, m};
  return {};
}

// The nearest object of that name: the object itself, what is below it, below its parent, and so on.
Ref<SceneObject> Nearest(Ref<SceneObject> from, std::string_view path) {
  for (; from; from = from->Parent()) {
    if (from->name == path) return from;
    if (auto found = from->Find(path)) return found;
  }
  return {};
}

Target FindTarget(Ref<SceneObject> from, std::string_view name) {
  if (name.starts_with('#')) {
    std::size_t dot = name.rfind('.');
    if (dot == name.npos) return {};
    auto owner = Nearest(from, name.substr(1, dot - 1));
    return owner ? MethodOn(*owner, name.substr(dot + 1)) : Target();
  }
  for (; from; from = from->Parent())
    if (auto found = MethodOn(*from, name); found.method) return found;
  return {};
}

std::string_view TakeWord(std::string_view& text) {
  while (text.starts_with(' ')) text.remove_prefix(1);
  auto word = text.substr(0, text.find(' '));
  text.remove_prefix(word.size());
  while (text.starts_with(' ')) text.remove_prefix(1);
  return word;
}

}  // namespace

bool Calls::Known(Ref<SceneObject> from, std::string_view call) {
  return FindTarget(from, TakeWord(call)).method;
}

bool Calls::Run(Ref<SceneObject> from, std::string_view call) {
  std::string_view rest = call, name = TakeWord(rest);
  auto [component, method] = FindTarget(from, name);
  if (!method) return LogError("{}: nobody takes the call \"{}\"", from ? from->name : "?", call), false;
  std::vector<std::string_view> arguments;
  while (arguments.size() + 1 < method->arguments && !rest.empty()) arguments.push_back(TakeWord(rest));
  if (!rest.empty() && method->arguments > 0) arguments.push_back(std::exchange(rest, {}));
  if (arguments.size() == method->arguments && rest.empty() && method->call(*component, arguments))
    return true;
  return LogError("{}: \"{}\" does not fit {}'s {}", from->name, call, component->Type().name, name), false;
}
