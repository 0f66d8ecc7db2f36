/*
 * Turns a level's rules and letters into the states of two puzzle plugins, and works out the
 * level's coins and the wheel's tiles. The Of methods make a state from the level; CalcLevelCoins
 * reads its state together with the player's balance at the time of the call.
 */
#include "puzzle/api/level_plugins.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/base/type_builder.h"

namespace Kestrova::LevelBank {
ENGINE_DESCRIBE(LevelNumberToFileNameDto) {
    FIELD(id);
    FIELD(custom);
}
}  // namespace Kestrova::LevelBank

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(WordLevelRulesV2) {
    FIELD(d);
    FIELD(c);
    FIELD(s);
    FIELD(cmlpmt);
}

ENGINE_DESCRIBE(WordPuzzleLevelConfigPlugin::State) {
    FIELD(lt);
    FIELD(cid);
    FIELD(diff);
    FIELD(shs);
    FIELD(cns);
    FIELD(cnsc);
}

ENGINE_DESCRIBE(WordPuzzleLetterWheelPlugin::State) {
    FIELD(ltrs);
}

WordPuzzleLevelConfigPlugin::State WordPuzzleLevelConfigPlugin::State::Of(const WordLevelRulesV2& rules,
                                                                          Tillwick::LevelType type) {
    // The values go by position, with s before c, unlike the order in the description of the rules
    // above.
    return {static_cast<int>(type), rules.id, rules.d, rules.s, rules.c, rules.cmlpmt};
}

// Adds to the level's coins what the balance lacks to reach cnsc. With cns 10, cnsc 100 and a
// balance of 70 it gives 10 + 30 = 40; from a balance of 100 on it gives 10.
int WordPuzzleLevelConfigPlugin::CalcLevelCoins() const {
    const std::int64_t balance = _playerInventory.GetAmount(SkuId::Coins);
    // An unlimited balance lacks nothing.
    if (_state.cnsc <= 0 || balance < 0 || balance >= _state.cnsc) return _state.cns;
    // Summed in 64 bits and capped, so that large settings can't overflow the int.
    return static_cast<int>(std::min<std::int64_t>(_state.cns + (_state.cnsc - balance), INT32_MAX));
}

WordPuzzleLetterWheelPlugin::State WordPuzzleLetterWheelPlugin::State::Of(
    const WordPuzzle::WordPuzzleChunkLevelDto& level) {
    return {BuildLetters(level.letters, level.ConnectedLettersIndexes(), level.pletters)};
}

// Joined letters form one tile, which comes first. For letters "abcd", indexes 1 and 2 and joined
// letters "bc" the tiles are "bc", "a", "d".
std::vector<std::string> BuildLetters(const std::string& letters, const std::vector<int>& connectedIndexes,
                                      const std::string& connectedLetters) {
    std::vector<std::string> tiles;
    if (!connectedLetters.empty()) tiles.push_back(connectedLetters);
    int index = 0;
    for (const char32_t letter : WordPuzzle::WordUtility::GetLetters(letters)) {
        // The index counts letters, not bytes, and moves on for joined ones too. Without joined
        // letters the indexes are ignored, or the letters they name would be lost.
        const bool isConnected =
            !connectedLetters.empty() && std::ranges::find(connectedIndexes, index) != connectedIndexes.end();
        if (!isConnected) engine::appendCharacter(tiles.emplace_back(), letter);
        ++index;
    }
    return tiles;
}

}  // namespace Kestrova::Tillwick
