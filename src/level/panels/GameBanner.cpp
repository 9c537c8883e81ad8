#include "level/panels/GameBanner.h"

#include "engine/Resources.h"
#include "fx/FxLanguage.h"
#include "fx/WindowFx.h"

static const Register<GameBanner> type;

void GameBanner::Bind(Fields& f) { f("labelTx", labelTx)("bannerInOut", bannerInOut); }

void GameBanner::ShowTagText(std::string_view key, float timer) {
  if (labelTx) labelTx->SetTagText(key);
  if (bannerInOut) bannerInOut->Open(0.1f, true, false, timer);
}

void GameBanner::Close() {
  if (bannerInOut) bannerInOut->Close();
}

// The start banner has gone: what the map scene left behind can go, too, while the player thinks.
void GameBanner::OnDisable() {
  if (++onDisableCounter == 2) Resources::UnloadUnused();
}
