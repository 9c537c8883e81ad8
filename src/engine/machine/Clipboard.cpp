#include "engine/Clipboard.h"

#include <SDL.h>

#include "engine/Engine.h"

namespace {
struct OwnClipboard {
  std::string text;
};
}  // namespace

bool Clipboard::Set(const std::string& text) {
  if (Engine::Get().Options().window) return SDL_SetClipboardText(text.c_str()) == 0;
  Engine::Get().Part<OwnClipboard>().text = text;
  return true;
}

std::string Clipboard::Get() {
  if (!Engine::Get().Options().window) return Engine::Get().Part<OwnClipboard>().text;
  const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
  return text ? text.get() : "";
}
