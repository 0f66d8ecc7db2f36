/*
 * Splits each booster into two trigger types over one shared base. A test by dynamic_cast, as in
 * GetCountOfMovesWith, finds both uses through the base and just one through the derived type. The
 * serializer turns a trigger into optional text and builds one again from an id and such text.
 */
#pragma once

#include "puzzle/api/game_save.h"

// Three boosters can be chosen before a level or used in it; their triggers say which, also in a saved game.

namespace Kestrova::Tillwick {

struct WordPuzzleInGameFireworksTrigger final : WordPuzzle::WordPuzzlePlayFireworksTrigger {};
struct WordPuzzlePreGameFireworksTrigger final : WordPuzzle::WordPuzzlePlayFireworksTrigger {};
struct WordPuzzleInGameMagicWandTrigger final : WordPuzzle::WordPuzzlePlayMagicWandTrigger {};
struct WordPuzzlePreGameMagicWandTrigger final : WordPuzzle::WordPuzzlePlayMagicWandTrigger {};
struct WordPuzzleInGameWoodpeckerTrigger final : WordPuzzle::WordPuzzlePlayWoodpeckerTrigger {};
struct WordPuzzlePreGameWoodpeckerTrigger final : WordPuzzle::WordPuzzlePlayWoodpeckerTrigger {};

// Derives straight from the input trigger, so a count by a booster's base type leaves it out.
struct WordPuzzleGameBeetleTrigger final : WordPuzzle::WordPuzzleInputTrigger {
    WordPuzzleGameBeetleTrigger() : WordPuzzleInputTrigger("Beetle") {}
};
struct WordPuzzleGameDailyChaseTrigger final : WordPuzzle::WordPuzzleInputTrigger {
    WordPuzzleGameDailyChaseTrigger() : WordPuzzleInputTrigger("DailyChase") {}
};

class TillwickTriggerSerializer final : public WordPuzzle::TriggerSerializer {
public:
    std::optional<std::string> Serialize(const WordPuzzle::WordPuzzleInputTrigger& trigger) const override;
    // The data may be none, and then the id alone has to do.
    WordPuzzle::WordPuzzleTriggerPtr Deserialize(const std::string& id,
                                                 const std::optional<std::string>& data) const override;
};

}  // namespace Kestrova::Tillwick
