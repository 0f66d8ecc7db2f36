/*
 * Writes a trigger's extra data and makes a trigger again from its id and that data. For three
 * boosters the data tells whether they were used before or during the game, since both kinds share
 * one id, so Serialize and Deserialize must agree on the words "pre" and "in". An id or data that
 * Deserialize doesn't know goes on to the base class.
 */
#include "puzzle/api/product_triggers.h"

namespace Kestrova::Tillwick {
namespace {

template <class... TTriggers>
bool IsAnyOf(const WordPuzzle::WordPuzzleInputTrigger& trigger) {
    // A class derived from a listed one matches too.
    return ((dynamic_cast<const TTriggers*>(&trigger) != nullptr) || ...);
}

// The in-game type comes first. Missing or other data gives null, which sends Deserialize on to
// the base class.
template <class TInGame, class TPreGame>
WordPuzzle::WordPuzzleTriggerPtr ForTime(const std::optional<std::string>& data) {
    if (data == "in") return std::make_shared<TInGame>();
    if (data == "pre") return std::make_shared<TPreGame>();
    return nullptr;
}

}  // namespace

std::optional<std::string> TillwickTriggerSerializer::Serialize(
    const WordPuzzle::WordPuzzleInputTrigger& trigger) const {
    if (IsAnyOf<WordPuzzlePreGameWoodpeckerTrigger, WordPuzzlePreGameMagicWandTrigger,
                WordPuzzlePreGameFireworksTrigger>(trigger)) {
        return "pre";
    }
    if (IsAnyOf<WordPuzzleInGameWoodpeckerTrigger, WordPuzzleInGameMagicWandTrigger,
                WordPuzzleInGameFireworksTrigger>(trigger)) {
        return "in";
    }
    // Other triggers, such as the beetle's, are told apart by their id alone.
    return std::nullopt;
}

WordPuzzle::WordPuzzleTriggerPtr TillwickTriggerSerializer::Deserialize(
    const std::string& id, const std::optional<std::string>& data) const {
    WordPuzzle::WordPuzzleTriggerPtr trigger;
    if (id == "Beetle") trigger = std::make_shared<WordPuzzleGameBeetleTrigger>();
    if (id == "DailyChase") trigger = std::make_shared<WordPuzzleGameDailyChaseTrigger>();
    if (id == "Fireworks") {
        trigger = ForTime<WordPuzzleInGameFireworksTrigger, WordPuzzlePreGameFireworksTrigger>(data);
    }
    if (id == "MagicWand") {
        trigger = ForTime<WordPuzzleInGameMagicWandTrigger, WordPuzzlePreGameMagicWandTrigger>(data);
    }
    if (id == "Woodpecker") {
        trigger = ForTime<WordPuzzleInGameWoodpeckerTrigger, WordPuzzlePreGameWoodpeckerTrigger>(data);
    }
    return trigger ? trigger : TriggerSerializer::Deserialize(id, data);
}

}  // namespace Kestrova::Tillwick
