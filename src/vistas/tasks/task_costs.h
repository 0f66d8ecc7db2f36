#pragma once

#include <cstdint>
#include <string_view>

namespace Kestrova::Tillwick {
struct TasksCostOverrideData;
}

namespace Kestrova::Vistas {

// What a look costs.
struct ChoicePrices {
    std::int32_t choice = 0, reChoice = 0, ordinal = 0;
    bool isRewarded = false, isRvOnly = false;
};
// Puts in what the configuration says for the player's group; the other values stay.
void OverridePrices(const Tillwick::TasksCostOverrideData& record, std::string_view group,
                    std::int32_t choiceId, ChoicePrices& prices);

}  // namespace Kestrova::Vistas
