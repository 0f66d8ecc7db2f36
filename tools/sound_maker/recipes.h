#pragma once

#include <string_view>
#include <vector>

#include "sound.h"

struct Recipe {
    std::string_view name;
    Sound (*make)();
};

// All sounds and tracks of the game, by the name of their file.
const std::vector<Recipe>& recipes();
