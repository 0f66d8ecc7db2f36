#include "platform/world/country_service.h"

#include <cstdlib>

#include "engine/base/async.h"

namespace platform {
namespace {

// Of "de_DE.UTF-8". A system without one counts as American, as its language does.
std::string SystemRegion() {
    for (const char* name : {"LC_ALL", "LANG"}) {
        const char* value = std::getenv(name);
        const std::string locale = value ? value : "";
        if (locale.size() >= 5 && locale[2] == '_') return locale.substr(3, 2);
    }
    return "US";
}

}  // namespace

engine::LocalTransport::Service makeCountryService() {
    return [](engine::HttpRequestPtr request, engine::CancelToken) {
        return engine::taskOf(engine::makeResponse(std::move(request), 200,
                                                   R"({"result": 1, "cc": ")" + SystemRegion() + "\"}"));
    };
}

}  // namespace platform
