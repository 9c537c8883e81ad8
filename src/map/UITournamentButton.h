// The map's button to the star tournament.
#pragma once

#include "engine/Scene.h"

class UITournamentButton : public Component {
 public:
  static inline Once<UITournamentButton> Instance;

  virtual void Open(bool clickSound) = 0;  // reports back to the popup queue when there is nothing to open
};
