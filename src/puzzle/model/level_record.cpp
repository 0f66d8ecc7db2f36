/*
 * Turns a stored level record into a playable level by feeding its words one by one to a
 * WordPuzzleLevelBuilder. BuildLevel places the board words first, then the extra words, and
 * builds last. It throws at the first board word that can't be placed, so a caller gets a full
 * level or none.
 */
#include "puzzle/api/level_record.h"

#include "engine/base/error.h"
#include "engine/base/type_builder.h"

namespace Kestrova::WordPuzzle {

ENGINE_DESCRIBE(WordPuzzleChunkLevelWordDto) {
    FIELD(w);
    FIELD(v);
    FIELD(row);
    FIELD(col);
    FIELD(rls);
}

ENGINE_DESCRIBE(WordPuzzleChunkLevelDto) {
    FIELD(id);
    FIELD(letters);
    FIELD(pletters);
    FIELD(pair_1);
    FIELD(pair_2);
    FIELD(rows);
    FIELD(cols);
    FIELD(mov);
    FIELD(dws);
    FIELD(ws);
}

// The pair counts only when pletters has text; otherwise pair_1 and pair_2 are ignored and the
// list is empty.
std::vector<int> WordPuzzleChunkLevelDto::ConnectedLettersIndexes() const {
    return pletters.empty() ? std::vector<int>() : std::vector{pair_1, pair_2};
}

WordPuzzleLevelPtr BuildLevel(const WordPuzzleChunkLevelDto& record, const engine::Culture& culture,
                              const std::map<std::string, std::vector<int>>* revealedLetters) {
    using Result = WordPuzzleLevelBuilder::WordValidationResult;
    const auto fail = [](const char* message) { return engine::Error(engine::ErrorKind::Argument, message); };
    if (!record.id) throw fail("Id is null");
    WordPuzzleLevelBuilder builder(*record.id, record.cols, record.rows, record.mov, culture);
    if (!record.ws) throw fail("Words are null");
    // Nobody could win it.
    if (record.ws->empty()) throw fail("There are no words");
    for (const WordPuzzleChunkLevelWordDto& word : *record.ws) {
        if (!word.w) continue;
        WordOptions options;
        // A list in the record wins over the shared map, even when it is empty. The map may be
        // null, and a word it lacks starts with no letters shown.
        if (word.rls) {
            options.revealedLetters = *word.rls;
        } else if (revealedLetters) {
            const auto known = revealedLetters->find(*word.w);
            if (known != revealedLetters->end()) options.revealedLetters = known->second;
        }
        const WordPuzzleAxis axis = word.v ? WordPuzzleAxis::Vertical : WordPuzzleAxis::Horizontal;
        const Result result =
            builder.AddWordFromOldLevelFormat(*word.w, word.col, word.row, axis, std::move(options));
        if (result != Result::Ok) {
            throw engine::Error("[WordGame] AddWord failed for " + *word.w + " at (" +
                                std::to_string(word.col) + "," + std::to_string(word.row) + ") axis " +
                                engine::enumName(axis) + ": " + engine::enumName(result));
        }
    }
    if (record.dws) {
        // Those that are board words or don't fit are left out.
        for (const std::string& word : *record.dws) builder.AddExtraWord(word);
    }
    WordPuzzleLevelPtr level = builder.Build();
    // Entries without text were skipped above but still count in ws, so three entries with one
    // null give 2 against 3 and the record is rejected.
    if (level->Words().Count() != record.ws->size()) throw fail("Wrong words count");
    return level;
}

}  // namespace Kestrova::WordPuzzle
