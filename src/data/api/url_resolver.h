#pragma once

#include <string>
#include <string_view>

#include "engine/base/object.h"

namespace Kestrova {
class IPlayer;

// Turns the short paths of the configuration into addresses.
class IUrlResolver {
public:
    virtual ~IUrlResolver() = default;
    virtual std::string Resolve(std::string_view path) const = 0;
};

}  // namespace Kestrova

namespace Kestrova::Tillwick {
class IAppConfig;

// Puts the base address before relative paths, and fills in "{uid}", "{platform}", "{version}" and "{lang}"
// as they are at the moment of the call.
class UrlResolver final : public engine::Object, public IUrlResolver {
public:
    UrlResolver(const IAppConfig& appInfo, const IPlayer& player, std::string baseAddress);
    std::string Resolve(std::string_view path) const override;

private:
    const IAppConfig& _appInfo;
    const IPlayer& _player;
    std::string _domain;
};

}  // namespace Kestrova::Tillwick
