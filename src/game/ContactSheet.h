// Several screens at several moments in one picture, to look at a family at once.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Engine.h"
#include "engine/Sprite.h"

// One row a start, one column a moment (in seconds, rising). Each picture is half its size.
Picture ContactSheet(const std::vector<std::function<void(Engine&)>>& starts,
                     const std::vector<double>& moments, const EngineOptions& options);
