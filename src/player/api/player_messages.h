#pragma once

#include "core/api/message.h"

namespace Kestrova {

struct PlayerLevelChangedMessage final : Messaging::Message {
    PlayerLevelChangedMessage(int value, int previousValue) : Value(value), PreviousValue(previousValue) {}
    std::string ToString() const override {
        return ClassName() + "(" + std::to_string(PreviousValue) + " -> " + std::to_string(Value) + ")";
    }

    const int Value, PreviousValue;
};

// The level rose by exactly one.
struct PlayerLevelUpMessage final : Messaging::Message {
    explicit PlayerLevelUpMessage(int level) : Level(level) {}
    std::string ToString() const override { return ClassName() + "(" + std::to_string(Level) + ")"; }

    const int Level;
};

// One more late reward has been booked, or he has been told of one.
struct UntoldRewardsChangedMessage final : Messaging::Message {};

}  // namespace Kestrova
