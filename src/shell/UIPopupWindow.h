// Base of the popups, which are opened by name through PopupManager. One that needs to be told something has
// a record of its own for it, and reads that in its `Open`:
//   const auto opening = args.Or<CoinStoreOpening>();
#pragma once

#include "shell/AnyRecord.h"
#include "shell/PopupName.h"
#include "shell/StackableWindow.h"

using PopupArgs = AnyRecord;

// What becomes of a popup when the scene changes.
enum class OverScenes { GOES, STAYS, STAYS_WHILE_PURCHASING };

class UIPopupWindow : public StackableWindow {
 public:
  virtual void Open(float delay = 0, const PopupArgs& args = {});
  virtual void Close();
  void CloseX() override;  // its click, then Close

  void Bind(Fields& f) override;

  PopupName popupName = PopupName::NONE;
  OverScenes overScenes = OverScenes::GOES;
};
