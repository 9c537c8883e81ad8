// The game playing by itself, where there is no display: taps about at random and takes pictures on the way.
#pragma once

#include <string>
#include <vector>

class Driver;

// Saves `pictures` of them into the folder, evenly over so many seconds, and gives their names.
std::vector<std::string> PlayByItself(Driver& driver, const std::string& folder, double seconds, int pictures);
