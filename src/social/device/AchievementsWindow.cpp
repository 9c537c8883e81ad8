#include "social/device/AchievementsWindow.h"

#include "data/DataManager.h"
#include "engine/Resources.h"
#include "framework/CoroutineExecutor.h"
#include "fx/FxLanguage.h"
#include "fx/WindowFx.h"
#include "shell/Curtain.h"
#include "shell/DragContainer.h"
#include "shell/MainManager.h"
#include "social/device/AchievementRules.h"

static const Register<AchievementsWindow> windowType;
static const Register<AchievementRow> rowType;

namespace {

// Those that the levels of this game allow, along the road.
std::vector<AchievementItem> Earnable() {
  std::vector<AchievementItem> items;
  for (auto& section : DataManager::Instance()->sectionList) {
    for (auto& level : section->levelList)
      items.push_back({AchievementRules::GetAchievementByBeatenLevel(level->num), false, level->num});
    items.push_back({AchievementRules::GetAchievementByCompletedSection(section->num), true, section->num});
  }
  std::erase_if(items, [](auto& item) { return item.id.empty(); });
  return items;
}

Routine ShowNote(AchievementItem item) {
  constexpr float Shown = 3;  // seconds
  co_await Until([] { return !Curtain::Instance || !Curtain::Instance->ActiveAndEnabled(); });
  auto stage = MainManager::Instance->Owner();
  do co_await Seconds(1);
  while (stage->Find("AchievementNote"));  // a land's last level may bring two
  auto note = Instantiate(LoadTemplate("Social/AchievementNote"), stage);
  note->GetInChildren<AchievementRow>(true)->Show(item, false);
  note->Get<FxPopInOut>()->Open();
  co_await Seconds(Shown);
  if (note) note->Get<FxPopInOut>()->Close(0, true);
}

}  // namespace

void AchievementRow::Bind(Fields& f) {
  f("label", label)("icon", icon)("levelSprite", levelSprite)("sectionSprite", sectionSprite);
  f("unlockedOb", unlockedOb)("lockedOb", lockedOb);
}

void AchievementRow::Show(const AchievementItem& item, bool) {
  label->Setup();
  label->SetTagTextAndValue(item.Key(), item.number);
  icon->sprite = item.isSection ? sectionSprite : levelSprite;
  icon->color.a = item.unlocked ? 1 : 0.45f;
  unlockedOb->SetActive(item.unlocked);
  lockedOb->SetActive(!item.unlocked);
}

void AchievementsWindow::Bind(Fields& f) {
  UITemplateScroller::Bind(f);
  f("countTx", countTx);
}

void AchievementsWindow::Show(const std::set<std::string>& unlocked) {
  auto window = FindLoaded<AchievementsWindow>(true);
  if (!window)
    window = Instantiate(LoadTemplate("UI/Achievements"), MainManager::Instance->popupParent)
                 ->Get<AchievementsWindow>();
  window->items = Earnable();
  int count = 0;
  for (auto& item : window->items) count += item.unlocked = unlocked.contains(item.id);
  window->Owner()->SetLast();
  window->Open();
  window->m_dragRect->Reset();
  window->countTx->SetText(fmt::format("{} / {}", count, window->items.size()));
}

void AchievementsWindow::Announce(const std::string& id) {
  for (auto& item : Earnable()) {
    item.unlocked = true;
    if (item.id == id) LazySLV<ICoroutineExecutor>()->Run(ShowNote(item));
  }
}
