#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/type_info.h"
#include "puzzle/api/word_puzzle_level.h"

namespace Kestrova::WordPuzzle {

struct WordPuzzleChunkLevelWordDto {
    ENGINE_RECORD(WordPuzzleChunkLevelWordDto)
    std::optional<std::string> w;  // as it stands on the board, from its first cell
    bool v = false;                // vertical
    int row = 0, col = 0;
    std::optional<std::vector<int>> rls;  // letters that are shown from the start
};

// A level as the bank stores it. It doesn't say which language it is in.
struct WordPuzzleChunkLevelDto {
    ENGINE_RECORD(WordPuzzleChunkLevelDto)
    std::optional<std::string> id;
    std::string letters;  // of the wheel
    std::string
        pletters;  // several letters that share a tile, in the place of the two at `pair_1` and `pair_2`
    int pair_1 = 0, pair_2 = 0;
    int rows = 0, cols = 0;
    int mov = 0;
    std::optional<std::vector<std::string>> dws;  // words that count beside those of the board
    std::optional<std::vector<WordPuzzleChunkLevelWordDto>> ws;

    std::vector<int> ConnectedLettersIndexes() const;
};

// `revealedLetters` says what is shown from the start of words that don't say it themselves. Anything wrong with the
// record is an error that names it.
WordPuzzleLevelPtr BuildLevel(const WordPuzzleChunkLevelDto& record, const engine::Culture& culture,
                              const std::map<std::string, std::vector<int>>* revealedLetters = nullptr);

}  // namespace Kestrova::WordPuzzle
