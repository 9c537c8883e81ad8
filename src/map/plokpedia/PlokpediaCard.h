// One card of the album. Eighteen stand for all: one that scrolls out of sight comes in again at the other
// end, as the card six rows on.
#pragma once

#include "engine/Scene.h"

class FxLanguage;
class FxPopInOut;

class PlokpediaCard final : public Component {
 public:
  static constexpr int InUse = 18, InARow = 3;
  static constexpr float RowHeight = 3.15f, ColumnWidth = 2.5f;

  void Set(int cardId, float delay);
  void Init();  // draws it for its number
  void OnClick();
  void Close();  // pops out and goes

  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  bool Recycle();  // true: it is another card now

  Ref<FxPopInOut> pop;
  Ref<SceneObject> slotOb, backOb, cardOb, monumentT, monumentOb;
  Ref<FxLanguage> baseNumberTx, baseLevelsTx, nameTx, numberTx;
  int cardId = 0;
};
