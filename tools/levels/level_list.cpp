/*
 * Turns the text of a level list into ListedLevel values, writes them back as text, and derives
 * from one of them the record that the game loads. Boards hold one character per cell, so that an
 * index is a column, while letters and words stay encoded text. ToRecord counts on rows of equal
 * length, which ReadLevelList enforces. Comments in a list aren't kept, so reading and writing it
 * again drops them.
 */
#include "tools/levels/level_list.h"

#include <algorithm>

#include "engine/base/digest.h"
#include "engine/base/text.h"

namespace Kestrova::Levels {

using engine::Error;
using engine::ErrorKind;
using WordPuzzle::WordPuzzleChunkLevelDto;

namespace {

// More than anybody needs: levels of the bank can't be lost, and the counter of moves stays hidden.
constexpr int FreeMoves = 500;

std::u32string Characters(std::string_view text) {
    std::u32string characters;
    for (std::size_t i = 0; i < text.size();) characters += engine::nextCharacter(text, i);
    return characters;
}

std::string Text(std::u32string_view characters) {
    std::string text;
    for (const char32_t character : characters) engine::appendCharacter(text, character);
    return text;
}

std::vector<std::string> Words(std::string_view line) {
    std::vector<std::string> words;
    for (const std::string_view word : engine::split(line, ' ')) {
        if (!word.empty()) words.emplace_back(word);
    }
    return words;
}

// A game that was begun goes on only if its level still has this id. So it changes with the letters and the board, but
// not with the order of the letters or the extra words.
std::string IdOf(const ListedLevel& level) {
    // The sort goes by bytes and takes the brackets along: "tcai" and "acit" give the same id,
    // "(ea)tnh" and "eatnh" don't.
    std::string content = level.letters;
    std::ranges::sort(content);
    for (const std::u32string& row : level.board) content += "\n" + Text(row);
    return std::to_string(level.number) + "-" + engine::md5Hex(content).substr(0, 6);
}

}  // namespace

std::vector<ListedLevel> ReadLevelList(std::string_view text, Gaps gaps) {
    std::vector<ListedLevel> levels;
    bool isInside = false;
    int number = 0;
    for (const std::string_view line : engine::split(text, '\n')) {
        ++number;
        const auto refuse = [&](const char* reason) {
            return Error(ErrorKind::Format, "Line " + std::to_string(number) + ": " + reason);
        };
        // This comes before the test for an empty line, so a comment within a level doesn't end
        // it.
        if (line.starts_with('#')) continue;
        if (line.empty()) {
            isInside = false;
        } else if (!isInside) {
            const std::vector<std::string> head = Words(line);
            if (head.size() != 3)
                throw refuse("a level begins with its number, its letters and its difficulty.");
            const int next = levels.empty() ? 1 : levels.back().number + 1;
            // A number that can't be read becomes 0, which is below any expected one and is
            // refused further down.
            levels.push_back({engine::parseInt(head[0]).value_or(0),
                              head[1],
                              engine::parseInt(head[2]).value_or(-1),
                              {},
                              {}});
            // After level 14 the next is 15: 17 leaves 2 missing, which only Gaps::Allowed
            // accepts, while a second 14 gives -1 and is always refused.
            const int missing = levels.back().number - next;
            if (missing < 0 || (missing > 0 && gaps == Gaps::Refused))
                throw refuse("levels are numbered in turn.");
            isInside = true;
        } else if (line.starts_with("+ ")) {
            const std::vector<std::string> words = Words(line.substr(2));
            levels.back().extraWords.insert(levels.back().extraWords.end(), words.begin(), words.end());
        } else {
            std::vector<std::u32string>& board = levels.back().board;
            board.push_back(Characters(line));
            if (board.back().size() != board.front().size())
                throw refuse("rows of a board are equally long.");
        }
    }
    return levels;
}

std::string WriteLevelList(const std::vector<ListedLevel>& levels) {
    constexpr std::size_t longestLine = 110;
    std::string text;
    for (const ListedLevel& level : levels) {
        text += "\n" + std::to_string(level.number) + " " + level.letters + " " +
                std::to_string(level.difficulty) + "\n";
        for (const std::u32string& row : level.board) text += Text(row) + "\n";
        std::string line;
        for (const std::string& word : level.extraWords) {
            // The space isn't counted, hence ">=": 104 bytes and a word of 5 make a line of just
            // 110, and a word of 6 starts a new one. A word that is too long by itself still gets
            // a line.
            if (!line.empty() && line.size() + word.size() >= longestLine) {
                text += line + "\n";
                line.clear();
            }
            line += (line.empty() ? "+ " : " ") + word;
        }
        if (!line.empty()) text += line + "\n";
    }
    return text;
}

// Words aren't stored in a level but found on its board, rows first, then columns. Rows are read
// from left to right as they stand, so make_levels turns mirrored ones back before it calls this.
WordPuzzleChunkLevelDto ToRecord(const ListedLevel& level) {
    WordPuzzleChunkLevelDto record;
    record.id = IdOf(level);
    record.letters = level.letters;
    // "(ea)tnh": what stands in brackets shares a tile.
    if (const std::size_t end = level.letters.find(')');
        level.letters.starts_with('(') && end != std::string::npos) {
        // For "(ea)tnh" the bracket closes at 3, so pletters is "ea" and letters becomes "eatnh".
        record.pletters = level.letters.substr(1, end - 1);
        record.letters = record.pletters + level.letters.substr(end + 1);
        record.pair_2 = 1;
    }
    record.rows = static_cast<int>(level.board.size());
    record.cols = level.board.empty() ? 0 : static_cast<int>(level.board.front().size());
    record.mov = FreeMoves;
    record.dws = level.extraWords;
    record.ws.emplace();

    // Beyond the edge everything is free. The scan below goes one step too far on purpose, so that
    // a word touching the edge is ended like any other.
    const auto letterAt = [&](int row, int col) {
        return row < record.rows && col < record.cols ? level.board[row][col] : U'.';
    };
    for (const bool isVertical : {false, true}) {
        for (int line = 0; line < (isVertical ? record.cols : record.rows); ++line) {
            std::u32string word;
            for (int i = 0; i <= (isVertical ? record.rows : record.cols); ++i) {
                const char32_t letter = isVertical ? letterAt(i, line) : letterAt(line, i);
                if (letter != U'.') {
                    word += letter;
                    continue;
                }
                // In the row ".tic" the word ends at i = 4, so it starts at 4 - 3 = 1. Single
                // letters are passed over, as they belong to a word of the other direction.
                const int first = i - static_cast<int>(word.size());
                if (word.size() > 1) {
                    record.ws->push_back({Text(word), isVertical, isVertical ? first : line,
                                          isVertical ? line : first, std::nullopt});
                }
                word.clear();
            }
        }
    }
    return record;
}

}  // namespace Kestrova::Levels
