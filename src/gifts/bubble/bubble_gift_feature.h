#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "features/api/bi_properties.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "player/api/payout.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"

namespace Kestrova::Analytics {
class IAnalyticsProvider;
}

namespace Kestrova::Tillwick {

// How a gift opens before its time is up.
ENGINE_ENUM(BubbleGiftOpenType, std::int32_t, SoftCurrency = 0, VideoReward = 1, HardCurrency = 2)

struct BubbleGiftItemDto {
    ENGINE_RECORD(BubbleGiftItemDto)
    int gid = 0;
    BubbleGiftOpenType ot = BubbleGiftOpenType::SoftCurrency;
    int op = 0;    // coins, also where the other ways aren't open
    int ppid = 0;  // group on the payment page
    int gdm = 0,
        gdp = 0;   // minutes until it opens by itself, or percent of the time that the player usually plays
    int gcem = 0;  // minutes away from the game after which a caught one is lost; 0 for never
    int bdm = 0, bdp = 0;  // the same until the bubble may come
    bool uj = false;       // the bubble runs away from words
    int imp = 0;           // levels between two bubbles
    SkuBundle rw;
};
struct BubbleGiftCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(BubbleGiftCampaignDto, Features::FeatureCampaignDto)
    std::vector<BubbleGiftItemDto> i;  // one after the other, and then from the beginning
};
struct BubbleGiftConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(BubbleGiftConfig, Features::FeatureConfig)
    std::vector<BubbleGiftCampaignDto> c;
};

// Of the running campaign. Times are ticks.
struct BubbleGiftFeatureState {
    ENGINE_RECORD(BubbleGiftFeatureState)
    int cid = 0;
    bool isbc = false;              // the bubble was caught, its gift not opened yet
    std::int64_t bct = 0, bcs = 0;  // when, and the seconds of play since then
    std::int64_t sba = 0, cat = 0;  // seconds of play until a bubble may come, and when they began
    bool iscs = false;              // a level was played with it
    int cslv = 0, lrc = -1;         // the levels at its start and at the last gift
    int grid = -1;                  // the gift
    bool rav = false;               // it was opened, and no other bubble caught yet
};

struct BubbleGiftItem {
    int Id = 0;
    BubbleGiftOpenType OpenType = BubbleGiftOpenType::SoftCurrency;
    int OpenPrice = 0;
    std::int32_t GiftDuration = 0, ButterflyDelay = 0;  // seconds
    int GiftExitDuration = 0;                           // minutes
    bool UseJump = false;
    int Impressions = 0;
    SkuBundle Reward;
    int PaymentPageOptionId = 0;

    // `sessionTime` are the seconds that the player usually plays; 0 when nobody knows.
    static BubbleGiftItem Of(const BubbleGiftItemDto& record, std::int32_t sessionTime);
};

class BubbleGiftCampaign final : public Features::FeatureCampaign<> {
public:
    BubbleGiftCampaign(Features::IFeatureCampaignContext& feature, const BubbleGiftCampaignDto& config,
                       std::int32_t sessionTime);
    std::vector<BubbleGiftItem> Gifts;
};

// A gift in a bubble hides in a level. Who uncovers its letter has caught it; it opens after some time of play, or at once
// for coins, a video or money. Then the next one gets ready.
class BubbleGiftFeature final : public AbstractFeature<BubbleGiftConfig, BubbleGiftFeatureState>,
                                public IPurchaseConsumer {
public:
    BubbleGiftFeature(FeatureContext& context, IPurchasingApi& purchasing, IPaymentPages& payments,
                      const Segments::BiProperties::IBiPropertyCollection* properties,
                      Analytics::IAnalyticsProvider* analytics);
    ~BubbleGiftFeature() override;

    // None when no campaign runs. A caught gift keeps its campaign alive.
    const BubbleGiftItem* TryGetCurrentBubbleGift();
    // Marks the campaign as begun, and answers whether a bubble may hide in the level that begins now.
    const BubbleGiftItem* TryGetGiftForLevel();
    bool IsButterflyCollected() const { return _state && _state->isbc; }
    void SetButterflyCollected();
    // Below zero when it has long been over.
    engine::TimeSpan GetRewardTimeLeft();
    const IPaymentPageOption* GetPaymentOption();
    // Throws when the gift isn't for sale.
    engine::Task<PurchaseResultPtr> BuyHardAsync();
    // Gives what is in the caught gift, perhaps for coins, and goes on to the next one. None when the player has too few, or
    // nothing was caught.
    std::optional<SkuBundle> OpenGift(const std::string& sender, std::int64_t coins,
                                      const Tracking::FunnelPtr& funnel);
    using AbstractFeature::Consume;
    bool Consume(const PurchaseResultPtr& result) override;

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const BubbleGiftConfig> config,
                                       engine::CancelToken) override;
    engine::Task<void> FetchAsync(std::optional<BubbleGiftFeatureState> state, engine::CancelToken) override;
    std::optional<BubbleGiftFeatureState> GetFeatureState() override { return _state; }
    void OnInitialized() override;
    void OnUpdate() override;

private:
    std::int32_t SessionTime() const;
    bool IsCampaignValid();
    void ChooseCampaign();
    void SetCurrent(BubbleGiftCampaign* campaign);
    const BubbleGiftItem* FindGift(int id) const;
    bool IsImpressionAvailable(const BubbleGiftItem& gift) const;
    void SetDelay(const BubbleGiftItem& gift);
    void GoOnToNextGift();
    void CountSecond();

    IPurchasingApi& _purchasing;
    IPaymentPages& _payments;
    const Segments::BiProperties::IBiPropertyCollection* _properties;
    Analytics::IAnalyticsProvider* _analytics;
    std::vector<std::unique_ptr<BubbleGiftCampaign>> _campaigns;
    BubbleGiftCampaign* _current = nullptr;
    std::optional<BubbleGiftFeatureState> _state;
    std::vector<engine::Subscription> _subscriptions;
    bool _isAppPaused = false;
};

}  // namespace Kestrova::Tillwick
