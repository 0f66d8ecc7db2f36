/*
 * Wires up what the game needs from the cloud: signing in, the player's account, inbox messages,
 * deep links, sharing and profiles. AddCloud registers the services, several of them as different
 * interfaces of one FirebaseController, and adds the host initializers. At start
 * InitializeAndSignIn first builds the listeners, then initializes the cloud and leaves it keeping
 * the player signed in. The login buttons take their own path through SignInByButton to the same
 * controller. Background loops for links and inbox messages run until their owner's destructor
 * cancels them.
 */
#include <algorithm>
#include <utility>

#include "analytics/api/event_manager.h"
#include "cloud/account/login_buttons.h"
#include "cloud/account/save_choice.h"
#include "cloud/api/account.h"
#include "cloud/api/player_picture.h"
#include "cloud/device/exit_info_tracker.h"
#include "cloud/profiles/profile_popups.h"
#include "cloud/profiles/update_profile_service.h"
#include "cloud/profiles/user_profile_feature.h"
#include "cloud/service/firebase_controller.h"
#include "cloud/sign_in/auth_providers.h"
#include "contact/api/notifications.h"
#include "core/api/messenger.h"
#include "data/api/http_factory.h"
#include "data/api/record_catalog.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_info.h"
#include "engine/prefs/preferences.h"
#include "features/api/app_info.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/am.h"
#include "host/api/engine_timeout.h"
#include "host/api/hosting.h"
#include "host/api/network.h"
#include "platform/forgetting.h"
#include "platform/launch_link.h"
#include "platform/services.h"
#include "platform/support_requests.h"
#include "player/api/player.h"
#include "ui/api/avatars.h"
#include "ui/api/localization.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {
namespace {

using engine::CancelToken;
using engine::Task;

class ShareService final : public engine::Object, public IShareApi {
public:
    explicit ShareService(Player2& player) : _player(player) {}
    // The first argument, which has no name, is not used: the mail goes the same way as any shared
    // text, through the clipboard.
    Task<void> ShareEmailAsync(std::string, std::string subject, std::string text,
                               CancelToken token) override {
        return ShareAsync(std::move(subject), std::move(text), {}, std::move(token));
    }
    // A desktop has no window for that: the text can be pasted anywhere.
    Task<void> ShareAsync(std::string subject, std::string text, std::string picture,
                          CancelToken token) override {
        // A cancelled call leaves the clipboard as it was.
        if (token.isCancelled()) return Task<void>::fromCancelled(token);
        text = engine::replaceAll(std::move(text), "{uid}", _player.UserId());
        // The line break is added when there is something on both sides of it, so a lone subject
        // or a lone text is copied without an empty line.
        if (!subject.empty() && !text.empty()) subject += "\n";
        platform::Services::current().desktop->setClipboard(subject + text);
        // The notice is optional: without a popup manager the text is still copied.
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
            std::string notice = Localized("share.copied.text",
                                           "The text is copied. Paste it into a message to your friends.");
            if (!picture.empty()) {
                notice +=
                    "\n" + engine::formatShown(Localized("share.copied.picture", "The picture is here:\n{0}"),
                                               {platform::shownPath(picture)});
            }
            popups->ShowMessagePopup(Localized("share.copied.title", "Copied!"), notice);
        }
        // All the work is done by now, so the caller gets a task that has already finished.
        return engine::doneTask();
    }

private:
    Player2& _player;
};

// Links come from anywhere: only the game's own are taken, and nothing of them is logged but the names of their parts.
class DeeplinkProcessor final : public engine::Object, public IDeeplinkApi {
public:
    // Takes a link from the launch or from Listen, splits its query into names and values,
    // remembers it and then tells the subscribers. A link that is too long, can't be parsed or has
    // another scheme leaves the last link as it was.
    void Receive(const std::string& address) {
        constexpr std::size_t longest = 4096;
        const auto uri = address.size() <= longest ? engine::Uri::tryParse(address) : std::nullopt;
        if (!uri || uri->scheme != "tillwick") return;
        DeeplinkReceivedEventArgs link{.Url = address};
        std::string names;
        for (const std::string_view part : engine::split(uri->query, '&')) {
            // Without an equals sign find gives npos, which is cut to the length of the part:
            // "a=b" ends its name at 1, and a bare "a" also at 1, its own length.
            const std::size_t end = std::min(part.find('='), part.size());
            const std::string name = engine::decodeUriPart(part.substr(0, end));
            // Names go into the log below, so those with spaces, control characters or bytes
            // outside ASCII are skipped along with their values. The test runs on the decoded
            // name, so an encoded line break is caught too.
            if (name.empty() ||
                !std::ranges::all_of(name, [](unsigned char c) { return c > ' ' && c < 127; }))
                continue;
            // Steps over the equals sign but not past the end of the part: "a=b" gives "b", and a
            // bare "a" gives an empty value instead of an out of range substr.
            link.UrlQuery.emplace(name, engine::decodeUriPart(part.substr(std::min(end + 1, part.size()))));
            names += " " + name;
        }
        engine::logInfo("[Deeplinks] Deepling received: tillwick" + names);
        // Stored before the event is raised, so that a handler calling GetLastDeeplink gets this
        // link and not the one before.
        _last = link;
        DeeplinkReceived.raise(link);
    }
    // What is opened while the game runs.
    void Listen() {
        // The object and the token are parameters, not captures. The lambda is a temporary that is
        // gone after this statement, and a coroutine that resumed later would read its captures
        // from freed memory; parameters live in the coroutine's own frame.
        [](DeeplinkProcessor& self, CancelToken end) -> Task<void> {
            while (true) {
                // The loop has no exit of its own: it relies on the cancelled token to end it
                // here. Links passed to the running game are therefore noticed about a second
                // late.
                co_await engine::delay(engine::TimeSpan::fromSeconds(1), end);
                if (const std::string address = platform::takePassedLink(); !address.empty())
                    self.Receive(address);
            }
        }(*this, _end.token())
                                                            .forget();
    }
    // Points into the stored link, or is null when there is none. The next accepted link
    // overwrites what it points to and Reset ends it, so callers should copy what they want to
    // keep.
    const DeeplinkReceivedEventArgs* GetLastDeeplink() const override { return _last ? &*_last : nullptr; }
    void Reset() override { _last.reset(); }
    // The listening loop holds a reference to this object, so it is told to stop before the object
    // goes.
    ~DeeplinkProcessor() override { _end.cancel(); }

private:
    engine::CancelSource _end;
    std::optional<DeeplinkReceivedEventArgs> _last;
};

class AccountService final : public engine::Object, public IUserAccountApi {
public:
    AccountService(Player2& player, Marrowtap::SaveManager& saves, const IConfiguration& configuration,
                   Http::IHttpClientFactory& http)
        : _player(player), _saves(saves), _configuration(configuration), _http(http.CreateClient("Account")) {
        // Applies to the client made for this service, and so to the request in DeleteAsync.
        _http->timeout = engine::TimeSpan::fromSeconds(10);
    }
    // Posts a form that names the player and the device, with isConfirmed telling the server
    // whether the player has agreed. The answer is the text of the reply; nullopt means that the
    // request failed, which the caller must keep apart from an empty reply.
    Task<std::optional<std::string>> DeleteAsync(bool isConfirmed, CancelToken token) override {
        const platform::DeviceFacts& device = platform::Services::current().device;
        const auto& preferences = engine::Preferences::current();
        std::string body;
        for (const auto& [name, value] : {std::pair<std::string, std::string>{"game", "tlq"},
                                          {"uid", _player.UserId()},
                                          {"v", device.version},
                                          {"p", device.platformName},
                                          {"l", _player.Language()},
                                          {"confirmed", isConfirmed ? "1" : "0"},
                                          // Before he signed in with an account, the player was this device.
                                          {"device", preferences.getText("udid")},
                                          {"secret", preferences.getText("udid_secret")}}) {
            // The separator is left out before the first pair, giving "game=tlq&uid=...". Values
            // are encoded, since an ampersand or equals sign in one would break the form apart;
            // the names are fixed words that need none of that.
            body += (body.empty() ? "" : "&") + name + "=" + engine::encodeFormValue(value);
        }
        const auto request = std::make_shared<engine::HttpRequest>(
            "POST", _configuration.GetRequiredString(GetGeneralAccountUrl.key));
        request->content = engine::HttpContent(body, "application/x-www-form-urlencoded");
        try {
            co_return co_await Http::SendForTextAsync(*_http, request, token);
        } catch (const engine::Error& error) {
            // HTTP failures alone become nullopt. Other errors, such as a cancelled call, go on to
            // the caller.
            if (error.kind() != engine::ErrorKind::HttpRequest) throw;
            engine::logWarning("[Account] " + error.message());
            co_return std::nullopt;
        }
    }
    void BeginAnew() override {
        // Comes first, so that what the next steps do to the local player is not pushed over the
        // save in the cloud.
        _saves.SetCanPushToFirebase(false);
        // Nobody is reminded of a farm that is gone.
        if (auto* reminders = AM::Find<Notifications::INotificationsFeature>())
            reminders->SetNotificationsEnabled(false);
        // Has to be done before the restart, so that the new start doesn't find the old player.
        platform::forgetPlayer();
        RestartGame();
    }

private:
    Player2& _player;
    Marrowtap::SaveManager& _saves;
    const IConfiguration& _configuration;
    std::shared_ptr<engine::HttpClient> _http;
};

// Fetches the player's messages at intervals and sends them on through the messenger. The setting
// is read once, in the constructor; when it is off, neither polling nor marking does anything.
class InboxMessagesService final : public engine::Object, public IInboxMessages {
public:
    InboxMessagesService(IUserDataAccess& cloud, const IConfiguration& configuration)
        : _cloud(cloud), _isEnabled(GetInboxMessagesServiceEnabled(configuration)) {}
    ~InboxMessagesService() override { _end.cancel(); }
    void Initialize() {
        if (_isEnabled) Poll(_cloud, _end.token()).forget();
    }
    // Viewed means removed from the cloud. Nobody waits for the removal, so the caller is not told
    // whether it succeeded.
    void SetInboxMessageAsViewed(const std::string& messageId) override {
        if (_isEnabled) _cloud.RemoveInboxMessageAsync(messageId, {}).forget();
    }

private:
    // Static, so that the running task has no hold on the service itself, just on the cloud and on
    // a copy of the token. The cloud must outlive the loop.
    static Task<void> Poll(IUserDataAccess& cloud, CancelToken token) {
        bool hasFailed = false;
        while (!token.isCancelled()) {
            try {
                // The vector made here belongs to the loop and lives until the loop ends, so its
                // messages can be moved out one by one.
                for (InboxMessage& message : std::vector(co_await cloud.GetUserInboxMessagesAsync(token))) {
                    // Receivers run inside Send and may bring about the end of this service; the
                    // remaining messages are then not sent.
                    if (token.isCancelled()) co_return;
                    Messaging::Messenger::Send(InboxMessagesReceivedMessage(std::move(message)));
                }
                hasFailed = false;
            } catch (...) {
                // Logs the first failure of a row and stays silent for the rest. A successful
                // fetch clears the flag, so a later outage is logged again.
                if (!std::exchange(hasFailed, true))
                    engine::logWarning("[InboxMessages] couldn't retrieved at this time");
            }
            // Stands outside the try, so cancelling the wait ends the task and isn't swallowed as
            // a failed fetch. A failure also waits the full 20 seconds before the next try.
            co_await engine::delay(engine::TimeSpan::fromSeconds(20), token);
        }
    }

    IUserDataAccess& _cloud;
    const bool _isEnabled;
    engine::CancelSource _end;
};

// What the servers are called at the providers of accounts.
std::string ClientId(IServiceProvider& provider, const char* setting) {
    return provider.Get<IConfiguration>().GetString(setting);
}

// One instance is shared by the three account providers that AddCloud gives to the controller, and
// it tells analytics how their logins ended.
class SignInPlugin final : public SignIn::AuthProviderPlugin {
public:
    explicit SignInPlugin(IServiceProvider& services) : _services(services) {}
    void OnAuthenticateCompleted(const SignIn::AuthResult& result, const Tracking::FunnelPtr&) override {
        const bool isGames = result.ProviderId == "PlayGames";
        // The provider id picks the event: PlayGames has its own, with the user id added below,
        // and other ids share Google_connect.
        auto event = GetEventBuilder(_services.Find<Analytics::IAnalyticsProvider>(),
                                     isGames ? "play_games_connected" : "Google_connect");
        if (isGames) event.AddParameter("play_games_id", result.UserId);
        event.Send();
    }
    void OnAuthenticateFailed(const std::string& providerId, const engine::Error& error,
                              const Tracking::FunnelPtr&) override {
        // At each start most players have no such account: that is no failure.
        if (error.isCancelled() || error.typeName() == "NotAuthenticatedException") return;
        GetEventBuilder(_services.Find<Analytics::IAnalyticsProvider>(), "app_errors")
            .AddParameter("code", 8)
            .AddParameter("message", providerId + ": " + error.message())
            .Send();
    }

private:
    // Analytics is looked up through this at each event, so building the controller and its plugin
    // doesn't require analytics to exist.
    IServiceProvider& _services;
};

// As long as the services live: what analytics hears of the account.
struct AccountEvents final : engine::Object {
    explicit AccountEvents(IServiceProvider& services) {
        auto* events = services.Find<KSEventManager>();
        // Leaves the list empty when there is no event manager; the handlers below use the pointer
        // without testing it again.
        if (!events) return;
        all.push_back(services.Get<ISignInApi>().SignInCompleted.subscribe(
            [events](const SignInCompletedEventArgs& result) {
                events->OnSignInCompleted(
                    {result.UserId, result.SignInProvider(),
                     result.Error ? std::optional(result.Error->message()) : std::nullopt});
            }));
        all.push_back(Messaging::Messenger::Default().Register<FirebaseTokenReceivedMessage>(
            [events](const FirebaseTokenReceivedMessage& message) {
                constexpr std::size_t longest = 100;
                auto event = GetEventBuilder(events, "push_tokens");
                event.AddParameter("token", message.Token);
                // The size test in the condition keeps tokens of up to 100 characters out of the
                // loop. One of 120 gives token_chunk_0 with 100 characters and token_chunk_100
                // with the last 20, beside the whole token above.
                for (std::size_t at = 0; message.Token.size() > longest && at < message.Token.size();
                     at += longest)
                    event.AddParameter("token_chunk_" + std::to_string(at),
                                       message.Token.substr(at, longest));
                event.Send();
            }));
        all.push_back(services.Get<IFirebaseApi>().MessageReceived.subscribe(
            [events, &services](const FirebaseMessageReceivedEventArgs& message) {
                if (message.Data.empty()) return;
                GetEventBuilder(events, "session_source")
                    .AddParameter("source", message.Value("src"))
                    .AddParameter("type", "push_notification")
                    .AddParameter("session_id", services.Get<IAppInfo>().SessionId())
                    .Send();
                // Messages with data but no campaign have already been counted as a session source
                // and end here.
                if (!message.Data.contains("campaignName")) return;
                GetEventBuilder(events, "push_notification_open")
                    .AddParameter("campaign_name", message.Value("campaignName"))
                    .AddParameter("message_name", message.Title)
                    .Send();
            }));
    }
    // Owns the subscriptions made in the constructor, whose handlers use services that must still
    // exist when an event comes.
    std::vector<engine::Subscription> all;
};

// Run by the host at start. Cloud errors are logged and not passed on, so a failed initialization
// doesn't fail the host's step.
Task<void> InitializeAndSignIn(IServiceProvider& services, CancelToken token) {
    services.Get<SaveChoice>();
    // Asked for so that it is built now: its subscriptions have to be in place before the cloud is
    // initialized, or a sign-in completed meanwhile would go unreported.
    services.Get<AccountEvents>();
    auto& cloud = services.Get<FirebaseController>();
    // Polling starts ahead of the cloud's initialization. A first fetch that fails because of that
    // is simply tried again by the loop.
    services.Get<InboxMessagesService>().Initialize();
    try {
        co_await cloud.InitializeAsync(token);
        // Reached when initialization succeeded. It goes on in the background, so this step ends
        // without waiting for it.
        cloud.KeepSignedInAsync().forget();
    } catch (const engine::Error& error) {
        engine::logWarning("[Firebase] " + error.message());
    }
}

// Signs in for a login button with a limit of 30 seconds. The callback is taken by value because
// the callers forget the task, which may outlive them.
Task<void> SignInByButton(bool isApple, std::function<void()> onFinally) {
    const App::EngineCancellationTokenSource timeout(30.0f);
    try {
        auto& api = AM::Get<ISignInApi>();
        co_await (isApple ? api.SignInAppleAsync(timeout.Token()) : api.SignInGoogleAsync(timeout.Token()));
    } catch (const engine::Error& error) {
        // A cancelled login is the player's choice or the end of the wait and passes without a
        // popup; other errors are logged and shown.
        if (!error.isCancelled()) {
            engine::logException(error, "Signing in");
            if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ShowSignInError();
        }
    }
    // Placed after the catch, so it runs whether the login succeeded, was cancelled or failed with
    // an engine error. It may be empty.
    if (onFinally) onFinally();
}

}  // namespace

// Offers no button when there is no sign-in service, when the player already has an Apple or
// Google account, or when there is no internet. Otherwise the Google button depends on the
// platform, and the Apple one keeps its default.
UiLoginCommon::ButtonStates UiLoginCommon::GetLoginButtonStates() const {
    const auto* api = AM::Find<ISignInApi>();
    if (!api || api->IsAppleUser() || api->IsGoogleUser() || !HasInternet()) return {};
    return {.Google = platform::Services::current().device.platformName == "Android"};
}
// What counts is that the preference exists, not its value: once it is there the reward is 0.
// Before that the configured amount applies, or 200 if none is set.
int UiLoginCommon::RewardForFirstLogin() {
    if (engine::Preferences::current().has("RewardedLogin")) return 0;
    return AM::Get<IConfiguration>().GetInt("reward_for_google_login", 200);
}
void UiLoginCommon::OnAppleLogin(std::function<void()> onFinally) const {
    SignInByButton(true, std::move(onFinally)).forget();
}
void UiLoginCommon::OnGoogleLogin(std::function<void()> onFinally) const {
    SignInByButton(false, std::move(onFinally)).forget();
}

// Registers factories, most of which ask the provider for other services when they run. Each
// dependency therefore needs a registration, but the order of the lines below doesn't have to
// follow the dependencies.
void AddCloud(IServiceCollection& services, const IConfiguration&) {
    services.AddSingleton<FirebaseController>([](IServiceProvider& provider) {
        // Filled by position: the "Default" provider, which is Play Games, takes the place of
        // Games, followed by Apple and Google.
        const FirebaseController::Providers accounts{provider.Get<SignIn::IAuthProvider>("Default"),
                                                     provider.Get<SignIn::IAuthProvider>("Apple"),
                                                     provider.Get<SignIn::IAuthProvider>("Google")};
        // Attached before the controller is made, so that its very first login is reported too.
        const auto plugin = std::make_shared<SignInPlugin>(provider);
        for (auto* account : {&accounts.Games, &accounts.Apple, &accounts.Google})
            account->Plugins().push_back(plugin);
        // The controller gets the plain client factory. The "Authorized" one asks this same
        // controller for its token, so using it here would make the two depend on each other.
        return std::make_unique<FirebaseController>(provider.Get<Player2>(), provider.Get<IConfiguration>(),
                                                    provider.Get<Http::IHttpClientFactory>(),
                                                    provider.Get<CloudAnalytics>(), accounts);
    });
    services.AddSingleton<CloudAnalytics>(
        [](IServiceProvider& provider) { return std::make_unique<CloudAnalytics>(provider); });
    // Returns a reference to the existing CloudAnalytics, so the keyed provider and the plain type
    // are one object.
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
    // The controller's factory asks for this key with Get, so it is registered even though a null
    // provider answers to it.
    services.AddKeyedSingleton<SignIn::IAuthProvider>(
        "Apple", [](IServiceProvider&) { return std::make_unique<SignIn::NullAuthProvider>(); });
    // Used for the four interfaces below, which thus lead to one controller and share one
    // signed-in user. Separate objects could disagree about who that is.
    const auto controller = [](IServiceProvider& provider) -> FirebaseController& {
        return provider.Get<FirebaseController>();
    };
    services.AddSingleton<IFirebaseApi>(controller);
    services.AddSingleton<ISignInApi>(controller);
    services.AddSingleton<IUserDataAccess>(controller);
    services.AddSingleton<Http::IAuthTokenProvider>(controller);
    // Wraps the shared message handler in one that adds the controller's token to requests as the
    // query parameter "token". Services that call the game's servers on behalf of the player ask
    // for the factory by this key.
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
    services.AddSingleton<IDeeplinkApi>([](IServiceProvider&) {
        auto links = std::make_unique<DeeplinkProcessor>();
        // Once, also when the game begins anew.
        auto& link = engine::Session::current().get<platform::LaunchLink>();
        // The exchange marks the launch link as followed and tells whether it already was. The
        // link is received while the service is still being built, when nobody can have subscribed
        // yet, so those interested must ask GetLastDeeplink for it.
        if (!std::exchange(link.isFollowed, true)) links->Receive(link.address);
        links->Listen();
        return links;
    });
    services.AddSingleton<IShareApi>(
        [](IServiceProvider& provider) { return std::make_unique<ShareService>(provider.Get<Player2>()); });
    services.AddSingleton<IUserAccountApi>([](IServiceProvider& provider) {
        return std::make_unique<AccountService>(
            provider.Get<Player2>(), provider.Get<Marrowtap::SaveManager>(), provider.Get<IConfiguration>(),
            provider.Get<Http::IHttpClientFactory>("Authorized"));
    });
    // Registered under its own type as well, because InitializeAndSignIn calls Initialize, which
    // is not part of what it overrides from IInboxMessages. The interface below leads to the same
    // object.
    services.AddSingleton<InboxMessagesService>([](IServiceProvider& provider) {
        return std::make_unique<InboxMessagesService>(provider.Get<IUserDataAccess>(),
                                                      provider.Get<IConfiguration>());
    });
    services.AddSingleton<IInboxMessages>([](IServiceProvider& provider) -> InboxMessagesService& {
        return provider.Get<InboxMessagesService>();
    });
    Features::AddFeature<UserProfileFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<UserProfileFeature>(
            provider.Get<Features::FeatureContext>(), provider.Get<IUserDataAccess>(),
            provider.Get<ISignInApi>(), GetUidSecretKey(provider.Get<IConfiguration>()));
    });
    // Profiles are served by the feature itself, so what it loads and what others read is one
    // state.
    services.AddSingleton<IUserProfiles>(
        [](IServiceProvider& provider) -> UserProfileFeature& { return provider.Get<UserProfileFeature>(); });
    services.AddSingleton<AccountEvents>(
        [](IServiceProvider& provider) { return std::make_unique<AccountEvents>(provider); });
    services.AddSingleton<UpdateProfileService>([](IServiceProvider& provider) {
        const auto& configuration = provider.Get<IConfiguration>();
        // The tournaments address is used when the configuration has one; otherwise the general
        // services address takes its place.
        const auto own = GetTournamentsBaseUrl(configuration);
        return std::make_unique<UpdateProfileService>(
            provider.Get<Logging::ILoggerFactory>(), provider.Get<Http::IHttpClientFactory>("Authorized"),
            provider.Get<PlayerLoop::IUpdateProvider>(),
            own ? *own : Configuration::GetServicesUrl(configuration));
    });
    // Analytics and the support logs are looked up with Find, so the feature is made even where
    // one of them is not registered.
    Features::AddFeature<AppExitInfoTrackerFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<AppExitInfoTrackerFeature>(
            provider.Get<Features::FeatureContext>(), provider.Find<Analytics::IAnalyticsProvider>(),
            provider.Find<Support::Logs::ICustomerSupportLogsService>());
    });
    // The service is fetched for the sake of building it at start; the result isn't used.
    Hosting::AddHostInitializer(
        services, [](IServiceProvider& provider) { provider.Get<UpdateProfileService>(); }, "UserProfiles");
    // Not awaited, so a slow or absent network doesn't hold up the start of the game. Code that
    // runs early can't count on a signed-in player.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, CancelToken token) { return InitializeAndSignIn(provider, token); },
        "InitializeFirebase", Hosting::AwaitMode::DoNotAwait);
}

// Lists the configuration records of the two features added in AddCloud, so that the catalog knows
// them.
void AddCloudRecords(Data::RecordCatalog& catalog) {
    catalog.Add<UserProfileConfig>();
    catalog.Add<AppExitInfoTrackerConfig>();
}

// Makes the popups and components of this part known to the engine's type registry. A new one has
// to be added here if it is to be found there.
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
