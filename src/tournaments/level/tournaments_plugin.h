#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "level/api/tillwick_puzzle_plugin.h"
#include "tournaments/api/tournament.h"

namespace Kestrova::Tillwick {

// Each word that is found in a level earns trophies, for the player's tournament and for that of his team. They wait in a
// transaction and count when the level is over, won or lost. Who quits takes them along when he goes on with the level.
class WordPuzzleTournamentsPlugin final : public TillwickPuzzlePlugin {
public:
    struct State {
        ENGINE_RECORD(State)
        std::int32_t rti = 0, tti = 0;  // trophies of this level that don't count yet, in the order below
    };
    enum class Kind { Regular, Teams };
    struct WordReward {
        int Trophies, TotalCount;
    };
    struct InitialState {
        int Trophies;
        bool IsPaused;
    };

    // The player's tournaments first, then those of teams.
    WordPuzzleTournamentsPlugin(std::vector<Tournaments::ITrophyTournaments*> tournaments,
                                std::optional<State> restored);

    // None when there is nothing to keep.
    std::optional<State> GetState() const;
    // What the word has earned, once.
    std::optional<WordReward> TryPopReward(Kind kind, const std::string& word);
    // None when the level doesn't count for such a tournament.
    std::optional<InitialState> TryGetInitialState(Kind kind) const;

    void OnGameCreated(WordPuzzle::WordPuzzleGame& game) override;
    void OnMove(WordPuzzle::WordPuzzleGame& game, const WordPuzzle::WordPuzzleMove& move,
                WordPuzzle::WordPuzzlePlayer& player) override;
    void OnLevelQuit(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid& grid,
                     const Tracking::FunnelPtr& funnel) override;

private:
    struct Contest {
        Tournaments::ITrophyTournaments* Source;
        int Earned = 0;
        // The one that the level has begun for. It stays alive with its transaction.
        std::shared_ptr<Tournaments::TrophyTournament> Tournament;
        Features::FeatureTransactionPtr Transaction;
        std::map<std::string, WordReward> Rewards;
    };
    Contest* Find(Kind kind);
    const Contest* Find(Kind kind) const {
        return const_cast<WordPuzzleTournamentsPlugin*>(this)->Find(kind);
    }
    void CommitTransactions();

    std::vector<Contest> _contests;
};

}  // namespace Kestrova::Tillwick
