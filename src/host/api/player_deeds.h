#pragma once

#include "core/api/message.h"
#include "engine/base/enum.h"

namespace Kestrova::Tillwick {

// What the player achieves in live features, for whoever counts it without knowing them: challenges above all. The
// feature in which it happens sends the message, beside its own ones.
ENGINE_ENUM(PlayerDeed, int, TeammateHelped, TeamJoined,
            FriendJoined,         // and his gift has come
            DailyChaseCollected,  // so many items
            PiggyBankBroken, VipSubscribed,
            NotificationsAllowed,  // by the device
            WordGuessed,           // so many of the day's words are guessed now
            WordGuessWeekCompleted, WordGuessMonthCompleted, CardSetCompleted, CollectionMilestoneCollected,
            TournamentFinished,     // with this rank
            MonthlyRegionRankSeen,  // this one in the region's leaderboard of the month
            BonusWordFound, ChallengeCompleted)

struct PlayerDeedMessage final : Messaging::Message {
    explicit PlayerDeedMessage(PlayerDeed deed, int value = 1, Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)), Deed(deed), Value(value) {}
    std::string ToString() const override {
        return ClassName() + "(" + std::string(engine::enumName(Deed)) + " " + std::to_string(Value) + ")";
    }

    const PlayerDeed Deed;
    const int Value;
};

}  // namespace Kestrova::Tillwick
