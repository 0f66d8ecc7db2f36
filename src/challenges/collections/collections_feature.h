#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/api/analytics_event.h"
#include "core/api/primitives.h"
#include "features/api/feature_campaigns.h"
#include "player/api/sku_bundle.h"
#include "ui/api/localization.h"

// Albums of cards, which stay with the player.

namespace Kestrova::Collectables {

struct CollectionsItemDto {
    ENGINE_RECORD(CollectionsItemDto)
    std::int32_t id = 0, mp = 1;  // copies that complete it
    bool g = false;               // golden
    std::string url;              // of its picture; one of our own when empty
};
struct CollectionsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(CollectionsCampaignDto, Features::FeatureCampaignDto)
    std::vector<CollectionsItemDto> i;
    SkuBundle b;  // for the whole album
    Localization::LocalizedTextDto ln;
    std::int32_t o = 0;        // its place among the albums
    bool loc = false;          // it is there, but stays closed
    std::string ciurl, bgurl;  // of its cover and of the page behind its cards
};
struct CollectionsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(CollectionsConfig, Features::FeatureConfig)
    std::vector<CollectionsCampaignDto> c;
};
struct CollectionsCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(CollectionsCampaignState, Features::FeatureCampaignState)
    bool rc = false;               // the reward was collected
    std::vector<std::int32_t> ic;  // ids and copies in turn
};
struct CollectionsFeatureState {
    ENGINE_RECORD(CollectionsFeatureState)
    std::vector<CollectionsCampaignState> cs;
};

// As analytics call it.
inline const char* TypeOf(bool isGolden) {
    return isGolden ? "golden" : "regular";
}

struct CollectableItem {
    std::int32_t Id = 0, MaxProgress = 1;
    bool IsGolden = false;
    std::int32_t Collected = 0;
    std::string ImageUrl;

    bool IsCompleted() const { return Collected >= MaxProgress; }
    // Answers how many were too many.
    std::int32_t AddItems(std::int32_t count);
};

class CollectionsFeature;

class CollectionsCampaign final
    : public Features::FeatureCampaign<CollectionsCampaignDto, CollectionsCampaignState> {
public:
    CollectionsCampaign(CollectionsFeature& feature, const CollectionsCampaignDto& config);

    std::string LocalizedName() const { return _config.ln.Text(); }
    int Ordinal() const { return _config.o; }
    bool IsLocked() const { return _config.loc; }
    std::string IconUrl() const;
    std::string BackgroundUrl() const;
    const SkuBundle& Reward() const { return _config.b; }
    const std::vector<CollectableItem>& CollectableItems() const { return _items; }
    Primitives::IntProgress Progress() const;
    bool IsCompleted() const { return Progress().Value >= Progress().MaxValue; }
    bool CanCollectReward() const { return !_items.empty() && !_isRewardCollected && IsCompleted(); }
    // Answers how many copies were too many; none without such an item. Those that come together share a `bundleId`.
    std::optional<std::int32_t> TryAddItem(std::int32_t itemId, std::int32_t count,
                                           const Tracking::FunnelPtr& funnel,
                                           const std::string& bundleId = {});
    std::optional<SkuBundle> TryCollectReward(const Tracking::FunnelPtr& funnel);

    // An album stays with the player.
    bool CanDeactivate(engine::DateTime) const override { return false; }

protected:
    void OnReset() override;
    void Serialize(CollectionsCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const CollectionsCampaignState& state) override;

private:
    CollectionsFeature& _feature;
    const CollectionsCampaignDto _config;
    std::vector<CollectableItem> _items;
    bool _isRewardCollected = false;
};

class CollectionsFeature final
    : public Features::MultiCampaignFeature<CollectionsConfig, CollectionsFeatureState, CollectionsCampaign> {
public:
    CollectionsFeature(Features::FeatureContext& context, Analytics::IAnalyticsProvider* analytics);
    std::vector<CollectionsCampaign*> Albums();
    // No card is missing in any of them.
    bool AreAllFull();
    void ItemAdded(CollectionsCampaign& album, const CollectableItem& item, std::int32_t count,
                   std::int32_t duplicates, const std::string& bundleId, const Tracking::FunnelPtr& funnel);
    // False when it couldn't be booked.
    bool Pay(SkuBundle& reward, const char* reason, const Tracking::FunnelPtr& funnel);

protected:
    std::unique_ptr<CollectionsCampaign> CreateCampaign(const CollectionsCampaignDto& config) override;
    std::optional<std::vector<CollectionsCampaignState>> TryDeserializeCampaigns(
        const CollectionsFeatureState& state) override;
    std::optional<CollectionsFeatureState> GetSerializableState() override;
    void OnEnable() override { StartNewCampaigns(); }

private:
    Analytics::IAnalyticsProvider* _analytics;
};

}  // namespace Kestrova::Collectables
