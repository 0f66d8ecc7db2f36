/*
 * Makes the weekly bonus, design points and brilliance points known to the program in three
 * separate passes: services, config records and component types. AddProgressEvents registers the
 * features and leaves the hooking up of placements to an initializer that gets the finished
 * provider. The reward code calls each pass from its own matching function, so an addition to one
 * of these features may need a line in more than one of them.
 */
#include "rewards/points/progress_events.h"

#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "host/api/placement_collection.h"
#include "host/api/service_alias.h"
#include "rewards/points/brilliance_screens.h"
#include "rewards/points/design_points_panel.h"
#include "rewards/weekly/weekly_bonus_screens.h"

namespace Kestrova::Tillwick {

void AddProgressEvents(IServiceCollection& services) {
    using Features::FeatureContext;
    Features::AddFeature<WeeklyBonusFeature>(services);
    AddAlias<IWeeklyBonusFeature, WeeklyBonusFeature>(services);
    // Registered under its concrete type alone: DesignPointsSkuItemController names
    // DesignPointsFeature itself as its feature.
    Features::AddFeature<DesignPointsFeature>(services);
    Features::AddFeature<BrilliancePointsFeature>(services);
    AddAlias<IBrilliancePointsFeature, BrilliancePointsFeature>(services);
    // The placements need feature objects, and at this point there is only a collection of
    // registrations, so the work waits for the provider.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& placements = provider.Get<PlacementCollection>();
            Presentation::RegisterWeeklyBonusPlacement(placements, provider.Get<WeeklyBonusFeature>());
            Presentation::RegisterBrillianceAward(placements, provider.Get<BrilliancePointsFeature>());
        },
        "ProgressEvents");
}

void AddProgressEventRecords(Data::RecordCatalog& catalog) {
    catalog.Add<WeeklyBonusConfig>();
    catalog.Add<DesignPointsConfig>();
    catalog.Add<BrilliancePointsConfig>();
}

// The components of design_points_panel.h are listed here one by one; a new one there needs its
// own line.
void registerProgressEventTypes(engine::TypeRegistry& types) {
    types.add<Presentation::WeeklyPopupLetterCellView>();
    types.add<Presentation::WeeklyBonusPopup>();
    types.add<Presentation::WeeklyBonusSkuItemController>();
    types.add<Presentation::WeeklyBonusButtonController>();
    types.add<Presentation::WeeklyBonusDropdownIconController>();
    types.add<Presentation::DesignPointsSkuItemController>();
    types.add<Presentation::DesignPointsGiftView>();
    types.add<Presentation::DesignPointsInfoView>();
    types.add<Presentation::DesignPointsPointer>();
    types.add<Presentation::DesignPointsTaskView>();
    types.add<Presentation::ImageStateSwitcher>();
    types.add<Presentation::DesignPointsPanel>();
    types.add<Presentation::BrillianceLevelRewardReceiverView>();
    types.add<Presentation::BrillianceLevelRewardController>();
    types.add<Presentation::BrillianceLobbyProgressView>();
    types.add<Presentation::BrillianceLobbyProgressController>();
}

}  // namespace Kestrova::Tillwick
