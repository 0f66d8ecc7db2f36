#pragma once

#include <string>

#include "core/api/message.h"
#include "engine/base/task.h"

namespace Kestrova::Tillwick {

// The room at the lower edge is needed for a banner, or is free again.
struct BannerRoomChangedMessage final : Messaging::Message {};

class IAdsFeature {
public:
    virtual ~IAdsFeature() = default;
    // Whether there is something to show at the placement for this player.
    virtual bool HasAdsData(const std::string& placement) const = 0;
    virtual bool CanShowInterstitial(const std::string& placement, bool ignoreCooldown) const = 0;
    // Whether room at the lower edge is kept for a banner.
    virtual bool BannerUiEnabled() const = 0;
    // Videos that the player may watch for a reward; the answer is whether he has earned it.
    virtual bool CanShowRewardedVideo(const std::string& placement) const { return false; }
    virtual engine::Task<bool> ShowRewardedVideoAsync(std::string placement, std::string sender) {
        return engine::taskOf(false);
    }
    // Ends when the ad is over or was left out.
    virtual engine::Task<void> ShowInterstitialAsync(std::string placement, bool ignoreCooldown) = 0;
};

}  // namespace Kestrova::Tillwick
