// The screens of the desktop's game services: the list of achievements, and a note when one is unlocked.
#pragma once

#include <set>

#include "engine/Sprite.h"
#include "shell/UITemplateScroller.h"

class FxLanguage;
class Image;

struct AchievementItem {
  std::string id;
  bool isSection = false;
  int number = 0;  // of the level or section
  bool unlocked = false;

  const char* Key() const { return isSection ? "ACHIEVEMENT_SECTION" : "ACHIEVEMENT_LEVEL"; }
};

class AchievementRow final : public ScrollerRow<AchievementItem> {
 public:
  void Show(const AchievementItem& item, bool isResults) override;
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> label;
  Ref<Image> icon;
  SpriteRef levelSprite, sectionSprite;
  Ref<SceneObject> unlockedOb, lockedOb;
};

class AchievementsWindow final : public UITemplateScroller {
 public:
  static void Show(const std::set<std::string>& unlocked);
  static void Announce(const std::string& id);

  int ItemCount() const override { return int(items.size()); }
  void Bind(Fields& f) override;

 private:
  AnyRecord GetItemData(int index) override { return items[std::size_t(index)]; }

  Ref<FxLanguage> countTx;
  std::vector<AchievementItem> items;
};
