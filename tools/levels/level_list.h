#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "puzzle/api/level_record.h"

// Lists of levels as people read and edit them. Levels stand between empty lines, each with its number, the letters of
// its wheel and its difficulty, then the board, then the words that count beside those of the board:
//
//     14 tcai 0
//     cat.
//     .c..
//     .tic
//     + act tic
//
// Two letters of the wheel that share a tile stand first, in brackets: "(th)eym".
//
// The board is drawn as the player sees it, so horizontal words of languages that are written from right to left are
// reversed. Lines that begin with "#" are comments.

namespace Kestrova::Levels {

struct ListedLevel {
    int number = 0;
    std::string letters;
    int difficulty = 0;                 // 0 normal, 1 hard, 2 very hard
    std::vector<std::u32string> board;  // all rows are equally long; '.' where there is no letter
    std::vector<std::string> extraWords;
};

// Whoever fills a list up takes one in which levels are missing.
enum class Gaps { Refused, Allowed };

// An error of the kind Format names the line.
std::vector<ListedLevel> ReadLevelList(std::string_view text, Gaps gaps = Gaps::Refused);
std::string WriteLevelList(const std::vector<ListedLevel>& levels);

// As the game reads it.
WordPuzzle::WordPuzzleChunkLevelDto ToRecord(const ListedLevel& level);

}  // namespace Kestrova::Levels
