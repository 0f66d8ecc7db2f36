#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/api/logging.h"
#include "level/api/tillwick_puzzle_plugin.h"
#include "puzzle/api/game_save.h"
#include "rewards/chase/daily_chase_feature.h"

namespace Kestrova::Tillwick {

namespace Presentation {
class DailyChaseController;
}

// Lets a bee sit on a hidden letter. When its letter is shown it flies to the progress, and the next one sits down on a word
// that has had none. After a video there are more of them, and these come back as long as there are hidden letters.
class WordPuzzleGameDailyChasePlugin final : public TillwickPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        std::optional<WordPuzzle::WordPuzzleCellPositionDto> ip;  // the bee
        std::vector<WordPuzzle::WordPuzzleCellPositionDto> fip;   // those of the video
        int ic = 0;                                               // caught so far
        std::vector<std::string> uw;                              // the words that have had the bee
        std::string fn;                                           // the level
    };

    WordPuzzleGameDailyChasePlugin(DailyChaseCampaign& campaign, Logging::ILogger& logger,
                                   std::optional<State> restored)
        : TillwickPuzzlePlugin("DailyChase"),
          _campaign(campaign),
          _logger(logger),
          _restored(std::move(restored)) {}

    int CollectedItemsCount() const { return _campaign.CollectedItemsCount(); }
    State GetState(const WordPuzzle::WordPuzzleGame& game) const;

    // What the video pays: as many free bees as there is room for, and more coins at each milestone.
    void UnlockAdditionalBees(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid);

    void OnGameCreated(WordPuzzle::WordPuzzleGame& game) override;
    void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnCanCollect(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                      Crossloom::WordBoardGrid& grid) override;

private:
    void BeginChase(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid);
    void GoOn(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid);
    void UnlockMilestones();
    // The chase on the level's screen; none when it has no such view.
    static Presentation::DailyChaseController* View();

    DailyChaseCampaign& _campaign;
    Logging::ILogger& _logger;
    std::optional<State> _restored;
};

}  // namespace Kestrova::Tillwick
