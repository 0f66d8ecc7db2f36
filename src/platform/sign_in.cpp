/*
 * Answers for the player's accounts from two environment variables and one remembered preference.
 * Each answer waits for the next frame first, so a caller can't count on having it within the
 * call, just as with a real service. google stores the name that was chosen when asking was
 * allowed, and a later call that may not ask falls back on it.
 */
#include "platform/sign_in.h"

#include <cstdlib>

#include "engine/base/async.h"
#include "engine/base/encode.h"
#include "engine/prefs/preferences.h"

namespace platform {
namespace {

constexpr int signInRequired = 4;

std::string setting(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// Any name makes an id that can stand in a path.
std::string idOf(const char* provider, const std::string& name) {
    // The same name gives the same id at each start: "player" at "google" becomes
    // "google-cGxheWVy".
    return std::string(provider) + "-" + engine::toBase64Url(name);
}

}  // namespace

engine::Task<GoogleAnswer> DesktopSignIn::google(std::string, bool mayAsk) {
    constexpr const char* chosenKey = "desktop_account";
    co_await engine::nextFrame();
    const std::string answer = setting("TILLWICK_SIGN_IN");
    auto& preferences = engine::Preferences::current();
    std::string name = preferences.getText(chosenKey);
    // Cancelling matters only where the player is asked, and leaves the remembered name as it was.
    // A silent call goes on with that name.
    if (mayAsk && answer == "cancel") co_return GoogleAnswer{.isCancelled = true};
    if (mayAsk && answer != "fail") {
        name = answer.empty() ? "player" : answer;
        preferences.setText(chosenKey, name);
        // As a device keeps its accounts: whatever becomes of the game.
        preferences.flush();
    }
    // Reached without a name when asking wasn't allowed and nobody has signed in yet. "fail" comes
    // here in silent calls as well, even with a name remembered.
    if (answer == "fail" || name.empty())
        co_return GoogleAnswer{.code = signInRequired, .message = "Not authenticated"};
    const std::string id = idOf("google", name);
    co_return GoogleAnswer{.userId = id, .displayName = name, .idToken = id};
}

engine::Task<std::optional<PlayGamesPlayer>> DesktopSignIn::playGames(bool) {
    co_await engine::nextFrame();
    const std::string name = setting("TILLWICK_PLAY_GAMES");
    if (name.empty()) co_return std::nullopt;
    co_return PlayGamesPlayer{idOf("games", name), name};
}

engine::Task<std::string> DesktopSignIn::playGamesCode(std::string) {
    co_await engine::nextFrame();
    // Equal to the id that playGames gives for the same name, so the code by itself tells which
    // player it stands for.
    co_return idOf("games", setting("TILLWICK_PLAY_GAMES"));
}

}  // namespace platform
