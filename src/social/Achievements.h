// The achievements of the game services.
#pragma once

#include "engine/Scene.h"

class Achievements : public Component {
 public:
  static inline Once<Achievements> Instance;

  virtual void SectionHasAllStars(int sectionNum) = 0;
};
