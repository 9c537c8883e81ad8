// The answer to a tap on something closed: it shakes its head, with a dull sound.
#pragma once

#include "engine/Ref.h"

class SceneObject;

void Wobble(Ref<SceneObject> object);
