#pragma once

#include <string>
#include <utility>

#include "core/api/analytics_event.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick {

// Of what the player does, for all analytics services: to be filled and sent.
inline Analytics::AnalyticsEventBuilder Event(std::string name) {
    return {AM::Find<Analytics::IAnalyticsProvider>(), std::move(name)};
}

}  // namespace Kestrova::Tillwick
