#include "teams/api/teams.h"

#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/analytics_extensions.h"
#include "features/api/feature_collection.h"
#include "teams/api/teams_feature.h"
#include "teams/info/choose_icon_popup.h"
#include "teams/info/confirmation_view.h"
#include "teams/service/teams_service.h"

namespace Kestrova::Tillwick {

void AddTeams(IServiceCollection& services) {
    using Features::FeatureContext;
    services.AddSingleton<Teams::RestTeamsService>([](IServiceProvider& provider) {
        return std::make_unique<Teams::RestTeamsService>(provider, *provider.Get<FeatureContext>().ServiceUrlResolver);
    });
    Features::AddFeature<Teams::TeamsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<Teams::TeamsFeature>(provider.Get<FeatureContext>(), provider.Get<Teams::RestTeamsService>(),
                                                     provider.Find<Analytics::IAnalyticsProvider>());
    });
}

void AddTeamsRecords(Data::RecordCatalog& catalog) {
    catalog.Add<Teams::TeamsConfig>();
}

void registerTeamsTypes(engine::TypeRegistry& types) {
    using namespace Presentation;
    types.add<TeamIconsScriptableObject>();
    types.add<TeamIconView>();
    types.add<TeamsIconItemView>();
    types.add<TeamsChooseIconPopupView>();
    types.add<TeamsChooseIconPopup>();
    types.add<TeamsConfirmationPopupView>();
}

}  // namespace Kestrova::Tillwick
