#include "data/api/url_resolver.h"

#include "engine/base/text.h"
#include "host/api/application.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Tillwick {

UrlResolver::UrlResolver(const IAppConfig& appInfo, const IPlayer& player, std::string baseAddress)
    : _appInfo(appInfo), _player(player), _domain(std::move(baseAddress)) {
    if (!_domain.ends_with('/')) _domain += '/';
}

std::string UrlResolver::Resolve(std::string_view path) const {
    if (path.empty()) return {};
    std::string url;
    if (path.starts_with("http")) {
        url = path;
    } else {
        url = _domain;
        url += path.substr(path.front() == '/' ? 1 : 0);
    }
    url = engine::replaceAll(std::move(url), "{uid}", _player.UserId());
    url = engine::replaceAll(std::move(url), "{platform}", _appInfo.PlatformTag());
    url = engine::replaceAll(std::move(url), "{version}", _appInfo.VersionTag());
    return engine::replaceAll(std::move(url), "{lang}", _player.Language());
}

}  // namespace Kestrova::Tillwick
