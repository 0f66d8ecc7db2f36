/*
 * Holds back a unit's first search for an ad until a bid has come in or five seconds have passed;
 * later searches go straight through.
 */
#include "ads/framework/ad_bid.h"

#include <utility>

namespace Kestrova::Ads {

using platform::AdFormat;
using platform::IAdBidder;

namespace {

constexpr double patienceSeconds = 5;

IAdBidder::Request RequestFor(const AdUnitDefinition& unit) {
    switch (unit.Type->Format) {
        case AdFormat::Rewarded:
            return {AdFormat::Rewarded, unit.BidSlotId, 320, 480};
        case AdFormat::Banner:
            return {AdFormat::Banner, unit.BidSlotId, 320, 50};
        case AdFormat::Mrec:
            return {AdFormat::Mrec, unit.BidSlotId, 300, 250};
        default:
            return {unit.Type->Format, unit.BidSlotId};
    }
}

}  // namespace

void AdBid::Before(Search search) {
    // The flag is set before anything else is looked at, so a unit whose bidder wasn't ready on
    // the first call isn't offered to it later.
    IAdBidder* bidder =
        std::exchange(_wasAsked, true) || _unit.BidSlotId.empty() ? nullptr : _context.Network.bidder();
    if (!bidder || !bidder->isInitialized()) return search();
    _search = std::make_shared<Search>(std::move(search));
    _patience.Start(engine::TimeSpan::fromSeconds(patienceSeconds), [this] { Go(); });
    bidder->ask(RequestFor(_unit), [this, waiting = std::weak_ptr(_search)](const IAdBidder::Answer& answer) {
        // The unit may have gone, or gone on.
        if (waiting.expired()) return;
        // The answer has to be with the network before Go starts the search it belongs to.
        _context.Network.setExtra(_unit.Type->Format, _unit.AdUnitId,
                                  answer.isBid ? "amazon_ad_response" : "amazon_ad_error", answer.text);
        Go();
    });
}

void AdBid::Go() {
    _patience.Stop();
    // Emptying the field lets the function go when Go ends, so an answer that comes too late finds
    // its weak pointer expired.
    const std::shared_ptr<Search> search = std::exchange(_search, nullptr);
    (*search)();
}

}  // namespace Kestrova::Ads
