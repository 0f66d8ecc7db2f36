#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/base/completion.h"
#include "engine/base/enum.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

// Those that the game itself guides through.
ENGINE_ENUM(TutorialNamesEnum, int, Fireworks = 2, Hammer = 3, Moves = 5, Shuffle = 6, Dictionary = 7,
            WordsLevel = 8, Tasks = 9, BonusLevel = 10, Rechoices = 11, MagicWand = 12,
            CountyFairComplete = 13, IslandWord = 14, SagaFirstWord = 15)

// Runs tutorials that are written as scripts, each once for a player.
class ITutorialController {
public:
    virtual ~ITutorialController() = default;
    virtual bool IsTutorialRequired(const std::string& name) const = 0;
    // False when it isn't required or there is none. `completed` runs in any case, at once then.
    virtual bool RunTutorial(const std::string& name, std::function<void()> completed = {},
                             bool noWarnings = false) = 0;
    // The same for a script that the farm brings itself.
    virtual bool RunTutorialScript(const std::string& name, engine::AssetPtr<engine::TextAsset> script,
                                   std::function<void()> completed, bool noWarnings = false) = 0;
    // For one that must not be missed: whoever runs it marks it as watched at its end. When the game is closed before, it is
    // told again. `script` is what the farm brings itself.
    virtual void RunWelcome(const std::string& name, std::function<void()> completed,
                            engine::AssetPtr<engine::TextAsset> script = nullptr) = 0;
    virtual void SetTutorialWatched(const std::string& name, bool didRun) = 0;
};

class INovelController {
public:
    virtual ~INovelController() = default;
    // Plays the scripts as one story over the farm; missing ones are left out. `completed` hears of its end. One that the
    // game was closed over goes on where the stage was empty last.
    virtual void RunScripts(const std::string& name, std::vector<engine::AssetPtr<engine::TextAsset>> scripts,
                            std::function<void()> completed) = 0;
    // That story's name; empty when there is none.
    virtual std::string UnfinishedStory() const = 0;
    virtual bool IsNovelEnabled() const = 0;  // a story is being told
    virtual void Exit(bool animate) = 0;
};

inline bool IsStoryTold() {
    const auto* story = AM::Find<INovelController>();
    return story && story->IsNovelEnabled();
}

// The guidance on the screen that the player sees, level or farm: `AM::Scene` has it.
class IInGameTutorialController {
public:
    virtual ~IInGameTutorialController() = default;
    virtual bool IsTutorialActive() const = 0;
    // False when this screen hasn't got it, or shows it already. `completed` runs at its end, or at once then. `callback`
    // runs only at its end, and at that of all that are started later without one of their own.
    virtual bool TutorialStartCommand(TutorialNamesEnum name, std::function<void()> callback = {},
                                      engine::Completion<> completed = {}) = 0;
    // Explains what is new in this level, once for each player. False when there is nothing.
    virtual bool StartTutorialOfLevel(int level, std::function<void()> callback) = 0;
    // The player has found a word.
    virtual void TutorialEventTriggered() = 0;
    // He has done what this one waits for.
    virtual void TutorialTriggerActionHandler(TutorialNamesEnum name) = 0;
    // He doesn't want to see more of it.
    virtual void EndTutorial(TutorialNamesEnum name) = 0;
    // To be called when the introduction before the first level is over; none without such a guidance.
    virtual std::function<void()> IntroCompletion() = 0;
};

// The characters that look on while a level is played.
class IInGameCharacters {
public:
    virtual ~IInGameCharacters() = default;
    virtual void ValidWordEntered() = 0;
    virtual void NonValidWordEntered() = 0;
};

}  // namespace Kestrova::Tillwick
