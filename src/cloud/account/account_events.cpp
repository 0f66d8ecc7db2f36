/*
 * Reports sign-ins, push tokens and push messages to analytics. SignInPlugin is called by an
 * account provider with the result of a login, while AccountEvents subscribes to the wider
 * sign-in, token and message events in its constructor and holds those subscriptions.
 * AddAccountEvents has to run before BeginAccountEvents, which asks for the registered singleton
 * so that it exists and listens. MakeSignInEvents hands out the plugin separately, for whoever
 * owns the providers.
 */
#include "cloud/account/account_services.h"

#include "analytics/api/event_manager.h"
#include "cloud/api/cloud.h"
#include "core/api/messenger.h"
#include "features/api/app_info.h"

namespace Kestrova::Tillwick {
namespace {

class SignInPlugin final : public SignIn::AuthProviderPlugin {
public:
    explicit SignInPlugin(IServiceProvider& services) : _services(services) {}
    void OnAuthenticateCompleted(const SignIn::AuthResult& result, const Tracking::FunnelPtr&) override {
        const bool isGames = result.ProviderId == "PlayGames";
        // PlayGames has an event of its own, which also carries the user id; a result from any
        // other provider id is sent as Google_connect.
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
    // Kept instead of the analytics provider itself, which is looked up at the moment of each
    // event; the plugin can thus be made without it.
    IServiceProvider& _services;
};

// As long as the services live: what analytics hears of the account.
struct AccountEvents final : engine::Object {
    explicit AccountEvents(IServiceProvider& services) {
        auto* events = services.Find<KSEventManager>();
        // Without an event manager nothing is subscribed and the list stays empty.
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
                // A token longer than 100 characters is sent whole and again in pieces named by
                // their offset: 250 characters give token_chunk_0, token_chunk_100 and
                // token_chunk_200, the last with 50. A shorter token skips the loop.
                for (std::size_t at = 0; message.Token.size() > longest && at < message.Token.size();
                     at += longest)
                    event.AddParameter("token_chunk_" + std::to_string(at),
                                       message.Token.substr(at, longest));
                event.Send();
            }));
        all.push_back(services.Get<IFirebaseApi>().MessageReceived.subscribe(
            [events, &services](const FirebaseMessageReceivedEventArgs& message) {
                // A message without data tells nothing of where the session came from, so neither
                // event is sent.
                if (message.Data.empty()) return;
                GetEventBuilder(events, "session_source")
                    .AddParameter("source", message.Value("src"))
                    .AddParameter("type", "push_notification")
                    .AddParameter("session_id", services.Get<IAppInfo>().SessionId())
                    .Send();
                // The source was reported above for any message with data; the second event needs
                // a campaign to name.
                if (!message.Data.contains("campaignName")) return;
                GetEventBuilder(events, "push_notification_open")
                    .AddParameter("campaign_name", message.Value("campaignName"))
                    .AddParameter("message_name", message.Title)
                    .Send();
            }));
    }
    // The handlers hold a pointer to the event manager and one a reference to the services, so the
    // subscriptions are kept here to share this object's lifetime.
    std::vector<engine::Subscription> all;
};

}  // namespace

std::shared_ptr<SignIn::AuthProviderPlugin> MakeSignInEvents(IServiceProvider& services) {
    return std::make_shared<SignInPlugin>(services);
}

void AddAccountEvents(IServiceCollection& services) {
    services.AddSingleton<AccountEvents>(
        [](IServiceProvider& provider) { return std::make_unique<AccountEvents>(provider); });
}

// The result is dropped on purpose: asking for the singleton is what runs the constructor and its
// subscriptions.
void BeginAccountEvents(IServiceProvider& services) {
    services.Get<AccountEvents>();
}

}  // namespace Kestrova::Tillwick
