#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/base/past_time.h"
#include "features/api/feature_campaigns.h"
#include "features/api/impression_filter.h"
#include "features/api/product_feature.h"
#include "player/api/payout.h"

namespace Kestrova::Tillwick {

// A reward for a video, offered when the video brings in so much.
struct InGameRvGiftRewardDto {
    ENGINE_RECORD(InGameRvGiftRewardDto)
    double ecpm = 0;
    bool sx2ap = false;  // in a window, in place of a balloon
    int cbd = 0;         // seconds until that can be closed
    SkuBundle rw;
};
struct InGameRVGiftItemDto {
    ENGINE_RECORD(InGameRVGiftItemDto)
    int id = 0;
    int c = 0;  // rewards until the next item takes its turn
    std::vector<InGameRvGiftRewardDto> r;
};
struct InGameRVGiftCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(InGameRVGiftCampaignDto, Features::FeatureCampaignDto)
    int c = 0, c2 = 0;             // balloons and windows a day
    std::int64_t bt = 0, bt2 = 0;  // seconds from a balloon's video to the next balloon, and between windows
    std::int64_t adls = 0, adrs = 0;  // seconds until a balloon comes, and that it flies each way
    std::int64_t bhc = 0;             // seconds from a balloon that has gone to the next one
    std::int64_t gvc = 0;             // seconds between a balloon and a window
    std::int64_t pcac = 0;            // seconds after the player has closed a window
    bool sx2 = false;                 // windows also open outside of levels
    std::vector<InGameRVGiftItemDto> items;
};
struct InGameRVGiftConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(InGameRVGiftConfig, Features::FeatureConfig)
    std::vector<InGameRVGiftCampaignDto> c;
};

// Times are Unix seconds, 0 for none.
struct InGameRVGiftFeatureState {
    ENGINE_RECORD(InGameRVGiftFeatureState)
    int cid = 0, iid = 0;  // campaign and item
    int ac = 0, ac2 = 0;   // rewards of the item, and windows of the day
    std::int64_t lat = 0, lat2 = 0, gst = 0, ltf = 0;
    int noi = 0;  // balloons of the day
    std::int64_t fiid = 0, bht = 0, cpt = 0, pcat = 0;
};

struct InGameRVGiftItem {
    int Id = 0, Index = 0, Cap = 0;
    std::int64_t DelaySeconds = 0, DurationSeconds = 0;
    float CloseButtonDelay = 0;
    int NumberOfImpressions = 0;
    std::vector<InGameRvGiftRewardDto> Rewards;  // by what they need
};

class InGameRVGiftCampaign final : public Features::FeatureCampaign<> {
public:
    InGameRVGiftCampaign(Features::IFeatureCampaignContext& feature, const InGameRVGiftCampaignDto& config);

    const InGameRVGiftCampaignDto Config;
    std::vector<InGameRVGiftItem> Items;
    InGameRVGiftItem* ActiveItem = nullptr;
    int NumberOfImpressions = 0;
    engine::DateTime FirstImpressionInDay;
    engine::PastTime AdsWatchTime, AdsSkipTime, BalloonHideTime, PopupClosedTime, PopupButtonCloseTime;
};

// What is offered for watching a video in a level: a balloon that flies by, or a window with more in it.
class InGameRVGiftFeature final : public AbstractFeature<InGameRVGiftConfig, InGameRVGiftFeatureState> {
public:
    explicit InGameRVGiftFeature(FeatureContext& context);

    static constexpr const char* Placement = "InGameRVGift";
    struct Offer {
        const InGameRVGiftItem* Item;
        InGameRvGiftRewardDto Reward;
        double VideoValue;
    };
    std::optional<Offer> TryGetBalloonItem();
    // Counts as shown when there is one.
    std::optional<Offer> TryGetPopupItem(bool isOutsideLevels);
    float GetCloseButtonDelay() const;
    // What the video that would play brings in.
    double VideoValue() const;

    void GiftItemShown();
    Payout SetGiftReceived(const SkuBundle& reward, const Tracking::FunnelPtr& funnel);
    Payout SetGiftReceivedX2(const SkuBundle& reward, const Tracking::FunnelPtr& funnel);
    Tracking::FunnelPtr SendIconClicked() const;

    InGameRVGiftCampaign* ActiveCampaign() const { return _active; }
    engine::DateTime LevelTimerFinish() const { return _levelTimerFinish; }
    void SetLevelTimerFinish(engine::DateTime time);
    void SetAdsSkipTime() { SetTime(&InGameRVGiftCampaign::AdsSkipTime); }
    void SetBalloonHideTime() { SetTime(&InGameRVGiftCampaign::BalloonHideTime); }
    void SetPopupHideTime() { SetTime(&InGameRVGiftCampaign::PopupClosedTime); }
    void SetPopupButtonCloseTime() { SetTime(&InGameRVGiftCampaign::PopupButtonCloseTime); }

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const InGameRVGiftConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<InGameRVGiftFeatureState> state,
                                  engine::CancelToken) override;
    std::optional<InGameRVGiftFeatureState> GetFeatureState() override;

private:
    using Time = engine::PastTime InGameRVGiftCampaign::*;
    struct Wait {
        Time since;
        std::int64_t seconds;
        const char* what;
    };
    void SetTime(Time time);
    void SetActive(InGameRVGiftCampaign* campaign, const InGameRVGiftFeatureState* state);
    static void AdvanceItem(InGameRVGiftCampaign& campaign);
    std::optional<Offer> FindOffer(bool asPopup);
    bool HasPassed(const Wait& wait);
    Payout PayGift(const SkuBundle& reward, const Tracking::FunnelPtr& funnel);

    std::vector<std::unique_ptr<InGameRVGiftCampaign>> _campaigns;
    InGameRVGiftCampaign* _active = nullptr;
    engine::DateTime _levelTimerFinish;
    Filters::ImpressionFilter _popupFilter;
};

}  // namespace Kestrova::Tillwick
