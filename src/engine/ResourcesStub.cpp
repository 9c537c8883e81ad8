#include "engine/Resources.h"
Ref<SceneObject> LoadTemplate(std::string_view) { return {}; }
