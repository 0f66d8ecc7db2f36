#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/api/funnel.h"
#include "engine/base/datetime.h"
#include "engine/base/enum.h"
#include "player/api/sku_bundle.h"
#include "ui/api/popup_data.h"

// Gifts that wait for the player outside of levels: for friends whom he has invited, and by links.

namespace Kestrova::Tillwick {

ENGINE_ENUM(GiftType, std::int32_t, Unknown = 0, InviteBonus = 1, DeeplinkGift = 2)

class Gift;

// Knows which gifts the player has had.
class IGiftCollector {
public:
    virtual ~IGiftCollector() = default;
    virtual bool IsGiftCollected(const std::string& id) const = 0;
    // False when the player couldn't take it.
    virtual bool TryCollectGift(const Gift& gift, const Tracking::FunnelPtr& funnel) = 0;
};

class Gift {
public:
    explicit Gift(IGiftCollector& collector) : _collector(collector) {}

    std::string Id, Sender, Text, LocalizedTextKey, ImageUrl;
    GiftType Type = GiftType::Unknown;
    engine::DateTime CreateTime, ExpireTime;  // DateTime::min() for none
    bool IsDisposable = false;                // can be had once
    SkuBundle Reward;
    int BundleIndex = 0;  // of the reward, among those for friends

    bool IsExpired() const;
    bool IsCollected() const { return _isCollected || _collector.IsGiftCollected(Id); }
    // Neither one that has expired nor, again, one that can be had once.
    bool TryCollect(const Tracking::FunnelPtr& funnel);

private:
    IGiftCollector& _collector;
    bool _isCollected = false;
};
using GiftPtr = std::shared_ptr<Gift>;

class IGiftsFeature {
public:
    virtual ~IGiftsFeature() = default;
    virtual bool IsInitializedAndEnabled() const = 0;
    // For friends who have joined.
    virtual std::vector<GiftPtr> GetAvailableGifts() const = 0;
    virtual int InvitedFriendCount() const = 0;
    // Whether invitations are rewarded now.
    virtual bool RewardAvailable() const = 0;
    // For the first, the second ... friend, from index 1 on. Empty while nothing is offered.
    virtual std::vector<SkuBundle> FriendRewards() const = 0;
    // The next one that is neither paid nor among the used ones; the last one when there are no more. `index` moves on to
    // it. Empty when there is none.
    virtual SkuBundle GetNextInviteFriendReward(const std::vector<int>& used, int& index) const = 0;
    // For the friend to follow; of the player himself when no user is named.
    virtual std::string GetInviteLink(std::string userId = {}) const = 0;
};

// Of the popup `invite_friends`.
struct InviteFriendPopupInData : Presentation::PopupData {
    int invitedFriendsCount = 0;
};

}  // namespace Kestrova::Tillwick
