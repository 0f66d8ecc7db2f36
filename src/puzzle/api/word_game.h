#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/api/funnel.h"
#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "puzzle/api/beetles.h"
#include "puzzle/api/game_save.h"
#include "puzzle/api/level_rules.h"

namespace Kestrova::Tillwick {

ENGINE_ENUM(ExcellentWordType, int, None, Brilliant, Smart, Skillful, Excellent, Outstanding, Great)

class IExcellentWordFeature {
public:
    virtual ~IExcellentWordFeature() = default;
    // The praise for a word of so many letters, if there is one.
    virtual std::optional<ExcellentWordType> TryGetCongratulation(int wordLength) = 0;
};

struct WordGameBackground {
    int Id = 0;
    std::string ImageUrl;
    engine::Color TransitionColor;
};

// The settings of word levels for this player, and the games that wait unfinished: one for each kind of level.
class IWordGameFeature {
public:
    virtual ~IWordGameFeature() = default;
    virtual bool IsUsingSaves() const = 0;
    virtual bool SaveAfterEveryMove() const = 0;
    virtual bool LevelCoinsRewardEnabled() = 0;
    virtual void ChooseLevelSettings() = 0;

    // None when there is none, or when it can't be read: then it's gone. `isWanted` decides on the record, before any
    // feature takes up its part of the game.
    virtual WordPuzzle::WordPuzzleGamePtr TryRestoreLevel(
        LevelType type, const WordPuzzle::IPluginSerializer& plugins,
        const std::function<bool(const WordPuzzle::WordPuzzleGameDto&)>& isWanted) = 0;
    virtual void SaveState(LevelType type, const WordPuzzle::WordPuzzleGame& game,
                           const WordPuzzle::IPluginSerializer& plugins) = 0;
    virtual void DeleteSave(LevelType type) = 0;
    virtual bool HasSave(LevelType type) const = 0;

    // The letters of a word that are shown from the start; none when the configuration says nothing of it.
    virtual std::optional<std::vector<int>> GetRevealedLetters(const std::string& word,
                                                               int levelNumber) const = 0;
    virtual std::optional<WordGameBackground> TryGetCurrentBackground() const = 0;

    // None while no campaign for them runs for this player.
    virtual std::optional<BeetleCampaign> TryGetBeetleBoosterCampaign() const = 0;
    // For what is paid in a level.
    virtual Tracking::FunnelPtr CreateLevelFunnel() = 0;
};

}  // namespace Kestrova::Tillwick
