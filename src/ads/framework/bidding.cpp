/*
 * Ranks the units that may be shown for a kind of ad, using a table from the kind asked for to the
 * kinds that may stand in. With a price for the asked ad, units are scored by how far they exceed
 * that price times their multiplier; without one, their bare value counts. A kind without an entry
 * in the table gets an empty list.
 */
#include "ads/framework/bidding.h"

#include <algorithm>
#include <utility>

namespace Kestrova::Ads {
namespace {

// With their scores; equal ones stay in their order.
std::vector<AdUnitValue> BestFirst(std::vector<std::pair<double, AdUnitValue>> scored) {
    // Highest score first; being stable, it lets the caller's order settle ties.
    std::ranges::stable_sort(scored, std::greater(), [](const auto& one) { return one.first; });
    std::vector<AdUnitValue> units;
    for (const auto& [score, unit] : scored) units.push_back(unit);
    return units;
}

}  // namespace

void HighestValueBiddingProvider::SetOverrideMultiplier(std::string_view asked, std::string_view instead,
                                                        float multiplier) {
    // Replaces the whole entry, so a function set earlier for this pair is gone.
    _overrideMap[std::string(asked)][std::string(instead)] = {multiplier, nullptr};
}

void HighestValueBiddingProvider::SetOverrideMultiplier(std::string_view asked, std::string_view instead,
                                                        MultiplierDelegate multiplier) {
    // Leaves the fixed multiplier in place; it applies again if an empty function is set.
    _overrideMap[std::string(asked)][std::string(instead)].MultiplierFunc = std::move(multiplier);
}

std::vector<AdUnitValue> HighestValueBiddingProvider::GetOverrides(const AdUnitValue& asked,
                                                                   std::span<const AdUnitValue> units) const {
    const auto overrides = _overrideMap.find(asked.Unit->AdUnitName());
    if (overrides == _overrideMap.end()) return {};
    std::vector<std::pair<double, AdUnitValue>> scored;
    for (const AdUnitValue& unit : units) {
        if (unit.Value <= 0) continue;
        float multiplier = 1;
        if (unit.Unit->AdUnitName() != asked.Unit->AdUnitName()) {
            const auto found = overrides->second.find(unit.Unit->AdUnitName());
            if (found == overrides->second.end()) continue;
            const OverrideInfo& info = found->second;
            multiplier = info.MultiplierFunc ? info.MultiplierFunc(asked, unit) : info.Multiplier;
        }
        // With 0.02 asked, a unit worth 0.05 at multiplier 2 scores 0.05 - 0.04 = 0.01 and beats
        // the asked ad's 0. At multiplier 3 it scores -0.01 and stays in the list, but behind.
        if (multiplier > 0) scored.emplace_back(unit.Value - asked.Value * multiplier, unit);
    }
    return BestFirst(std::move(scored));
}

std::vector<AdUnitValue> HighestValueBiddingProvider::GetOverrides(std::string_view asked,
                                                                   std::span<const AdUnitValue> units) const {
    const auto overrides = _overrideMap.find(asked);
    if (overrides == _overrideMap.end()) return {};
    std::vector<std::pair<double, AdUnitValue>> scored;
    for (const AdUnitValue& unit : units) {
        if (unit.Unit->AdUnitName() != asked) {
            const auto found = overrides->second.find(unit.Unit->AdUnitName());
            if (found == overrides->second.end()) continue;
            // A function can't be asked without a price to compare with, so having one is enough
            // to be let in.
            if (found->second.Multiplier <= 0 && !found->second.MultiplierFunc) continue;
        }
        // Unlike above, a value of 0 is kept, so units without a loaded ad can be in the list.
        if (unit.Value >= 0) scored.emplace_back(unit.Value, unit);
    }
    return BestFirst(std::move(scored));
}

}  // namespace Kestrova::Ads
