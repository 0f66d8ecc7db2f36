#pragma once

#include <cstdint>
#include <map>
#include <string_view>

// What the settings say that ship with the game, for tests that shall not change with them.

// How many levels a player has won when it begins for him: what a section of content/config describes, or a segment.
//
//     game.visitFarm(levelsUntil("teams"));
int levelsUntil(std::string_view section);
int levelsUntil(int segment);

// What one gets for money, by the number of the offer in content/config/pp.json: amounts by the numbers of the items.
std::map<int, std::int64_t> soldFor(int offer);
