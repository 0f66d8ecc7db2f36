/*
 * Carries news of a tournament to whoever listens, together with the funnel it belongs to. Three
 * templates hold the content: the tournament alone, with a change of score, or with a reward. The
 * final structs add no data; they give each event a type of its own, once for players and once for
 * teams.
 */
#pragma once

#include <string>
#include <utility>

#include "core/api/message.h"
#include "tournaments/api/tournament.h"

// What happens in tournaments. `Tournament` is never absent; its campaign may be.

namespace Kestrova::Tournaments {

template <class TTournament>
struct TournamentMessage : Messaging::Message {
    // Only the plain message may go without a funnel; those for progress and reward demand one.
    explicit TournamentMessage(std::shared_ptr<TTournament> tournament, Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)), Tournament(std::move(tournament)) {}
    std::string ToString() const override {
        return ClassName() + "(Campaign=" + Tournament->ToString() + ")";
    }

    // The pointer is fixed but the tournament is shared and not const, so a receiver that reads it
    // later sees its state at that time.
    const std::shared_ptr<TTournament> Tournament;
};
template <class TTournament>
struct TournamentProgressMessage : TournamentMessage<TTournament> {
    TournamentProgressMessage(std::shared_ptr<TTournament> tournament, int scoreAdded, int pendingAdded,
                              Tracking::FunnelPtr funnel)
        : TournamentMessage<TTournament>(std::move(tournament), std::move(funnel)),
          ScoreAdded(scoreAdded),
          TemporaryScoreAdded(pendingAdded) {}
    std::string ToString() const override {
        // The base depends on the template parameter, so its members are found only through
        // this->. The log names the score that counts, not the waiting part.
        return this->ClassName() + "(Campaign=" + this->Tournament->ToString() +
               ", ScoreAdded=" + std::to_string(ScoreAdded) + ")";
    }

    // Five trophies from an unfinished level would be 0 here and 5 below; when they come to count,
    // 5 here and -5 below.
    const int ScoreAdded;           // counts in the ladder
    const int TemporaryScoreAdded;  // waits for the end of a level, or waits no longer
};
template <class TTournament>
struct TournamentRewardMessage : TournamentMessage<TTournament> {
    TournamentRewardMessage(std::shared_ptr<TTournament> tournament, SkuBundle reward,
                            Tracking::FunnelPtr funnel)
        : TournamentMessage<TTournament>(std::move(tournament), std::move(funnel)),
          Reward(std::move(reward)) {}

    // Held by value, so it stays as it was when the message was made, whatever the ladder shows
    // later.
    const SkuBundle Reward;  // empty for those who have won nothing
};

struct TournamentStartedMessage final : TournamentMessage<Tournament> {
    using TournamentMessage::TournamentMessage;
};
struct TournamentProgressChangedMessage final : TournamentProgressMessage<Tournament> {
    using TournamentProgressMessage::TournamentProgressMessage;
};
// The player leaves it. It can still be read.
struct TournamentCompletedMessage final : TournamentMessage<Tournament> {
    using TournamentMessage::TournamentMessage;
};
// Expiry pays nothing by itself: from then on CanCollectReward can hold, until the reward is
// collected.
struct TournamentExpiredMessage final : TournamentMessage<Tournament> {
    using TournamentMessage::TournamentMessage;
};
struct TournamentRewardCollectedMessage final : TournamentRewardMessage<Tournament> {
    using TournamentRewardMessage::TournamentRewardMessage;
};

}  // namespace Kestrova::Tournaments

namespace Kestrova::TeamsTournaments {

struct TeamsTournamentStartedMessage final : Tournaments::TournamentMessage<TeamTournament> {
    using TournamentMessage::TournamentMessage;
};
struct TeamsTournamentProgressChangedMessage final : Tournaments::TournamentProgressMessage<TeamTournament> {
    using TournamentProgressMessage::TournamentProgressMessage;
};
struct TeamsTournamentCompletedMessage final : Tournaments::TournamentMessage<TeamTournament> {
    using TournamentMessage::TournamentMessage;
};
struct TeamsTournamentExpiredMessage final : Tournaments::TournamentMessage<TeamTournament> {
    using TournamentMessage::TournamentMessage;
};
// The reward is passed separately from the team's place, since a player who has won nothing for
// his team has no share in its prize.
struct TeamsTournamentRewardCollectedMessage final : Tournaments::TournamentRewardMessage<TeamTournament> {
    using TournamentRewardMessage::TournamentRewardMessage;
};

}  // namespace Kestrova::TeamsTournaments
