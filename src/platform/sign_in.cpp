#include "platform/sign_in.h"

#include <cstdlib>

#include "engine/base/async.h"
#include "engine/base/encode.h"
#include "engine/prefs/preferences.h"

namespace platform {

engine::Task<Account> chooseAccount(bool mayAsk) {
    constexpr const char* chosenKey = "desktop_account";
    const char* wanted = std::getenv("TILLWICK_SIGN_IN");
    const std::string answer = wanted && *wanted ? wanted : "player";
    co_await engine::nextFrame();
    if (answer == "fail") throw engine::Error(engine::ErrorKind::UnauthorizedAccess, "Not authenticated");
    auto& preferences = engine::Preferences::current();
    std::string name = preferences.getText(chosenKey);
    if (mayAsk) {
        if (answer == "cancel") throw engine::Error::cancelled();
        name = answer;
        preferences.setText(chosenKey, name);
    }
    if (name.empty()) throw engine::Error(engine::ErrorKind::UnauthorizedAccess, "Not authenticated");
    // Any name makes an id that can stand in a path.
    const std::string id = "google-" + engine::toBase64Url(name);
    co_return Account{id, id};
}

}  // namespace platform
