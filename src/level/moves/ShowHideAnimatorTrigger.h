// Called by the cues of the clips that play before and after the out-of-moves popup: shows and hides their
// object, and asks for the popup.
#pragma once

#include "engine/Component.h"

class ShowHideAnimatorTrigger final : public Component {
 public:
  void Show() { Set(true); }
  void Hide() { Set(false); }
  void SendShowLevelOutOfMoves();
  void Bind(Fields& f) override;

 private:
  void Set(bool visible);
  Ref<SceneObject> _extraObj1;
};
