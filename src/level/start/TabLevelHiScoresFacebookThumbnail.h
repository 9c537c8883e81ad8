// One player in the strip of a level's scores: picture, name, score and rank.
#pragma once

#include "engine/Scene.h"

class FxLanguage;
class Image;
struct UserLevelScore;

class TabLevelHiScoresFacebookThumbnail final : public Component {
 public:
  void SetScore(const UserLevelScore& row, int pos);
  void Bind(Fields& f) override;

 private:
  Ref<FxLanguage> nameTx, scoreTx, posTx;
  Ref<Image> userIm, portraitIm;
};
