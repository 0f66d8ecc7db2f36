/*
 * Raises ad events later, on the main loop, and drops those whose network is gone by then.
 */
#include <utility>

#include "engine/base/async.h"
#include "platform/ads.h"

namespace platform {

void IAdMediation::tell(AdEvent event) const {
    engine::postToMain([network = std::weak_ptr(self_), event = std::move(event)] {
        if (const auto self = network.lock()) (*self)->adEvent.raise(event);
    });
}

}  // namespace platform
