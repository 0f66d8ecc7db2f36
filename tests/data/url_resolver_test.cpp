/*
 * Checks how UrlResolver joins paths to a base address and replaces placeholders with values of
 * the app and the player.
 */
#include "data/api/url_resolver.h"

#include "data/support.h"
#include "host/api/application.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {
namespace {

TEST(UrlResolver, CompletesPathsAndFillsInWhatIsTrueNow) {
    struct AppInfo : IAppConfig {
        std::string UserName() const override { return {}; }
        std::string VersionTag() const override { return "v1.2"; }
        std::string PlatformTag() const override { return "Android"; }
    } app;
    engine::Session session;
    Player2 player("u7", "1.2.0");
    player.Initialize(nullptr);
    const UrlResolver resolver(app, player, "https://{platform}.test/b");
    // One slash is put between base and path unless the path brings its own. Full addresses keep
    // their host, placeholders are case-sensitive, and "httpdocs/a" shows which paths come back
    // unchanged despite not being an address.
    const std::pair<const char*, const char*> cases[] = {
        {"img/a.png", "https://Android.test/b/img/a.png"},
        {"/img/a.png", "https://Android.test/b/img/a.png"},
        {"//img", "https://Android.test/b//img"},
        {"http://x/{lang}?u={uid}&v={version}{UID}", "http://x/en?u=u7&v=v1.2{UID}"},
        {"httpdocs/a", "httpdocs/a"},
        {"", ""},
    };
    for (const auto& [path, url] : cases) EXPECT_EQ(resolver.Resolve(path), url);
    player.SetLanguageCode("de");
    // The same resolver gives the new language, so values are read at each call.
    EXPECT_EQ(resolver.Resolve("{lang}"), "https://Android.test/b/de");
}

}  // namespace
}  // namespace Kestrova::Tillwick
