// Keeps its object alive across scene changes. Only content files name it, so it has no header.
#include "engine/Scene.h"

class Permanent final : public Component {
 public:
  void OnCreate() override { KeepAcrossScenes(Owner()); }
};

static const Register<Permanent> type;
