#pragma once

#include <vector>

#include "features/api/feature_controller.h"
#include "host/api/placement_collection.h"
#include "seasonal/level_rush/level_rush_feature.h"
#include "ui/api/feature_button.h"

namespace Kestrova::Tillwick::Presentation {

// The rush on the farm, with the stage that the player has reached.
class LevelRushLobbyButtonController final
    : public Features::FeatureButtonController<LevelRushFeature, LevelRushCampaign, FeatureButtonView> {
    ENGINE_TYPE(LevelRushLobbyButtonController, engine::Component)

protected:
    void OnUpdateState(LevelRushCampaign& campaign) override;
    void OnButtonPressed(LevelRushCampaign& campaign) override;

private:
    std::vector<engine::AssetPtr<engine::Sprite>> _crownSprites;
};

// How levels lead into the rush, through it, and out of it.
std::vector<engine::Subscription> AddLevelRushHooks(PlacementCollection& placements,
                                                    LevelRushFeature& feature);

}  // namespace Kestrova::Tillwick::Presentation
