// Levels for the level player: those we ship, and others made up by chance with every kind of brick and every
// shape of board, which find what no designed level would.
#pragma once

#include <memory>
#include <vector>

#include "data/Level.h"

// All of one section file after the other, with their parts; bonus levels among them.
std::vector<std::shared_ptr<Level>> ShippedLevels();

std::shared_ptr<Level> RandomLevel(std::uint64_t seed);
