#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/base/error.h"

// What the farm's loading and links into the game tell those who listen to them.

namespace Kestrova::Tillwick {

struct LoadContentInitiatedEventArgs {
    int OperationId = 0;
    std::string Tag;
};

struct LoadContentCompletedEventArgs {
    int OperationId = 0;
    std::string Tag;
    float LoadTime = 0;  // seconds
    std::optional<engine::Error> Error;

    bool Cancelled() const { return Error && Error->isCancelled(); }
};

struct DeeplinkReceivedEventArgs {
    std::string Url;
    std::map<std::string, std::string> UrlQuery;
};

}  // namespace Kestrova::Tillwick
