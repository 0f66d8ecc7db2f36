#pragma once

#include <vector>

#include "ads/api/video_substitute.h"
#include "features/api/feature_campaigns.h"
#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick {

// Another application that the player is asked to install.
struct LowEcpmRVItemDto {
    ENGINE_RECORD(LowEcpmRVItemDto)
    std::int32_t iid = 0;  // the message that tells of it
    std::string pn;        // the name of its package
    bool ugla = false;     // following the link is enough
    SkuBundle r;           // beside what the video would have given
};
struct LowEcpmRVCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(LowEcpmRVCampaignDto, Features::FeatureCampaignDto)
    double ecpm = 0;        // videos that bring in more are played
    std::int32_t lcap = 0;  // how often all of them are offered
    std::vector<LowEcpmRVItemDto> iawi;
};
struct LowEcpmRVConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(LowEcpmRVConfig, Features::FeatureConfig)
    std::vector<LowEcpmRVCampaignDto> c;
};

// Field names are keys of the player's save.
struct LowEcpmRVCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(LowEcpmRVCampaignState, Features::FeatureCampaignState)
    std::int32_t iid = 0;  // the place of the next one
    std::int32_t cap = 0;  // rounds so far
};
struct LowEcpmRVState {
    ENGINE_RECORD(LowEcpmRVState)
    std::optional<LowEcpmRVCampaignState> c;
    bool isSh = false;  // one was shown
};

struct LowEcpmRVItem {
    LowEcpmRVItemDto Config;
    int Ordinal = 0;             // from 1 on
    bool IsLinkClicked = false;  // in this showing

    bool IsInstalled() const;
};

class LowEcpmRVCampaign final
    : public Features::FeatureCampaign<LowEcpmRVCampaignDto, LowEcpmRVCampaignState> {
public:
    LowEcpmRVCampaign(Features::IFeatureCampaignContext& feature, const LowEcpmRVCampaignDto& config)
        : FeatureCampaign(feature, config), _ecpm(config.ecpm), _capacity(config.lcap) {
        for (const LowEcpmRVItemDto& item : config.iawi)
            _items.push_back({item, static_cast<int>(_items.size()) + 1});
    }

    double Ecpm() const { return _ecpm; }
    std::size_t ItemsCount() const { return _items.size(); }
    bool IsReadyToPresent() const;
    LowEcpmRVItem* TryGetCurrentItem();
    void MoveOn();
    bool CanDeactivate(engine::DateTime now) const override { return IsActive() && now >= EndTime(); }

protected:
    void Serialize(LowEcpmRVCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const LowEcpmRVCampaignState& state) override;

private:
    const double _ecpm;
    const std::int32_t _capacity;
    std::vector<LowEcpmRVItem> _items;
    std::size_t _current = 0;
    std::int32_t _rounds = 0;
};

// In place of a video that brings in little, the player may install an application: he gets what the video would have given,
// and something more.
class LowEcpmRVFeature final
    : public Features::AbstractFeature<LowEcpmRVConfig, LowEcpmRVState, LowEcpmRVCampaign>,
      public IVideoSubstitute {
public:
    explicit LowEcpmRVFeature(Features::FeatureContext& context)
        : AbstractFeature(context, {.Tag = "LowEcpmRV", .SerializationKey = SavedAs}, -1) {}

    std::optional<engine::Task<bool>> TryOffer(const std::string& placement, const std::string& sender,
                                               double value) override;
    // The player follows its link.
    void SendClicked(const LowEcpmRVItem& item, const Tracking::FunnelPtr& funnel);

protected:
    std::optional<LowEcpmRVState> GetSerializableState() override;
    std::optional<LowEcpmRVCampaignState> TryDeserializeCampaign(const LowEcpmRVState& state) override;
    std::unique_ptr<LowEcpmRVCampaign> CreateCampaign(const LowEcpmRVCampaignDto& config) override {
        return std::make_unique<LowEcpmRVCampaign>(*this, config);
    }

private:
    static constexpr const char* SavedAs = "lowEcpmRV";  // and so are its payouts called

    static engine::Task<bool> Offer(LowEcpmRVFeature& self, LowEcpmRVCampaign& campaign,
                                    std::string placement, double value);

    bool _isAlreadyShown = false;
};

}  // namespace Kestrova::Tillwick
