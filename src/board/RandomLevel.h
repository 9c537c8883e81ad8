// Levels made up by chance, with every kind of brick and every shape of board: they find what no designed level would.
#pragma once

#include <memory>

#include "data/Level.h"

std::shared_ptr<Level> RandomLevel(std::uint64_t seed);
