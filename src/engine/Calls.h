// Operations called by name, as buttons and animator cues do: "Buy 3" goes to the nearest component at or
// above the object that names `Buy` in its Bind; "#List.OnDown" says whose operation it is.
#pragma once

#include <string_view>

#include "engine/Ref.h"

class SceneObject;

namespace Calls {
// False, with a line logged, when nobody takes it. Arguments stand between spaces; the last one takes what is
// left.
bool Run(Ref<SceneObject> from, std::string_view call);
// Whether somebody would take it, for checks of content.
bool Known(Ref<SceneObject> from, std::string_view call);
}  // namespace Calls
