#include "platform/ads.h"

#include <utility>

#include "engine/base/async.h"

namespace platform {

void DesktopAds::post(AdEvent event) {
    engine::postToMain([this, alive = std::weak_ptr(alive_), event = std::move(event)] {
        if (!alive.expired()) adEvent.raise(event);
    });
}

void DesktopAds::initialize(std::vector<std::string>, std::string) {
    engine::postToMain([this, alive = std::weak_ptr(alive_)] {
        if (!alive.expired()) initialized.raise(true, {});
    });
}

void DesktopAds::load(AdFormat format, const std::string& unitId) {
    AdEvent event{AdEvent::Kind::LoadFailed, format, unitId, {}, {}, {}};
    event.ad.unitId = unitId;
    if (outcome_ == Outcome::NoFill) {
        event.failure = {NoFill, "No fill", {}};
    } else {
        event.kind = AdEvent::Kind::Loaded;
        event.ad.networkName = "Test";
        ready_.insert(unitId);
    }
    post(std::move(event));
}

bool DesktopAds::isReady(AdFormat, const std::string& unitId) const {
    return ready_.contains(unitId);
}

void DesktopAds::show(AdFormat format, const std::string& unitId, const std::string& placement,
                      const std::string&) {
    AdEvent event{AdEvent::Kind::DisplayFailed, format, unitId, {}, {}, {}};
    event.ad.unitId = unitId;
    event.ad.placement = placement;
    if (ready_.erase(unitId) == 0) {
        event.failure = {FullscreenAdNotReady, "The ad isn't ready.", {}};
        return post(std::move(event));
    }
    event.kind = AdEvent::Kind::Displayed;
    post(event);
    if (outcome_ == Outcome::Watched && format == AdFormat::Rewarded) {
        event.kind = AdEvent::Kind::Rewarded;
        post(event);
    }
    event.kind = AdEvent::Kind::Hidden;
    post(std::move(event));
}

}  // namespace platform
