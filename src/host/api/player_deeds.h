#pragma once

#include "core/api/message.h"
#include "engine/base/enum.h"

namespace Kestrova::Tillwick {

// What the player achieves in live features, for whoever counts it without knowing them: challenges above all. The
// feature in which it happens sends the message, beside its own ones.
ENGINE_ENUM(PlayerDeed, int, TeammateHelped, TeamJoined,
            FriendJoined,         // and his gift has come
            DailyChaseCollected,  // one item
            PiggyBankBroken, VipSubscribed,
            NotificationsAllowed,   // by the device
            WordGuessDayCompleted,  // more than one of the day's words is guessed
            WordGuessWeekCompleted, WordGuessMonthCompleted, CardSetCompleted, CollectionMilestoneCollected,
            BonusWordFound, ChallengeCompleted)

struct PlayerDeedMessage final : Messaging::Message {
    explicit PlayerDeedMessage(PlayerDeed deed, Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)), Deed(deed) {}
    std::string ToString() const override {
        return ClassName() + "(" + std::string(engine::enumName(Deed)) + ")";
    }

    const PlayerDeed Deed;
};

ENGINE_ENUM(PlayerRanking, int,
            Tournament,     // that is over
            MonthInRegion)  // the leaderboard that the player looks at

// Where the player stands among others, from 1 on.
struct PlayerRankedMessage final : Messaging::Message {
    PlayerRankedMessage(PlayerRanking ranking, int rank, Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)), Ranking(ranking), Rank(rank) {}
    std::string ToString() const override {
        return ClassName() + "(" + std::string(engine::enumName(Ranking)) + " " + std::to_string(Rank) + ")";
    }

    const PlayerRanking Ranking;
    const int Rank;
};

}  // namespace Kestrova::Tillwick
