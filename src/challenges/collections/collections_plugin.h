#pragma once

#include <optional>
#include <vector>

#include "challenges/collections/collection_events_feature.h"
#include "level/api/tillwick_puzzle_plugin.h"
#include "puzzle/api/game_save.h"

namespace Kestrova::Tillwick {

// An item of the running level is on its way to its counter.
struct CollectionItemFoundMessage final : Messaging::Message {};

// Lays the items of a collection event on hidden letters. They count when the level is won.
class WordPuzzleCollectionsPlugin final : public TillwickPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        int cc = 0;                                             // items found so far
        std::vector<WordPuzzle::WordPuzzleCellPositionDto> cs;  // cells that still hide one
        std::string iu;                                         // how the items look
    };
    WordPuzzleCollectionsPlugin(Collectables::TlqCollectionEventsFeature& feature,
                                std::optional<State> restored)
        : TillwickPuzzlePlugin("Collections"), _feature(feature), _restored(std::move(restored)) {}

    // Those of the running level, which are lost when the player leaves it.
    int FoundItems() const { return _found; }
    // Both those that were found and those that still lie on the board.
    int ItemsOf(const WordPuzzle::WordPuzzleGame& game) const;
    std::optional<State> GetState(const WordPuzzle::WordPuzzleGame& game) const;
    void OnGameCreated(WordPuzzle::WordPuzzleGame& game) override;
    void OnGameStarted(WordPuzzle::WordPuzzleGame& game) override;
    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
    void OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid) override;
    void OnCanCollect(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardCell& cell,
                      Crossloom::WordBoardGrid& grid) override;
    void OnLevelComplete(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                         const Tracking::FunnelPtr& funnel) override;

private:
    Collectables::TlqCollectionEventsFeature& _feature;
    std::optional<State> _restored;
    int _found = 0;
};

}  // namespace Kestrova::Tillwick
