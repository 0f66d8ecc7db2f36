/*
 * Books the trophies of a level for each tournament in a transaction that is committed once the
 * game is completed. OnGameCreated opens the transactions and puts restored trophies back in;
 * OnMove adds those of each revealed word and leaves a reward under that word for TryPopReward.
 * Quitting rolls back, while GetState gives the uncommitted trophies, which the constructor of a
 * later plugin accepts.
 */
#include "tournaments/level/tournaments_plugin.h"

#include "core/api/logging.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

using Tournaments::TrophyTournament;

ENGINE_DESCRIBE(WordPuzzleTournamentsPlugin::State) {
    FIELD(rti);
    FIELD(tti);
}

namespace {

constexpr const char* GameTransaction = "WordGame";

Tracking::FunnelPtr FunnelOf(const WordPuzzle::WordPuzzleGame& game) {
    return std::make_shared<Tracking::Funnel>(game.Id());
}

}  // namespace

WordPuzzleTournamentsPlugin::WordPuzzleTournamentsPlugin(
    std::vector<Tournaments::ITrophyTournaments*> tournaments, std::optional<State> restored)
    : TillwickPuzzlePlugin("Tournaments") {
    // The position in this list is what Find goes by, so sources must come in the order of Kind.
    for (Tournaments::ITrophyTournaments* source : tournaments) _contests.push_back({source});
    if (!restored) return;
    if (Contest* regular = Find(Kind::Regular)) regular->Earned = restored->rti;
    if (Contest* teams = Find(Kind::Teams)) teams->Earned = restored->tti;
}

WordPuzzleTournamentsPlugin::Contest* WordPuzzleTournamentsPlugin::Find(Kind kind) {
    // Kind serves as the index: Regular is 0 and Teams is 1. With a single source, Teams is past
    // the end and gives null.
    const auto index = static_cast<std::size_t>(kind);
    return index < _contests.size() ? &_contests[index] : nullptr;
}

std::optional<WordPuzzleTournamentsPlugin::State> WordPuzzleTournamentsPlugin::GetState() const {
    State state;
    const auto earned = [this](Kind kind) {
        const Contest* contest = Find(kind);
        // Without a transaction nothing is pending: either no tournament was open or the trophies
        // have been settled.
        return contest && contest->Transaction ? contest->Earned : 0;
    };
    state.rti = earned(Kind::Regular);
    state.tti = earned(Kind::Teams);
    return state.rti > 0 || state.tti > 0 ? std::optional(state) : std::nullopt;
}

std::optional<WordPuzzleTournamentsPlugin::WordReward> WordPuzzleTournamentsPlugin::TryPopReward(
    Kind kind, const std::string& word) {
    Contest* contest = Find(kind);
    // extract takes the entry out of the map, so a second call for the same word finds nothing. An
    // unknown word gives an empty node and thus no reward.
    auto reward = contest ? contest->Rewards.extract(word) : std::map<std::string, WordReward>::node_type();
    return reward ? std::optional(reward.mapped()) : std::nullopt;
}

std::optional<WordPuzzleTournamentsPlugin::InitialState> WordPuzzleTournamentsPlugin::TryGetInitialState(
    Kind kind) const {
    const Contest* contest = Find(kind);
    // The regular tournament must have a transaction of this level; for teams, a reachable and
    // active tournament is enough.
    if (!contest || (kind == Kind::Regular && !contest->Transaction)) return std::nullopt;
    if (!contest->Source->IsReachable()) return std::nullopt;
    const auto tournament = contest->Source->Current();
    if (!tournament || !tournament->IsActive()) return std::nullopt;
    return InitialState{tournament->Transactions().GetTransactionItems(GameTransaction),
                        contest->Source->IsHeldUp()};
}

void WordPuzzleTournamentsPlugin::OnGameCreated(WordPuzzle::WordPuzzleGame& game) {
    for (Contest& contest : _contests) {
        contest.Tournament = contest.Source->Open();
        if (!contest.Tournament) continue;
        const Tracking::FunnelPtr funnel = FunnelOf(game);
        contest.Transaction = contest.Tournament->Transactions().BeginTransaction(GameTransaction, funnel);
        // The new transaction knows nothing of restored trophies. With 6 restored, 6 are added to
        // it while Earned stays 6; raising Earned as well would count them twice in the next saved
        // state.
        if (contest.Earned > 0) contest.Tournament->AddScore(GameTransaction, contest.Earned, funnel);
    }
}

void WordPuzzleTournamentsPlugin::OnMove(WordPuzzle::WordPuzzleGame& game,
                                         const WordPuzzle::WordPuzzleMove& move,
                                         WordPuzzle::WordPuzzlePlayer&) {
    for (Contest& contest : _contests) {
        // The tournament may end or be replaced during the level. From then on words earn nothing
        // here, as their trophies would belong to another one.
        if (!contest.Transaction || contest.Source->Open() != contest.Tournament) continue;
        const int trophies = contest.Source->TrophiesPerWord();
        for (const WordPuzzle::WordPuzzleWord* word : move.Result().WordsRevealed) {
            contest.Earned += trophies;
            contest.Tournament->AddScore(GameTransaction, trophies, FunnelOf(game));
            // Read after AddScore, so that the total includes this word. If 2 trophies bring the
            // transaction from 6 to 8, the reward is {2, 8}.
            const int total = contest.Tournament->Transactions().GetTransactionItems(GameTransaction);
            contest.Rewards[word->WordStr()] = {trophies, total};
        }
    }
    if (game.IsCompleted()) CommitTransactions();
}

void WordPuzzleTournamentsPlugin::CommitTransactions() {
    for (Contest& contest : _contests) {
        // The member is emptied before the commit, so the same transaction can't be settled twice
        // and later moves skip this contest.
        if (const auto transaction = std::exchange(contest.Transaction, nullptr)) {
            if (contest.Source->Open() == contest.Tournament) {
                transaction->Commit();
                PlayerVariables& variables = AM::Get<Player2>().Vars();
                const char* count = contest.Source->LevelCountVariable();
                variables.SetInt(count, variables.GetInt(count) + 1);
            } else {
                // The tournament that the level began for is no longer the open one, so its
                // trophies are dropped and the level isn't counted.
                transaction->Rollback();
            }
        }
        contest.Earned = 0;
    }
}

void WordPuzzleTournamentsPlugin::OnLevelQuit(WordPuzzle::WordPuzzleGame&, Crossloom::WordBoardGrid&,
                                              const Tracking::FunnelPtr&) {
    // Transaction and Earned are left as they are, so that GetState still returns the trophies
    // after the rollback.
    for (Contest& contest : _contests) {
        if (contest.Transaction) contest.Transaction->Rollback();
    }
}

}  // namespace Kestrova::Tillwick
