// A spinner over the screen while a purchase, a video or a request of Facebook is under way; waits for the
// game's server have that of UIOverlay. It does not count: one Hide ends any number of Shows.
#pragma once

#include "engine/Scene.h"

class Loader final : public Component {
 public:
  static inline Once<Loader> Instance;

  void Show() { Owner()->SetActive(true); }
  void Hide() { Owner()->SetActive(false); }

  void OnCreate() override { Instance.Claim(*this); }
  void OnStart() override { Hide(); }
};
