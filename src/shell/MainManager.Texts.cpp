#include "shell/MainManager.h"
#include "data/PlayerPrefsManager.h"

std::string MainManager::GetText(std::string_view tag) {
  std::string text(tag);
  if (state.languageJson)
    if (auto found = state.languageJson->find(text); found != state.languageJson->end()) text = found->second;
  return text;
}
