/*
 * Connects the teams code to the host. AddTeams registers the service, the feature on top of it
 * and a listener for sign-ins, then adds an initializer that sets the listener and the lobby
 * placements going. AddTeamsRecords and registerTeamsTypes do the same job for the configuration
 * record and for the components of the screens.
 */
#include "teams/api/teams.h"

#include "cloud/api/cloud.h"
#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/analytics_extensions.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "teams/api/teams_feature.h"
#include "teams/chat/chat_tab_controller.h"
#include "teams/info/choose_icon_popup.h"
#include "teams/info/edit_team_popup.h"
#include "teams/info/notice_popups.h"
#include "teams/lobby/teams_button.h"
#include "teams/service/teams_service.h"
#include "teams/tabs/my_team_tab.h"
#include "teams/tabs/team_tabs.h"
#include "teams/tabs/teams_main_popup.h"

namespace Kestrova::Tillwick {
namespace {

// Whoever has become another player may have another team.
struct TeamOfThePlayer final : engine::Object {
    // Subscribes as it is constructed, so creating the object is all that it takes to keep the
    // team up to date.
    explicit TeamOfThePlayer(IServiceProvider& services)
        : signedIn(services.Get<ISignInApi>().SubscribeSignedIn(
              [&feature = services.Get<Teams::TeamsFeature>()](const auto&) { feature.Refresh(); })) {}
    // Held as a member so that the subscription lasts as long as this singleton.
    const engine::Subscription signedIn;
};

}  // namespace

// Only describes how things are made. What needs finished services waits for the host initializer,
// since there is no provider yet at this point.
void AddTeams(IServiceCollection& services) {
    using Features::FeatureContext;
    services.AddSingleton<Teams::RestTeamsService>([](IServiceProvider& provider) {
        return std::make_unique<Teams::RestTeamsService>(provider,
                                                         *provider.Get<FeatureContext>().ServiceUrlResolver);
    });
    // The feature takes the REST service from the same provider, so both registrations belong
    // together: without the one above, this factory has nothing to ask for.
    Features::AddFeature<Teams::TeamsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<Teams::TeamsFeature>(provider.Get<FeatureContext>(),
                                                     provider.Get<Teams::RestTeamsService>(),
                                                     provider.Find<Analytics::IAnalyticsProvider>());
    });
    services.AddSingleton<TeamOfThePlayer>(
        [](IServiceProvider& provider) { return std::make_unique<TeamOfThePlayer>(provider); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            // The result is dropped on purpose: asking for the object constructs it, and with that
            // it listens for sign-ins. Without this line, nothing here would create it.
            provider.Get<TeamOfThePlayer>();
            // Done here and not in AddTeams, because the placements need the feature and the
            // collection themselves, not their registrations.
            TeamsLobbyButtonTutorialAction::RegisterPlacements(provider.Get<Teams::TeamsFeature>(),
                                                               provider.Get<PlacementCollection>());
        },
        "TeamsPlacements");
}

void AddTeamsRecords(Data::RecordCatalog& catalog) {
    catalog.Add<Teams::TeamsConfig>();
}

// Lists the component types of the teams screens for the engine's registry. A new one needs a line
// here besides its own table of fields.
void registerTeamsTypes(engine::TypeRegistry& types) {
    using namespace Presentation;
    types.add<TeamIconsScriptableObject>();
    types.add<TeamIconView>();
    types.add<TeamsIconItemView>();
    types.add<TeamsChooseIconPopupView>();
    types.add<TeamsChooseIconPopup>();
    types.add<TeamsConfirmationPopupView>();
    types.add<TeamsConfirmationPopup>();
    types.add<TeamsNotificationPopup>();
    types.add<TeamInfoView>();
    types.add<TeamInfoItemView>();
    types.add<TeamInfoMembersScroll>();
    types.add<TeamInfoPopup>();
    types.add<MyTeamInfoPopup>();
    types.add<EditTeamPopup>();
    // The window comes with the pages that it switches between. Their base, TeamsTabController,
    // has a table of its own but no line here: it is abstract, so there is never an object of just
    // that type.
    types.add<TeamsMainPopup>();
    types.add<TeamsJoinTypeView>();
    types.add<TeamsRequiredLevelView>();
    types.add<TeamsEditTeamView>();
    types.add<TeamTabItemController>();
    // The scroller and its item are separate entries, because TeamsScroll names
    // TeamTabItemController only as a template argument, and that registers nothing.
    types.add<TeamsScroll>();
    types.add<TeamsListView>();
    types.add<JoinHeaderTabView>();
    types.add<TeamsJoinTabController>();
    types.add<TeamsCreateTabMainView>();
    types.add<TeamsCreateTabController>();
    types.add<SearchHeaderTabView>();
    types.add<TeamsSearchTabController>();
    types.add<TeamUserItemAdminView>();
    types.add<TeamUserItemView>();
    types.add<MyTeamTabMembersScrollView>();
    types.add<MyTeamHeaderTabView>();
    types.add<TeamsMyTeamTabController>();
    types.add<TeamsDefaultMessageView>();
    types.add<TeamsSystemMessageView>();
    types.add<TeamsJoinMessageView>();
    types.add<HelpRequestSkuItemView>();
    types.add<TeamsHelpMessageView>();
    types.add<TeamsGiftMessageSkuSlotView>();
    types.add<TeamsGiftMessageView>();
    types.add<TeamsChatScrollView>();
    types.add<ChatMainTabView>();
    types.add<CoinsSkuAnimationTarget>();
    types.add<ChatHeaderTabView>();
    types.add<MessageInputField>();
    types.add<ChatBottomTabView>();
    types.add<TeamsChatTutorialView>();
    types.add<TeamsChatTutorial>();
    types.add<TeamsChatTabController>();
    types.add<TeamsBottomButtonController>();
}

}  // namespace Kestrova::Tillwick
