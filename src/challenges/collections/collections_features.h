#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "analytics/api/analytics_event.h"
#include "core/api/primitives.h"
#include "features/api/feature_campaigns.h"
#include "player/api/sku_bundle.h"
#include "ui/api/localization.h"

// Albums of cards. Items found in levels fill an event, whose milestones pay cards; cards that the player has already earn
// wild cards, and a wild card is any card that he chooses.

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
    std::int32_t o = 0;  // its place among the albums
    bool loc = false;    // it is there, but stays closed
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
    std::optional<std::int32_t> TryAddItem(std::int32_t itemId, std::int32_t count, const Tracking::FunnelPtr& funnel,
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
    void ItemAdded(CollectionsCampaign& album, const CollectableItem& item, std::int32_t count, std::int32_t duplicates,
                   const std::string& bundleId, const Tracking::FunnelPtr& funnel);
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

// Wild cards --------------------------------------------------------------------------------------------------------

struct CollectionsWildCardsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(CollectionsWildCardsCampaignDto, Features::FeatureCampaignDto)
    std::int32_t wcp = 0, rdv = 0, gdv = 0, ioc = 1;  // price; worth of a duplicate, and of a golden one; copies it gives
    std::string url;                                  // of a picture for what duplicates are worth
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
    CollectionsWildCardsCampaign(CollectionsWildCardsFeature& feature, const CollectionsWildCardsCampaignDto& config);

    Primitives::IntProgress Progress() const { return {_currency, _config.wcp}; }
    // As the player saw it last.
    Primitives::IntProgress LastSeenProgress() const { return {_lastSeen, _config.wcp}; }
    void SetProgressViewed();
    std::string DuplicateCurrencyIconUrl() const;
    std::int32_t WorthOfDuplicate(bool isGolden) const { return isGolden ? _config.gdv : _config.rdv; }
    void AddDuplicates(std::int32_t count, bool isGolden, const CollectionsCampaign& album,
                       const Tracking::FunnelPtr& funnel);
    // As many wild cards as the duplicates are worth; the rest is kept.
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

// Events ------------------------------------------------------------------------------------------------------------

struct CollectionEventsMilestoneDto {
    ENGINE_RECORD(CollectionEventsMilestoneDto)
    std::int32_t t = 0;  // items after those of the milestone before
    SkuBundle r;
    std::vector<std::int32_t> ir;  // cards and copies in turn
};
struct CollectionEventsCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(CollectionEventsCampaignDto, Features::FeatureCampaignDto)
    std::int32_t csid = 0;  // its album
    std::string iurl;       // picture of its items
    std::vector<CollectionEventsMilestoneDto> m;
};
struct CollectionEventsConfig : Features::FeatureConfig {
    ENGINE_RECORD_OF(CollectionEventsConfig, Features::FeatureConfig)
    std::vector<CollectionEventsCampaignDto> c;
};
struct CollectionEventsCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(CollectionEventsCampaignState, Features::FeatureCampaignState)
    std::int32_t ic = 0;
    std::vector<std::int32_t> mci;  // the milestones that were collected
};
struct CollectionEventsFeatureState {
    ENGINE_RECORD(CollectionEventsFeatureState)
    std::optional<CollectionEventsCampaignState> c;
};

// What a milestone has paid.
struct CollectionEventsReward {
    struct Card {
        CollectableItem Item;
        std::int32_t Count = 0, Duplicates = 0;
    };
    SkuBundle Reward;
    std::vector<Card> Cards;
};

class TlqCollectionEventsFeature;

class CollectionEventsCampaign final
    : public Features::FeatureCampaign<CollectionEventsCampaignDto, CollectionEventsCampaignState> {
public:
    CollectionEventsCampaign(TlqCollectionEventsFeature& feature, const CollectionEventsCampaignDto& config);

    // Of the milestone that is next.
    Primitives::IntProgress Progress() const { return ProgressAt(_items); }
    // What the player has seen of it, one after another: the bar as he saw it, those that were filled, and where it stands.
    std::vector<Primitives::IntProgress> UnseenProgress() const;
    std::int32_t UnseenItems() const { return _items - _lastSeenItems; }
    void SetProgressViewed() { _lastSeenItems = _items; }
    int CurrentMilestone() const;
    int AvailableRewardsCount() const;
    std::int32_t AlbumId() const { return _config.csid; }
    std::string IconUrl() const;
    bool IsCompleted() const;
    bool CanCollectReward() const;
    // Some levels have items: every so-manieth since the event has begun for the player.
    int ItemsInLevel(int level);
    // It may rest for a while.
    bool IsPaused();
    engine::TimeSpan TimeLeftUntilPause();
    bool IsLastChance() { return Data().HasValue("last_chance"); }
    void AddItems(std::int32_t count, const Tracking::FunnelPtr& funnel);
    // The album that it fills; none while that isn't there.
    CollectionsCampaign* Album() const;
    // All that wait, milestone by milestone.
    std::vector<CollectionEventsReward> CollectRewards(const Tracking::FunnelPtr& funnel);

    bool CanActivate(engine::DateTime now) const override {
        return !_config.m.empty() && FeatureCampaign::CanActivate(now);
    }
    bool CanDeactivate(engine::DateTime) const override { return IsActive() && !CanCollectReward(); }

protected:
    void OnReset() override;
    void Serialize(CollectionEventsCampaignState& state) const override;
    bool TryDeserialize(engine::DateTime now, const CollectionEventsCampaignState& state) override;

private:
    // From and until which level of the event, and how many steps apart.
    struct Frequency {
        std::int32_t from = 0, to = 0, step = 0;
    };
    static std::vector<Frequency> ReadFrequency(std::string schedule);
    std::vector<std::pair<engine::DateTime, engine::DateTime>> PauseIntervals();
    bool IsReached(std::size_t milestone) const;
    Primitives::IntProgress ProgressAt(std::int32_t items) const;

    TlqCollectionEventsFeature& _feature;
    const CollectionEventsCampaignDto _config;
    const int _startingLevel;
    std::vector<Frequency> _frequency;
    std::int32_t _items = 0, _lastSeenItems = 0;
    std::vector<bool> _collected;
};

class TlqCollectionEventsFeature final
    : public Features::AbstractFeature<CollectionEventsConfig, CollectionEventsFeatureState, CollectionEventsCampaign> {
public:
    TlqCollectionEventsFeature(Features::FeatureContext& context, CollectionsFeature& albums,
                               CollectionsWildCardsFeature& wildCards, Analytics::IAnalyticsProvider* analytics);
    // The one that takes items now.
    CollectionEventsCampaign* TryGetActiveCampaign();
    // In place of items that no event takes.
    SkuItem GetReplacementSkuItem(std::int64_t amount);
    int PlayerLevel() const { return Player().Level() + 1; }
    CollectionsFeature& Albums() { return _albums; }
    CollectionsWildCardsFeature& WildCards() { return _wildCards; }
    void NoteItems(const CollectionEventsCampaign& campaign, std::int32_t count, const Tracking::FunnelPtr& funnel);

protected:
    std::unique_ptr<CollectionEventsCampaign> CreateCampaign(const CollectionEventsCampaignDto& config) override;
    std::optional<CollectionEventsCampaignState> TryDeserializeCampaign(
        const CollectionEventsFeatureState& state) override {
        return state.c;
    }
    std::optional<CollectionEventsFeatureState> GetSerializableState() override;

private:
    CollectionsFeature& _albums;
    CollectionsWildCardsFeature& _wildCards;
    Analytics::IAnalyticsProvider* _analytics;
};

}  // namespace Kestrova::Collectables
