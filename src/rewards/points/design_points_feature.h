#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

ENGINE_ENUM(DesignPointsRewardGiftType, std::int32_t, Blue = 0, Red = 1, Final = 2)

struct DesignPointsProgressRewardDto {
    ENGINE_RECORD(DesignPointsProgressRewardDto)
    int prid = 0, pp = 0;  // at so many percent of the bar; 100 empties it
    DesignPointsRewardGiftType prt = DesignPointsRewardGiftType::Blue;
    std::string rUrl;  // its picture, when it isn't one of our own
    SkuBundle reward;
};
struct DesignPointsItemDto {
    ENGINE_RECORD(DesignPointsItemDto)
    int iid = 0, ip = 0;  // for the look at the same place of a row, and its points
    SkuBundle reward;
};
struct DesignPointsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(DesignPointsCampaignDto, Features::FeatureCampaignDto)
    std::string iconUrl;
    int mpc = 0;  // points of a full bar
    std::vector<DesignPointsProgressRewardDto> pr;
    std::vector<DesignPointsItemDto> pi;
};
struct DesignPointsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(DesignPointsConfig, Features::FeatureConfig)
    std::vector<DesignPointsCampaignDto> c;
};
struct DesignPointsFeatureState {
    ENGINE_RECORD(DesignPointsFeatureState)
    int cId = 0, dpc = 0, dpfo = 0;  // points on the bar, and those of them that no look has brought
    std::int64_t offerEnd = 0;       // Unix seconds
    std::vector<int> paid;           // rewards that this bar has given
    SkuBundle ow;                    // those that it has still to give
};

class DesignPointsCampaign final : public Features::FeatureCampaign<> {
public:
    DesignPointsCampaign(Features::IFeatureCampaignContext& feature, const DesignPointsCampaignDto& config)
        : FeatureCampaign(feature, config), Config(config) {}
    static constexpr int Full = 100;
    int PointsFor(int percents) const;
    const DesignPointsCampaignDto Config;
};

// Looks that cost coins bring points, which fill a bar with gifts along it. A full bar begins anew, and so does one whose
// time is up.
class DesignPointsFeature final : public AbstractFeature<DesignPointsConfig, DesignPointsFeatureState> {
public:
    explicit DesignPointsFeature(FeatureContext& context);

    // None when it doesn't run now.
    const DesignPointsCampaign* CurrentCampaign() const;
    int DesignPointsCount() const { return _state.dpc; }
    int DesignPointsFromOffers() const { return _state.dpfo; }
    void ForgetOffers();
    // Of the bar. It begins anew when it is over.
    engine::TimeSpan TimeLeft();
    bool IsPaid(const DesignPointsProgressRewardDto& reward) const;
    // Pays the points of a look. What comes with them is the answer.
    SkuBundle CommitSelection(int designItemId, const Tracking::FunnelPtr& funnel, int choiceId,
                              int choiceCost, bool isRechoice);
    // Gives the next gift that the bar has reached. The last one empties it. None when there is none.
    struct Milestone {
        int Percents = 0;
        SkuBundle Reward;
    };
    std::optional<Milestone> TakeReward(const Tracking::FunnelPtr& funnel);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const DesignPointsConfig> config,
                                       engine::CancelToken) override;
    engine::Task<void> FetchAsync(std::optional<DesignPointsFeatureState> state,
                                  engine::CancelToken) override;
    std::optional<DesignPointsFeatureState> GetFeatureState() override;
    Features::SavedCampaign CampaignIn(const std::string& state) override;
    void SetReachedTaken() override;

private:
    struct ChosenDesign {
        int id = 0, cost = 0;
        bool isRechoice = false;
    };
    std::vector<const DesignPointsProgressRewardDto*> Untaken() const;
    SkuBundle UntakenSum() const;
    void ResetCurrentOffer();
    void OnPointsAwarded(int amount, const Tracking::FunnelPtr& funnel);

    std::vector<std::unique_ptr<DesignPointsCampaign>> _campaigns;
    DesignPointsCampaign* _current = nullptr;
    DesignPointsFeatureState _state;
    ChosenDesign _lastChoice;
    bool _isPointsFromChoices = false;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick
