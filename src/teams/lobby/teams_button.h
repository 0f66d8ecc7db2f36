#pragma once

#include "host/api/placement_collection.h"
#include "teams/api/teams_feature.h"
#include "ui/api/feature_button.h"

namespace Kestrova::Tillwick {

namespace Presentation {

// The teams on the farm. It also listens to the player's inbox, where teams leave word for him.
class TeamsBottomButtonController final : public FeatureController<Teams::TeamsFeature, FeatureButtonView> {
    ENGINE_TYPE(TeamsBottomButtonController, engine::Component)

public:
    void created() override;
    // Points to the button until the next tap, wherever that goes.
    void RunTutorial();

protected:
    void UpdateState() override;

private:
    void Open();
    engine::Routine PointToButton();

    engine::Subscription _inbox;
    engine::RoutineHandle _tutorial;
    bool _hasMail = false;
};

}  // namespace Presentation

// Leads new players to the teams. Whoever has looked at them and gone away without one is taken into an open team the next
// time.
class TeamsLobbyButtonTutorialAction final : public PlacementAction {
public:
    using PlacementAction::PlacementAction;
    static void RegisterPlacements(Teams::TeamsFeature& feature, PlacementCollection& placements);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    static engine::Task<void> InviteWhenReady(Teams::TeamsFeature& feature,
                                              const Tillwick::Placement* placement,
                                              Tracking::FunnelPtr funnel);
    static void FinishFirstVisit(Teams::TeamsFeature& feature);
    static engine::Task<void> JoinToRandomTeamAsync(Teams::TeamsFeature& feature);
};

}  // namespace Kestrova::Tillwick
