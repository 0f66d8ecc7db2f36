/*
 * Asks the account server to delete what is kept of the player, and begins the game anew on this
 * device. DeleteAsync posts a form that tells who the player is and what he plays on, and hands
 * back the server's answer as text. BeginAnew doesn't look at that answer, so it is for the caller
 * to decide whether to go on to it.
 */
#include "cloud/account/account_services.h"

#include "cloud/account/restart_game.h"
#include "cloud/api/account.h"
#include "contact/api/notifications.h"
#include "data/api/configuration.h"
#include "data/api/http_factory.h"
#include "engine/base/log.h"
#include "engine/prefs/preferences.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "platform/forgetting.h"
#include "platform/services.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick {
namespace {

using engine::CancelToken;
using engine::Task;

class AccountService final : public engine::Object, public IUserAccountApi {
public:
    AccountService(Player2& player, Marrowtap::SaveManager& saves, const IConfiguration& configuration,
                   Http::IHttpClientFactory& http)
        : _player(player), _saves(saves), _configuration(configuration), _http(http.CreateClient("Account")) {
        _http->timeout = engine::TimeSpan::fromSeconds(10);
    }
    Task<std::optional<std::string>> DeleteAsync(bool isConfirmed, CancelToken token) override {
        const platform::DeviceFacts& device = platform::Services::current().device;
        const auto& preferences = engine::Preferences::current();
        std::string body;
        // The first pair spells out its type because the loop can't deduce one from bare braces;
        // the others follow it.
        for (const auto& [name, value] : {std::pair<std::string, std::string>{"game", "tlq"},
                                          {"uid", _player.UserId()},
                                          {"v", device.version},
                                          {"p", device.platformName},
                                          {"l", _player.Language()},
                                          {"confirmed", isConfirmed ? "1" : "0"},
                                          // Before he signed in with an account, the player was this device.
                                          {"device", preferences.getText("udid")},
                                          {"secret", preferences.getText("udid_secret")}}) {
            // Values are encoded, as a "&" or "=" inside one would split the form in the wrong
            // place. The check for an empty body keeps a "&" from its start: "game=tlq&uid=" and
            // so on.
            body += (body.empty() ? "" : "&") + name + "=" + engine::encodeFormValue(value);
        }
        const auto request = std::make_shared<engine::HttpRequest>(
            "POST", _configuration.GetRequiredString(GetGeneralAccountUrl.key));
        request->content = engine::HttpContent(body, "application/x-www-form-urlencoded");
        try {
            // Awaited inside the try, so that an error that comes while the request runs is still
            // caught below.
            co_return co_await Http::SendForTextAsync(*_http, request, token);
        } catch (const engine::Error& error) {
            // Only a failed request turns into an empty answer. Errors of other kinds go on to the
            // caller, who must be ready for them.
            if (error.kind() != engine::ErrorKind::HttpRequest) throw;
            engine::logWarning("[Account] " + error.message());
            co_return std::nullopt;
        }
    }
    void BeginAnew() override {
        // Comes first, so that the old save isn't pushed while the steps below run.
        _saves.SetCanPushToFirebase(false);
        // Nobody is reminded of a farm that is gone.
        if (auto* reminders = AM::Find<Notifications::INotificationsFeature>())
            reminders->SetNotificationsEnabled(false);
        // Has to be done before the restart, or the game would begin again with the old player.
        platform::forgetPlayer();
        RestartGame();
    }

private:
    Player2& _player;
    Marrowtap::SaveManager& _saves;
    const IConfiguration& _configuration;
    std::shared_ptr<engine::HttpClient> _http;
};

}  // namespace

void AddUserAccount(IServiceCollection& services) {
    services.AddSingleton<IUserAccountApi>([](IServiceProvider& provider) {
        // The client factory is the one under the key "Authorized". The other services are held by
        // reference and must outlive this one.
        return std::make_unique<AccountService>(
            provider.Get<Player2>(), provider.Get<Marrowtap::SaveManager>(), provider.Get<IConfiguration>(),
            provider.Get<Http::IHttpClientFactory>("Authorized"));
    });
}

}  // namespace Kestrova::Tillwick
