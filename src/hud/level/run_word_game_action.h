#pragma once

#include "engine/base/object.h"
#include "host/api/placements.h"
#include "hud/api/level_screen.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// Remembers for the first level how the player came to it.
class RunWordGameState final : public engine::Object, public Presentation::IRunWordGameState {
public:
    bool TakeStartedWithSession() override { return std::exchange(StartedSessionFromLevel, false); }
    bool TakeSkipPreLevelAds() override { return std::exchange(SkipPreLevelAds, false); }
    void StoreStartFromLevel() override;

    bool StartedSessionFromLevel = false, SkipPreLevelAds = false;
};

// For some players, the game begins with their next level instead of the farm: once a day, or each time.
class RunWordGameAction final : public PlacementAction {
public:
    using PlacementAction::PlacementAction;
    static void RegisterPlacements(PlacementCollection& placements);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    static bool CanRunWordGameImmediately();
};

}  // namespace Kestrova::Tillwick
