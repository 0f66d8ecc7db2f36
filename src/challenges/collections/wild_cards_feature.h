#pragma once

#include "challenges/collections/collections_feature.h"

// Cards that the player has already earn wild cards, and a wild card is any card that he chooses.

namespace Kestrova::Collectables {

struct CollectionsWildCardsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(CollectionsWildCardsCampaignDto, Features::FeatureCampaignDto)
    std::int32_t wcp = 0, rdv = 0, gdv = 0,
                 ioc = 1;  // price; worth of a duplicate, and of a golden one; copies it gives
    std::string url;       // of a picture for what duplicates are worth
    SkuBundle r;
};
struct CollectionsWildCardsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(CollectionsWildCardsConfig, Features::FeatureConfig)
    std::vector<CollectionsWildCardsCampaignDto> c;
};
struct CollectionsWildCardsCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(CollectionsWildCardsCampaignState, Features::FeatureCampaignState)
    std::int32_t dc = 0, lsdc = 0;
};
struct CollectionsWildCardsState {
    ENGINE_RECORD(CollectionsWildCardsState)
    std::optional<CollectionsWildCardsCampaignState> c;
};

class CollectionsWildCardsFeature;

class CollectionsWildCardsCampaign final
    : public Features::FeatureCampaign<CollectionsWildCardsCampaignDto, CollectionsWildCardsCampaignState> {
public:
    CollectionsWildCardsCampaign(CollectionsWildCardsFeature& feature,
                                 const CollectionsWildCardsCampaignDto& config);

    Primitives::IntProgress Progress() const { return {_currency, _config.wcp}; }
    // As the player saw it last.
    Primitives::IntProgress LastSeenProgress() const { return {_lastSeen, _config.wcp}; }
    void SetProgressViewed();
    std::string DuplicateCurrencyIconUrl() const;
    std::int32_t WorthOfDuplicate(bool isGolden) const { return isGolden ? _config.gdv : _config.rdv; }
    std::int32_t PriceInDuplicates() const { return std::max(1, _config.wcp / std::max(1, _config.rdv)); }
    void AddDuplicates(std::int32_t count, bool isGolden, const CollectionsCampaign& album,
                       const Tracking::FunnelPtr& funnel);
    // As many wild cards as the duplicates are worth, or what takes their place; the rest is kept.
    std::optional<SkuBundle> TryCollectReward(const Tracking::FunnelPtr& funnel);
    // Spends a wild card of the player on an item of the album.
    bool TryUse(CollectionsCampaign& album, const CollectableItem& item, const Tracking::FunnelPtr& funnel);

protected:
    void OnReset() override { _currency = _lastSeen = 0; }
    void Serialize(CollectionsWildCardsCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const CollectionsWildCardsCampaignState& state) override;

private:
    CollectionsWildCardsFeature& _feature;
    const CollectionsWildCardsCampaignDto _config;
    std::int32_t _currency = 0, _lastSeen = 0;
};

class CollectionsWildCardsFeature final
    : public Features::AbstractFeature<CollectionsWildCardsConfig, CollectionsWildCardsState,
                                       CollectionsWildCardsCampaign> {
public:
    CollectionsWildCardsFeature(Features::FeatureContext& context, CollectionsFeature& albums,
                                Analytics::IAnalyticsProvider* analytics);
    void CurrencyAdded(const CollectionsWildCardsCampaign& campaign, std::int32_t currency, bool isGolden,
                       const CollectionsCampaign& album, const Tracking::FunnelPtr& funnel);
    IPlayerInventory& Items() { return Inventory(); }
    void NoteChange() { SetChangedAndDirty(); }

protected:
    std::unique_ptr<CollectionsWildCardsCampaign> CreateCampaign(
        const CollectionsWildCardsCampaignDto& config) override;
    std::optional<CollectionsWildCardsCampaignState> TryDeserializeCampaign(
        const CollectionsWildCardsState& state) override {
        return state.c;
    }
    std::optional<CollectionsWildCardsState> GetSerializableState() override;

private:
    Analytics::IAnalyticsProvider* _analytics;
};

}  // namespace Kestrova::Collectables
