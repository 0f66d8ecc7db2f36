#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "core/api/sem_version.h"
#include "data/api/http_client.h"
#include "engine/base/digest.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "host/api/hosting.h"
#include "host/api/service_provider.h"

// What the requests to the game's own servers have in common: those for teams, tournaments and leaderboards.
//
//     auto address = ServiceAddress("join", ServiceCaller::Of(services)).Add("level", player.Level());
//     auto request = MakeServiceRequest("GET", address, Http::HttpRequestPriority::Normal);
//     auto answer = co_await Http::SendAsync<JoinAnswer>(*client, request, token);

namespace Kestrova::Http {

// Which build asks.
struct ServiceCaller {
    std::string Version, Platform;  // "1.4.2", "Android"

    static ServiceCaller Of(DependencyInjection::IServiceProvider& services) {
        const auto& environment = services.Get<Hosting::IHostEnvironment>();
        return {environment.ApplicationVersion().ToString(), environment.PlatformName()};
    }
};

// An address with its parameters, the caller's first: "join?v=1.4.2&p=Android&level=57". Values are percent-encoded.
class ServiceAddress {
public:
    ServiceAddress(std::string path, const ServiceCaller& caller) : _text(std::move(path)) {
        _text += _text.find('?') == std::string::npos ? "?v=" : "&v=";
        _text += engine::encodeUriPart(caller.Version);
        Add("p", caller.Platform);
    }
    ServiceAddress& Add(std::string_view name, std::string_view value) & {
        _text.append("&").append(name).append("=").append(engine::encodeUriPart(value));
        return *this;
    }
    ServiceAddress& Add(std::string_view name, std::int64_t value) & {
        return Add(name, std::to_string(value));
    }
    // Numbers between commas, which stay as they are.
    ServiceAddress& AddList(std::string_view name, std::span<const std::int32_t> numbers) & {
        _text.append("&").append(name).append("=");
        for (std::size_t i = 0; i < numbers.size(); ++i) {
            if (i > 0) _text += ',';
            _text += std::to_string(numbers[i]);
        }
        return *this;
    }
    template <class Value>
    ServiceAddress&& Add(std::string_view name, const Value& value) && {
        return std::move(Add(name, value));
    }

    const std::string& Text() const { return _text; }

private:
    std::string _text;
};

// With an id of its own, by which the servers tell a repeated request from a new one.
inline engine::HttpRequestPtr MakeServiceRequest(std::string method, const ServiceAddress& address,
                                                 HttpRequestPriority priority) {
    auto request = std::make_shared<engine::HttpRequest>(std::move(method), address.Text());
    SetPriority(*request, priority);
    request->headers.set("xguid", engine::newId32());
    return request;
}

// The base address of one service: "https://host/api" and "tournaments/" give "https://host/api/tournaments/", as does an
// address that ends so already, in any letter case.
inline std::string CompleteServiceUrl(std::string url, std::string_view folder) {
    if (!url.ends_with('/')) url += '/';
    if (!engine::toLowerInvariant(url).ends_with(folder)) url += folder;
    return url;
}

// Proves to the servers that a score comes from the game. Both sides know the key.
inline std::string ScoreDigest(std::string_view playerId, std::string_view tournamentId, int level,
                               std::string_view key) {
    std::string text(playerId);
    text.append("_").append(tournamentId).append("_").append(std::to_string(level)).append(key);
    return engine::md5Hex(text);
}

// What the servers mean when they refuse something about a tournament.
enum class ServiceRefusal {
    NotFound,   // there is no such tournament, or the player isn't in it
    Final,      // asking again is pointless
    Temporary,  // everything else
};
inline ServiceRefusal RefusalOf(std::string_view code) {
    const auto isIn = [code](std::initializer_list<std::string_view> codes) {
        return std::ranges::find(codes, code) != codes.end();
    };
    if (isIn({"TOURNAMENT_NOT_FOUND", "TOURNAMENT_NOT_FOUND_PARSE", "TOURNAMENT_OBJ_NOT_FOUND",
              "TOURNAMENT_OBJ_CORRUPTED", "TOURNAMENT_USER_NOT_BELONG"})) {
        return ServiceRefusal::NotFound;
    }
    if (isIn({"TOURNAMENT_NOT_STARTED", "TOURNAMENT_NOT_ENDED", "TOURNAMENT_REWARD_ALREADY_COLLECTED",
              "TOURNAMENT_COLLECTED_UPDATE_ERROR"})) {
        return ServiceRefusal::Final;
    }
    return ServiceRefusal::Temporary;
}

}  // namespace Kestrova::Http
