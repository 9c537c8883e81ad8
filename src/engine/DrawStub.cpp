#include <filesystem>

#include "engine/Engine.h"
#include "engine/Resources.h"
__attribute__((weak)) std::string Resources::File(std::string_view path) {
  std::string file = Engine::Get().Options().content + "/" + std::string(path);
  return std::filesystem::exists(file) ? file : "";
}
