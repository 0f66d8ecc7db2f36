#pragma once

#include <cstdint>
#include <string>

#include "core/api/message.h"
#include "engine/base/geometry.h"
#include "engine/base/task.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// The room at the lower edge is needed for a banner, or is free again.
struct BannerRoomChangedMessage final : Messaging::Message {};
// The game's own banner, which fills the room of a missing one, has come or gone.
struct DefaultBannerMessage final : Messaging::Message {
    explicit DefaultBannerMessage(bool isEnable) : IsEnable(isEnable) {}
    std::string ToString() const override { return ClassName() + "(" + (IsEnable ? "True" : "False") + ")"; }

    const bool IsEnable;
};

class IAdsFeature {
public:
    virtual ~IAdsFeature() = default;
    // Whether there is something to show at the placement for this player.
    virtual bool HasAdsData(const std::string& placement) const = 0;
    virtual bool CanShowInterstitial(const std::string& placement, bool ignoreCooldown) const = 0;
    // Whether room at the lower edge is kept for a banner.
    virtual bool BannerUiEnabled() const = 0;
    // `value` becomes what it brings in, in dollars; 0 for an ad of our own.
    virtual bool CanShowRewardedVideo(const std::string& placement, double& value) const {
        value = 0;
        return CanShowRewardedVideo(placement);
    }
    // How many more the player may watch at the placement today; the largest number when there is no limit.
    virtual std::int32_t GetAdsLeftUntilCap(const std::string& placement) const { return 0; }
    // Videos that the player may watch for a reward; the answer is whether he has earned it. When the game is killed before
    // he has closed the ad, he gets at the next start what was promised.
    virtual bool IsRvEnabled() const { return false; }  // he belongs to those who are offered any
    virtual bool CanShowRewardedVideo(const std::string& placement) const { return false; }
    virtual engine::Task<bool> ShowRewardedVideoAsync(std::string placement, std::string sender,
                                                      SkuBundle promised = {}) {
        return engine::taskOf(false);
    }
    // Whether the last reward was for installing something, in place of a video that would have brought in little.
    virtual bool IsLastRewardForInstall() const { return false; }
    // Ends when the ad is over or was left out.
    virtual engine::Task<void> ShowInterstitialAsync(std::string placement, bool ignoreCooldown) = 0;
    virtual std::int32_t NumberOfInterstitialsShown() const { return 0; }

    // A card in the middle of the screen; false when there is none now.
    virtual bool ShowMRec(const std::string& placement) { return false; }
    virtual void HideMRec() {}
    // Something lies over the card; whether there was one.
    virtual bool HideMRecIfVisible() { return false; }
    // Back again, without asking whether its time has come.
    virtual void ShowMRecUnsafe() {}
    // Where it lies on the screen, in pixels from the lower left corner; nothing while there is none.
    virtual engine::Rect GetMRecRect() const { return {}; }
    // An ad that is heard while the player goes on, with a small picture at the screen's edge.
    virtual void ShowAudioAd() {}
    virtual void HideAudioAd() {}
    // Whether the network shows a banner now.
    virtual bool IsBannerVisible() const { return false; }
    // The game is closing: what a video has earned is given at once.
    virtual void OnQuit() {}
};

}  // namespace Kestrova::Tillwick
