#pragma once

#include "engine/base/object.h"
#include "features/api/feature_triggers.h"

namespace Kestrova {
class IPlayer;
}

namespace Kestrova::Tillwick {

// Knows the moments of the game: "login", "level_started", "level_completed" and "back_to_lobby", each for players whose
// level lies between `xi` and `yi` (0 for no upper end), and "farm_completed", "location_completed" and
// "task_completed", for any or for the one named in `xs`.
class DefaultTriggerFactory final : public engine::Object, public Features::IFeatureTriggerFactory {
public:
    explicit DefaultTriggerFactory(const IPlayer& player) : _player(player) {}
    std::unique_ptr<Features::FeatureTrigger> CreateTrigger(
        const Features::FeatureTriggerDto& config) override;

private:
    const IPlayer& _player;
};

}  // namespace Kestrova::Tillwick
