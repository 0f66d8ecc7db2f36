#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/http/http.h"
#include "engine/scene/component.h"

namespace Kestrova::Tillwick {

// What the service of definitions answers with.
struct WordDefinitionDto {
    ENGINE_RECORD(WordDefinitionDto)
    std::string w, def;
};

}  // namespace Kestrova::Tillwick

namespace Kestrova::TillwickShared::Game {

// The base of a game's driver. It looks up what the words of the running level mean, in the background, and keeps the
// answers until the next level.
class AGame : public engine::Component {
    ENGINE_TYPE(AGame, engine::Component)

public:
    using WordDefinitionDto = Tillwick::WordDefinitionDto;

    // The last level that ended was won.
    bool LastLevelCompleted = false;

    bool HasWordDefinitions() const { return !WordDefinitions.empty(); }
    // English words only; letter case doesn't count. None when the word isn't known.
    const WordDefinitionDto* TryGetWordDefinition(const std::string& word) const;
    // `completed` isn't called when there is no network, or when the next words have been asked for meanwhile.
    void GetWordDefinitions(std::vector<std::string> words, std::function<void()> completed = {});

protected:
    bool gameInProgress = false;
    std::vector<WordDefinitionDto> WordDefinitions;

private:
    // Nothing after a failure, which is logged.
    static engine::Task<std::vector<WordDefinitionDto>> GetWordDefinitionsAsync(
        std::vector<std::string> words);
    static engine::Task<void> Fetch(engine::Ref<AGame> self, std::vector<std::string> words, int request,
                                    std::function<void()> completed);

    int _definitionRequests = 0;
};

// Knows how long the player hasn't touched the screen.
class TouchTimeTracker final : public engine::Component {
    ENGINE_TYPE(TouchTimeTracker, engine::Component)

public:
    float LastTouchTime = 0;  // seconds since the start of the program

    void enabled() override;
    void update() override;
};

}  // namespace Kestrova::TillwickShared::Game
