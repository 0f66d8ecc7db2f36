#pragma once

#include <cstdint>
#include <string>

namespace Kestrova::Tillwick {

// When an in-app message from the configuration appears. The names are those of its record and of analytics.
struct InAppTriggersData {
    std::string login_trigger;
    std::int32_t after_x_levels_trigger = 0;
    std::int64_t start_ts = 0, end_ts = 0;  // Unix seconds
    std::string inapp_type, challenge_type;
    std::int32_t challenge_param_x = 0;
    std::string challenge_param_y, trigger_frequency;
    bool isLogin = false;
};

}  // namespace Kestrova::Tillwick
