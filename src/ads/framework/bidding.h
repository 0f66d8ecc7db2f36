#pragma once

#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "ads/framework/ad_values.h"

namespace Kestrova::Ads {

// A unit with what its loaded ad brings in; 0 without one.
struct AdUnitValue {
    const AdUnitDefinition* Unit = nullptr;
    double Value = 0;
};

// An ad of another kind may be worth so much more than the one asked for that it is shown in its place. A multiplier says
// how often it must bring in the price of the other.
class HighestValueBiddingProvider final {
public:
    using MultiplierDelegate = std::function<float(const AdUnitValue& asked, const AdUnitValue& instead)>;

    // 0 keeps the other kind out.
    void SetOverrideMultiplier(std::string_view asked, std::string_view instead, float multiplier);
    // Asked each time.
    void SetOverrideMultiplier(std::string_view asked, std::string_view instead,
                               MultiplierDelegate multiplier);

    // What may be shown for an ad, itself included, the best first. Nothing for kinds that no other stands in for.
    std::vector<AdUnitValue> GetOverrides(const AdUnitValue& asked, std::span<const AdUnitValue> units) const;
    // The same where no ad of the kind is at hand.
    std::vector<AdUnitValue> GetOverrides(std::string_view asked, std::span<const AdUnitValue> units) const;

private:
    struct OverrideInfo {
        float Multiplier = 0;
        MultiplierDelegate MultiplierFunc;
    };
    using Overrides = std::map<std::string, OverrideInfo, std::less<>>;  // by the kind that stands in

    std::map<std::string, Overrides, std::less<>> _overrideMap;  // by the kind asked for
};

}  // namespace Kestrova::Ads
