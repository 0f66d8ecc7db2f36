/*
 * Looks up one look's prices in a flat list chosen by the player's group, and writes over only
 * what that list holds.
 */
#include "vistas/tasks/task_costs.h"

#include "features/api/product_records.h"

namespace Kestrova::Vistas {

void OverridePrices(const Tillwick::TasksCostOverrideData& record, std::string_view group,
                    std::int32_t choiceId, ChoicePrices& prices) {
    // A record counts only when it has prices for everybody.
    if (record.a.empty() || record.b.empty() || record.c.empty()) return;
    const auto* looks = group == "A"   ? &record.a
                        : group == "B" ? &record.b
                        : group == "C" ? &record.c
                                       : nullptr;
    if (!looks) return;
    constexpr std::size_t each = 4;
    // The list runs in fours: id, choice, reChoice and a number for the flags. In {10, 50, 20, 1,
    // 11, 80, 30, 2} the id 11 is found at i = 4, so ordinal is 4 / 4 + 1 = 2, choice 80, reChoice
    // 30, and the 2 sets both flags.
    for (std::size_t i = 0; i < looks->size(); i += each) {
        if ((*looks)[i] != choiceId) continue;
        prices.ordinal = static_cast<std::int32_t>(i / each) + 1;
        if (i + 1 < looks->size()) prices.choice = (*looks)[i + 1];
        if (i + 2 < looks->size()) prices.reChoice = (*looks)[i + 2];
        if (i + 3 < looks->size()) {
            prices.isRvOnly = (*looks)[i + 3] == 2;
            prices.isRewarded = prices.isRvOnly || (*looks)[i + 3] == 1;
        }
    }
}

}  // namespace Kestrova::Vistas
