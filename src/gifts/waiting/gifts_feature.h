#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "cloud/api/cloud.h"
#include "data/api/signed_token.h"
#include "features/api/feature_config.h"
#include "features/api/product_feature.h"
#include "gifts/api/waiting_gifts.h"

namespace platform {
struct Notification;
}

namespace Kestrova::Tillwick {

// When the player is asked to invite friends.
struct InviteGiftTriggerDto {
    ENGINE_RECORD(InviteGiftTriggerDto)
    std::string tx;  // "EVERY_X_LEVELS", "LOGIN" ...
    int x = 0;
};
struct InviteGiftDto {
    ENGINE_RECORD(InviteGiftDto)
    int ID = 0;
    std::vector<std::int32_t> Segments;  // he must be in all of them
    std::int64_t Start = 0, End = 0;     // Unix seconds; without an end it never runs
    std::vector<InviteGiftTriggerDto> Triggers;
    std::vector<SkuBundle> Bundles;  // from the second one on for the first friend, the second ...
};
struct GiftsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(GiftsConfig, Features::FeatureConfig)
    std::vector<InviteGiftDto> Campaigns;
};

struct GiftsFeatureState {
    ENGINE_RECORD(GiftsFeatureState)
    int c = 0;                   // friends who were paid for
    std::vector<std::string> s;  // gifts that were announced
    std::vector<std::string> u;  // collected ones
    std::vector<int> r;          // indexes of the paid bundles
    std::vector<std::string> i;  // all that ever came for friends
    std::vector<std::string> n;  // notifications whose gift was taken
    std::int64_t t = 0;          // when levels last led to the question for friends, in Unix seconds
};

// What a link says of its gift, signed by who gives it.
struct GiftDeeplinkDto : Jwt::JwtPayloadDto {
    ENGINE_RECORD_OF(GiftDeeplinkDto, Jwt::JwtPayloadDto)
    std::string gu, uid;  // another id, and the only player who may have it
    int sku = 0, am = 0;
    bool dis = false;
};

// Gifts that wait in the cloud, come by links or with notifications, and the campaigns that reward invitations.
class GiftsFeature final : public AbstractFeature<GiftsConfig, GiftsFeatureState>,
                           public IGiftsFeature,
                           public IGiftCollector {
public:
    GiftsFeature(FeatureContext& context, ISignInApi& signIn, IUserDataAccess& cloud);

    bool IsInitializedAndEnabled() const override { return AbstractFeature::IsInitializedAndEnabled(); }
    std::vector<GiftPtr> Gifts() const { return _gifts; }
    std::vector<GiftPtr> GetAvailableGifts() const override;
    int InvitedFriendCount() const override { return static_cast<int>(_state.i.size()); }
    bool RewardAvailable() const override { return RewardedCampaign() != nullptr; }
    std::vector<SkuBundle> FriendRewards() const override;
    SkuBundle GetNextInviteFriendReward(const std::vector<int>& used, int& index) const override;
    std::string GetInviteLink(std::string userId) const override;

    bool IsGiftCollected(const std::string& id) const override;
    bool TryCollectGift(const Gift& gift, const Tracking::FunnelPtr& funnel) override;
    // None when it wasn't signed by us, or is for somebody else. It may have expired.
    GiftPtr TryGetDeeplinkGift(const std::string& token);
    // "6/1" is a hammer. The same notification pays once.
    std::optional<SkuItem> TryCollectNotificationGift(const platform::Notification& notification,
                                                      const Tracking::FunnelPtr& funnel);
    // Tells others of friends who have joined since the last time.
    void InvokeGiftMessages();

    // Whether the player is to be asked for friends, now that this happens.
    void TriggerLevelCompleted() { ++_completedLevelsCounter; }
    bool TriggerEveryXLevel();
    bool TriggerEveryXTasks();
    bool TriggerEveryXChoices();
    bool TriggerLogin() const { return Triggers("LOGIN"); }
    bool TriggerOutOfCoins() const { return Triggers("OUT_OF_COINS"); }
    bool TriggerBackToLobby() const { return Triggers("BACK_TO_LOBBY"); }
    bool TriggerStoreClosed(bool hasBought) const {
        return Triggers(hasBought ? "AFTER_STORE_CLOSED_PURCHASE" : "AFTER_STORE_CLOSED_NO_PURCHASE");
    }

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const GiftsConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<GiftsFeatureState> state, engine::CancelToken) override;
    std::optional<GiftsFeatureState> GetFeatureState() override { return _state; }

private:
    const InviteGiftDto* Campaign() const;
    const InviteGiftDto* RewardedCampaign() const;
    engine::Task<void> FetchGiftsAsync(engine::CancelToken token);
    void NoteFriends();
    std::vector<int> TriggerValues(std::string_view type) const;
    bool Triggers(std::string_view type) const { return !TriggerValues(type).empty(); }
    bool IsMultiple(std::string_view type, int count) const;

    IUserDataAccess& _cloud;
    ISignInApi& _signIn;
    engine::Subscription _signedIn;
    std::vector<GiftPtr> _gifts;
    std::vector<InviteGiftDto> _campaigns;
    GiftsFeatureState _state;
    int _completedTaskCounter = 0, _choicesSelectedCounter = 0, _completedLevelsCounter = 0;
};

}  // namespace Kestrova::Tillwick
