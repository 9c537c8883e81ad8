// The sheet over the track that lists the prize of each place. It fades in and out; the track's window shows
// it.
#pragma once

#include "engine/Component.h"

class DashPrizeReference;
struct DashConfig;

struct PrizeContainer {
  Ref<SceneObject> root;
  Ref<DashPrizeReference> prize;
  void Bind(Fields& f);
};

class DorraDashProgressInfoPopup final : public Component {
 public:
  void Show(const DashConfig& rules);
  void Hide();
  bool IsShown() const { return shown; }
  void Bind(Fields& f) override;

 private:
  std::vector<PrizeContainer> containers;
  float fadeTime = 0.3f;
  bool shown = false;
};
