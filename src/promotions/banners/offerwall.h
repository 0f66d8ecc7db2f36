#pragma once

#include <vector>

#include "engine/ui/button.h"
#include "features/api/feature_campaigns.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick {

// Where the player comes from.
ENGINE_ENUM(RevUOfferwallTriggerType, std::int32_t, None = 0, Store = 1, Inapp = 2)

struct RevUOfferwallDto {
    ENGINE_RECORD(RevUOfferwallDto)
    std::string url;  // the partner's page
    RevUOfferwallTriggerType tt = RevUOfferwallTriggerType::None;
    SkuBundle r;  // what is announced there; it comes by mail
};
struct RevUCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(RevUCampaignDto, Features::FeatureCampaignDto)
    std::vector<RevUOfferwallDto> ow;
};
struct RevUConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(RevUConfig, Features::FeatureConfig)
    std::vector<RevUCampaignDto> c;
};
// Of the campaign, and of the feature that saves nothing else.
struct RevUState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(RevUState, Features::FeatureCampaignState)
};

class RevUCampaign final : public Features::FeatureCampaign<RevUCampaignDto, RevUState> {
public:
    RevUCampaign(Features::IFeatureCampaignContext& feature, const RevUCampaignDto& config)
        : FeatureCampaign(feature, config), _offerwalls(config.ow) {}
    bool CanDeactivate(engine::DateTime now) const override { return IsActive() && now >= EndTime(); }
    const RevUOfferwallDto* TryGetOfferwall(RevUOfferwallTriggerType trigger) const;

protected:
    bool TryDeserialize(engine::DateTime now, const RevUState&) override { return now < EndTime(); }

private:
    const std::vector<RevUOfferwallDto> _offerwalls;
};

// A partner's page where players earn something by trying things out.
class RevUFeature final : public Features::AbstractFeature<RevUConfig, RevUState, RevUCampaign> {
public:
    explicit RevUFeature(Features::FeatureContext& context)
        : AbstractFeature(context, {.Tag = "RevU", .ContentKey = "RevU"}, -1) {}

    const RevUOfferwallDto* TryGetOfferwall(RevUOfferwallTriggerType trigger);
    // In the device's browser, with what the partner must know of the player.
    bool Open(RevUOfferwallTriggerType trigger);
    std::string AddressOf(const RevUOfferwallDto& offerwall);

protected:
    std::optional<RevUState> GetSerializableState() override {
        return ActiveCampaign() ? std::optional(ActiveCampaign()->GetSerializableState()) : std::nullopt;
    }
    std::optional<RevUState> TryDeserializeCampaign(const RevUState& state) override { return state; }
    std::unique_ptr<RevUCampaign> CreateCampaign(const RevUCampaignDto& config) override {
        return std::make_unique<RevUCampaign>(*this, config);
    }
};

namespace Presentation {

// Its row in the store, which is there while there is a page.
class RevUBundleView final : public engine::Component {
    ENGINE_TYPE(RevUBundleView, engine::Component)

public:
    void started() override;

private:
    engine::Ref<engine::Button> _buyButton;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _items;
};

}  // namespace Presentation
}  // namespace Kestrova::Tillwick
