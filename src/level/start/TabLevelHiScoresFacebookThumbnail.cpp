#include "level/start/TabLevelHiScoresFacebookThumbnail.h"

#include "data/DataManager.h"
#include "framework/GeneralFunctions.h"
#include "fx/AtlasGUI2.h"
#include "fx/FxLanguage.h"
#include "social/IFacebookManager.h"
#include "social/NameLabel.h"

static const Register<TabLevelHiScoresFacebookThumbnail> type;

void TabLevelHiScoresFacebookThumbnail::Bind(Fields& f) {
  f("nameTx", nameTx)("scoreTx", scoreTx)("posTx", posTx)("userIm", userIm)("portraitIm", portraitIm);
}

void TabLevelHiScoresFacebookThumbnail::SetScore(const UserLevelScore& row, int pos) {
  const bool own = row.profile == DataManager::Instance()->player;
  if (own)
    nameTx->SetTagText("YOU");
  else
    ShowName(*nameTx, row.profile->userName);
  portraitIm->color = own ? Color::Hex(0xE4FF00) : Color();
  scoreTx->SetText(GeneralFunctions::CultureNumberToString(row.score));
  posTx->SetText(pos);
  userIm->sprite = AtlasGUI2::state.sprFace;
  ServiceLocator::Resolve<IFacebookManager>()->LoadFacebookUserImage(row.profile, userIm);
}
