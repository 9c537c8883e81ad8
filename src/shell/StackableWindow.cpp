#include "shell/StackableWindow.h"

#include "fx/Sounds.h"
#include "shell/MainManager.h"

void StackableWindow::StackWindow() {
  if (!MainManager::Instance) return;
  auto& windows = MainManager::Instance->windowsList;
  Ref<StackableWindow> self(*this);
  if (std::find(windows.begin(), windows.end(), self) == windows.end()) windows.push_back(self);
}

void StackableWindow::UnstackWindow() {
  if (!MainManager::Instance) return;
  Ref<StackableWindow> self(*this);
  std::erase_if(MainManager::Instance->windowsList, [&](auto& w) { return !w || w == self; });
}

void StackableWindow::ClickSound() {
  if (Sounds::Instance) Sounds::Instance->Play_Click_General();
}
void StackableWindow::ClickCloseSound() {
  if (Sounds::Instance) Sounds::Instance->Play_Click_Close();
}
