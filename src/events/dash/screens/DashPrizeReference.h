// One prize of a race as a row of its goods, each with its picture and how many. Goods beyond its slots
// aren't shown.
#pragma once

#include "data/records/DashEvents.h"
#include "engine/Component.h"

class Image;
class Text;

struct PrizeReference {
  Ref<SceneObject> root;
  Ref<Image> Icon;
  Ref<Text> Multiplier;
  void Bind(Fields& f);
};

class DashPrizeReference final : public Component {
 public:
  void Populate(const DashConfig::Prize& prize);
  void Bind(Fields& f) override;

 private:
  std::vector<PrizeReference> Reference;
};
