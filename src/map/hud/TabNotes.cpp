#include "map/hud/TabNotes.h"

#include "data/PlokConfigurations.h"
#include "data/records/FeatureFlags.h"
#include "engine/Graphic.h"
#include "engine/Resources.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxLanguage.h"
#include "fx/PlokBricksConfigurator.h"
#include "fx/WindowFx.h"
#include "map/Map.h"
#include "map/MapGUI.h"
#include "shell/MainManager.h"

static const Register<TabNotes> type;

namespace {

struct Note {
  QueueTab tab;
  const char *title, *head, *info, *button;
  bool cross;  // also closes by its cross
};
constexpr Note Notes[] = {
    {QueueTab::WELCOME_NOTE, "WELCOME_TITLE", "WELCOME_HEAD", "WELCOME_INFO", "OKAY", false},
    {QueueTab::UNLOCKED_UNDO_NOTE, "UNLOCKED_UNDO_TITLE", "UNDO", "UNLOCKED_UNDO_INFO", "GREAT", true},
    {QueueTab::UNLOCKED_WILD_BRICK_NOTE, "UNLOCKED_WILD_BRICK_TITLE", "WILD_BRICK",
     "UNLOCKED_WILD_BRICK_INFO", "GREAT", true},
    {QueueTab::WALL_NOTE, "WALL_TITLE", "WALL_HEAD", "WALL_NOTE", "OKAY", true},
    {QueueTab::HAT_TRICK_NOTE, "HAT_TRICK", "", "HAT_TRICK_INFO", "GREAT", false},
};

}  // namespace

void TabNotes::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("titleTx", titleTx)("headTx", headTx);
  f("infoTx", infoTx)("continueTx", continueTx)("welcomeOb", welcomeOb)("BoosterObj", BoosterObj);
  f("WallOb", WallOb)("hatTrickOb", hatTrickOb)("buttonClose", buttonClose);
  f("Continue", &TabNotes::Continue);
}

void TabNotes::Open(QueueTab tab) {
  Enter();
  for (auto& content : {welcomeOb->Owner(), BoosterObj->Owner(), WallOb, hatTrickOb})
    content->SetActive(false);
  buttonClose->SetActive(true);

  auto note = std::find_if(std::begin(Notes), std::end(Notes), [&](auto& n) { return n.tab == tab; });
  if (note == std::end(Notes)) return;
  titleTx->SetTagText(note->title);
  if (*note->head)
    headTx->SetTagText(note->head);
  else
    headTx->SetText("");
  infoTx->SetTagText(note->info);
  continueTx->SetTagText(note->button);
  buttonClose->SetActive(note->cross);

  auto show = [](const Ref<Image>& image, SpriteRef sprite) {
    image->Owner()->SetActive(true);
    image->sprite = std::move(sprite);
  };
  if (tab == QueueTab::WELCOME_NOTE) {
    show(welcomeOb, Sprite::Load("Sprites/Welcome"));
    panel.As<FxMoveInOutTab>()->OnMoveOutFinish.Add(*this, &TabNotes::OnWelcomeNoteClose);
  }
  if (tab == QueueTab::UNLOCKED_UNDO_NOTE) show(BoosterObj, AtlasGUI2::state.sprUndo);
  if (tab == QueueTab::UNLOCKED_WILD_BRICK_NOTE) show(BoosterObj, _configurator->sprWildBrick);
  if (tab == QueueTab::WALL_NOTE) WallOb->SetActive(true);
  if (tab == QueueTab::HAT_TRICK_NOTE) {
    hatTrickOb->SetActive(true);
    if (MainManager::configurations().FeatureFlags()->useEnergySystem)
      infoTx->SetTagText("HAT_TRICK_ENERGY_INFO");
    if (MapGUI::Instance) MapGUI::Instance->HatTrickPopupSeen();
  }
}

void TabNotes::Continue() {
  ClickSound();
  Close();
}

void TabNotes::CloseX() {
  ClickCloseSound();
  Close();
}

void TabNotes::Close() {
  if (Leave() && WallOb->ActiveSelf() && Map::Instance) Map::Instance->stillHasASkyDoor = false;
}

// The welcome picture is large and seen once.
void TabNotes::OnWelcomeNoteClose() {
  panel.As<FxMoveInOutTab>()->OnMoveOutFinish.Remove(*this, &TabNotes::OnWelcomeNoteClose);
  welcomeOb->sprite = nullptr;
  welcomeOb->Owner()->SetActive(false);
  Resources::UnloadUnused();
}
