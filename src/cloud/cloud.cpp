/*
 * Registers the cloud's services with the container: the Firebase controller, analytics, sign-in
 * providers, authorized HTTP, profiles and exit reports. The factories look up what they need when
 * they run, so the order of registration needn't follow the dependencies. Two host initializers
 * set things going at startup: one creates the profile updater, the other initializes Firebase and
 * signs in while the host goes on. The last two functions give the engine the configuration
 * records and the component types.
 */
#include "cloud/account/account_services.h"
#include "cloud/account/login_buttons.h"
#include "cloud/account/merge_accounts_popup.h"
#include "cloud/account/save_choice.h"
#include "cloud/api/account.h"
#include "cloud/api/player_picture.h"
#include "cloud/device/exit_info_tracker.h"
#include "cloud/profiles/profile_popups.h"
#include "cloud/profiles/update_profile_service.h"
#include "cloud/profiles/user_profile_feature.h"
#include "cloud/service/firebase_controller.h"
#include "cloud/sign_in/auth_providers.h"
#include "data/api/http_factory.h"
#include "data/api/record_catalog.h"
#include "engine/base/log.h"
#include "engine/base/type_info.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "host/api/service_alias.h"

namespace Kestrova::Tillwick {
namespace {

using engine::CancelToken;
using engine::Task;

// What the servers are called at the providers of accounts.
std::string ClientId(IServiceProvider& provider, const char* setting) {
    return provider.Get<IConfiguration>().GetString(setting);
}

// The save choice, account events and inbox messages are set up before the first await, so they
// are in place when the initialization ends. An engine error is logged and goes no further, so the
// game goes on without the cloud.
Task<void> InitializeAndSignIn(IServiceProvider& services, CancelToken token) {
    // Asked for only so that it exists; the result isn't used.
    services.Get<SaveChoice>();
    BeginAccountEvents(services);
    auto& cloud = services.Get<FirebaseController>();
    BeginInboxMessages(services);
    try {
        co_await cloud.InitializeAsync(token);
        // Reached only when the initialization has succeeded. It isn't awaited, so this
        // initializer ends without waiting for the sign-in.
        cloud.KeepSignedInAsync().forget();
    } catch (const engine::Error& error) {
        engine::logWarning("[Firebase] " + error.message());
    }
}

}  // namespace

void AddCloud(IServiceCollection& services, const IConfiguration&) {
    services.AddSingleton<FirebaseController>([](IServiceProvider& provider) {
        // The keys must be the same as in the registrations below. "Default" is Play Games, and
        // "Apple" is a NullAuthProvider, which fills the place of an account that isn't offered
        // here.
        const FirebaseController::Providers accounts{provider.Get<SignIn::IAuthProvider>("Default"),
                                                     provider.Get<SignIn::IAuthProvider>("Apple"),
                                                     provider.Get<SignIn::IAuthProvider>("Google")};
        // One plugin is shared by the three accounts. It is added before the controller gets them,
        // so that it is there from the first sign-in on.
        const auto plugin = MakeSignInEvents(provider);
        for (auto* account : {&accounts.Games, &accounts.Apple, &accounts.Google})
            account->Plugins().push_back(plugin);
        return std::make_unique<FirebaseController>(
            provider.Get<Player2>(), provider.Get<Marrowtap::SaveManager>(), provider.Get<IConfiguration>(),
            provider.Get<Http::IHttpClientFactory>(), provider.Get<CloudAnalytics>(), accounts);
    });
    services.AddSingleton<CloudAnalytics>(
        [](IServiceProvider& provider) { return std::make_unique<CloudAnalytics>(provider); });
    // Returns a reference to the singleton registered above, so events sent through the "Cloud"
    // key and those sent to CloudAnalytics directly reach the same object.
    services.AddKeyedSingleton<Analytics::IAnalyticsProvider>(
        "Cloud",
        [](IServiceProvider& provider) -> CloudAnalytics& { return provider.Get<CloudAnalytics>(); });
    services.AddKeyedSingleton<SignIn::IAuthProvider>("Google", [](IServiceProvider& provider) {
        return std::make_unique<SignIn::GoogleAuthProvider>(provider.Get<Logging::ILoggerFactory>(),
                                                            ClientId(provider, "google_server_client_id"));
    });
    services.AddKeyedSingleton<SignIn::IAuthProvider>("Default", [](IServiceProvider& provider) {
        return std::make_unique<SignIn::PlayGamesAuthProvider>(provider.Get<Logging::ILoggerFactory>(),
                                                               ClientId(provider, "play_games_client_id"));
    });
    services.AddKeyedSingleton<SignIn::IAuthProvider>(
        "Apple", [](IServiceProvider&) { return std::make_unique<SignIn::NullAuthProvider>(); });
    // The four interfaces lead to the one FirebaseController, so whoever asks for the user's data,
    // the sign-in or a token works with the same session.
    AddAlias<IFirebaseApi, FirebaseController>(services);
    AddAlias<ISignInApi, FirebaseController>(services);
    AddAlias<IUserDataAccess, FirebaseController>(services);
    AddAlias<Http::IAuthTokenProvider, FirebaseController>(services);
    // Wraps the message handler of the plain factory in one that adds the token, which comes from
    // the FirebaseController by the alias above. Clients from the plain factory stay without it.
    // The token travels in the query, under the name set here.
    services.AddKeyedSingleton<Http::IHttpClientFactory>("Authorized", [](IServiceProvider& provider) {
        auto& factory = provider.Get<Http::HttpClientFactory>();
        auto handler = std::make_shared<Http::HttpAuthorizationHandler>(
            factory.MessageHandler(), provider.Get<Http::IAuthTokenProvider>());
        handler->SetQueryParameterName("token");
        handler->SetSendWithQuery(true);
        return factory.WithMessageHandler(std::move(handler));
    });
    services.AddSingleton<SaveChoice>(
        [](IServiceProvider& provider) { return std::make_unique<SaveChoice>(provider); });
    AddDeeplinks(services);
    AddShareService(services);
    AddUserAccount(services);
    AddInboxMessages(services);
    AddAccountEvents(services);
    Features::AddFeature<UserProfileFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<UserProfileFeature>(
            provider.Get<Features::FeatureContext>(), provider.Get<IUserDataAccess>(),
            provider.Get<ISignInApi>(), GetUidSecretKey(provider.Get<IConfiguration>()));
    });
    AddAlias<IUserProfiles, UserProfileFeature>(services);
    // Uses the "Authorized" factory, so its requests carry the player's token.
    services.AddSingleton<UpdateProfileService>([](IServiceProvider& provider) {
        const auto& configuration = provider.Get<IConfiguration>();
        // An address of the tournaments' own goes first; without one the updates go to the common
        // services address.
        const auto own = GetTournamentsBaseUrl(configuration);
        return std::make_unique<UpdateProfileService>(
            provider.Get<Logging::ILoggerFactory>(), provider.Get<Http::IHttpClientFactory>("Authorized"),
            provider.Get<PlayerLoop::IUpdateProvider>(),
            own ? *own : Configuration::GetServicesUrl(configuration));
    });
    // Find gives a pointer that may be null where Get gives a reference, so the feature can be
    // made without these two services. Report tests the logs service before it uses it.
    Features::AddFeature<AppExitInfoTrackerFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<AppExitInfoTrackerFeature>(
            provider.Get<Features::FeatureContext>(), provider.Find<Analytics::IAnalyticsProvider>(),
            provider.Find<Support::Logs::ICustomerSupportLogsService>());
    });
    // The result is dropped: asking for the service is what creates it, and so it is there from
    // startup on.
    Hosting::AddHostInitializer(
        services, [](IServiceProvider& provider) { provider.Get<UpdateProfileService>(); }, "UserProfiles");
    // The host doesn't wait for this one, so a slow network can't hold up the start. Code that
    // runs early must therefore reckon with a controller that isn't initialized yet.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, CancelToken token) { return InitializeAndSignIn(provider, token); },
        "InitializeFirebase", Hosting::AwaitMode::DoNotAwait);
}

void AddCloudRecords(Data::RecordCatalog& catalog) {
    catalog.Add<UserProfileConfig>();
    catalog.Add<AppExitInfoTrackerConfig>();
}

// Components described with ENGINE_DESCRIBE, such as PlayerPicture or UserProfilePopup, are listed
// here, and a new one belongs here as well. Configuration records go into the catalog above
// instead.
void registerCloudTypes(engine::TypeRegistry& types) {
    types.add<MergeAccountsPopup>();
    types.add<LoginButtons>();
    types.add<Presentation::AvatarAssetCollection>();
    types.add<Presentation::AvatarIconController>();
    types.add<Presentation::AvatarIconTutorialView>();
    types.add<Presentation::PlayerPicture>();
    types.add<Presentation::AvatarLoaderBehaviour>();
    types.add<Presentation::AvatarSelection>();
    types.add<Presentation::AvatarSelectionItem>();
    types.add<Presentation::AvatarSelectionPopup>();
    types.add<Presentation::ProfileCreatorPopup>();
    types.add<Presentation::UserProfileBottomButtonController>();
    types.add<Presentation::UserProfileItemView>();
    types.add<Presentation::UserProfilePersonalView>();
    types.add<Presentation::UserProfilePopup>();
}

}  // namespace Kestrova::Tillwick
