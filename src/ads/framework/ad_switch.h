#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "ads/framework/ad_values.h"

namespace Kestrova::Ads {

// May keep a loaded ad from being shown at a placement, and hears when one is shown.
class AdUnitSwitch {
public:
    virtual ~AdUnitSwitch() = default;
    // A refusal has its reason.
    virtual bool CanPresent(const std::string& placement, const AdInfo& ad, std::string& reason) const = 0;
    virtual void UpdateState(const std::string& placement, const AdInfo& ad) {}
};

// One switch may stand for all units, and one for each kind. A unit obeys both.
class AdUnitSwitches final {
public:
    static constexpr std::string_view AllUnits = "";

    // None lets the units go again.
    void Set(std::string_view adUnitName, std::shared_ptr<AdUnitSwitch> unitSwitch) {
        _switches.insert_or_assign(std::string(adUnitName), std::move(unitSwitch));
    }
    AdUnitSwitch* Find(std::string_view adUnitName) const {
        const auto found = _switches.find(adUnitName);
        return found == _switches.end() ? nullptr : found->second.get();
    }
    bool CanPresent(const AdUnitDefinition& unit, const std::string& placement, const AdInfo& ad,
                    std::string& reason) const {
        for (const std::string_view name : {AllUnits, unit.AdUnitName()}) {
            const AdUnitSwitch* one = Find(name);
            if (one && !one->CanPresent(placement, ad, reason)) return false;
        }
        return true;
    }
    void UpdateState(const AdUnitDefinition& unit, const std::string& placement, const AdInfo& ad) const {
        for (const std::string_view name : {AllUnits, unit.AdUnitName()}) {
            if (AdUnitSwitch* one = Find(name)) one->UpdateState(placement, ad);
        }
    }

private:
    std::map<std::string, std::shared_ptr<AdUnitSwitch>, std::less<>> _switches;
};

}  // namespace Kestrova::Ads
