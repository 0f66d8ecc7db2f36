#pragma once

#include <functional>
#include <memory>

#include "ads/framework/ad_context.h"
#include "ads/framework/ad_timer.h"

namespace Kestrova::Ads {

// Before a unit looks for its first ad, a market may bid for its place. The network gets the answer along with the search,
// which begins exactly once, whatever the market says, and also when it says nothing.
class AdBid final {
public:
    AdBid(const AdUnitDefinition& unit, const AdContext& context) : _unit(unit), _context(context) {}

    // At once where nobody is asked any more.
    void Before(std::function<void()> search);

private:
    using Search = std::function<void()>;
    void Go();

    const AdUnitDefinition& _unit;
    const AdContext& _context;
    bool _wasAsked = false;
    std::shared_ptr<Search> _search;  // as long as it waits for the answer
    AdTimer _patience;
};

}  // namespace Kestrova::Ads
