#pragma once

#include <utility>

#include "challenges/collections/wild_cards_feature.h"
#include "player/api/late_rewards.h"

// Items found in levels fill an event, whose milestones pay cards for its album.

namespace Kestrova::Collectables {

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
    SkuBundle ow;                   // for the others that were reached
    std::vector<std::int32_t> owc;  // and their cards, as `LateReward` names them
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
    // For milestones that were reached by then, and not collected.
    LateReward Owed(const CollectionEventsCampaignState& state) const;
    void SetReachedTaken();
    // Some levels have items: every so-manieth since the event has begun for the player.
    int ItemsInLevel(int level);
    // It may rest for a while.
    bool IsPaused();
    engine::TimeSpan TimeLeftUntilPause();
    bool TakesItems() { return !IsExpired() && !IsCompleted() && !IsPaused(); }
    bool IsLastChance() { return Data().HasValue("last_chance"); }
    void AddItems(std::int32_t count, const Tracking::FunnelPtr& funnel);
    // The album that it fills; none while that isn't there.
    CollectionsCampaign* Album() const;
    // All that wait, milestone by milestone.
    std::vector<CollectionEventsReward> CollectRewards(const Tracking::FunnelPtr& funnel);

    bool CanActivate(engine::DateTime now) const override {
        return !_config.m.empty() && FeatureCampaign::CanActivate(now);
    }
    bool CanDeactivate(engine::DateTime) const override {
        return IsActive() && (IsExpired() || !CanCollectReward());
    }

protected:
    void OnDeactivate(engine::DateTime now) override;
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
    bool IsReached(std::size_t milestone) const { return IsReached(milestone, _items); }
    bool IsReached(std::size_t milestone, std::int64_t items) const;
    Primitives::IntProgress ProgressAt(std::int32_t items) const;

    TlqCollectionEventsFeature& _feature;
    const CollectionEventsCampaignDto _config;
    const int _startingLevel;
    std::vector<Frequency> _frequency;
    std::int32_t _items = 0, _lastSeenItems = 0;
    std::vector<bool> _collected;
};

class TlqCollectionEventsFeature final
    : public Features::AbstractFeature<CollectionEventsConfig, CollectionEventsFeatureState,
                                       CollectionEventsCampaign> {
public:
    TlqCollectionEventsFeature(Features::FeatureContext& context, CollectionsFeature& albums,
                               CollectionsWildCardsFeature& wildCards,
                               Analytics::IAnalyticsProvider* analytics);
    // The one that takes items now; none while the player is offline.
    CollectionEventsCampaign* TryGetActiveCampaign();
    // In place of items that no event takes.
    SkuItem GetReplacementSkuItem(std::int64_t amount);
    int PlayerLevel() const { return Player().Level() + 1; }
    CollectionsFeature& Albums() { return _albums; }
    CollectionsWildCardsFeature& WildCards() { return _wildCards; }
    void NoteItems(const CollectionEventsCampaign& campaign, std::int32_t count,
                   const Tracking::FunnelPtr& funnel);
    // Cards and copies in turn go into their album.
    std::vector<CollectionEventsReward::Card> AddCards(CollectionsCampaign& album,
                                                       const std::vector<std::int32_t>& cards,
                                                       const Tracking::FunnelPtr& funnel);
    // Of events that were over before they could be collected: those of one album that is there, which is the first of the
    // pair.
    std::pair<CollectionsCampaign*, CollectionEventsReward> TakeLateCards(const Tracking::FunnelPtr& funnel);
    static LateReward OfAlbums(SkuBundle reward, std::vector<std::int32_t> cards = {}) {
        return {"collections.title", "Albums", std::move(reward), std::move(cards)};
    }
    using AbstractFeature::HandOver;

protected:
    engine::Task<void> FetchAsync(std::optional<CollectionEventsFeatureState> state,
                                  engine::CancelToken token) override;
    void OnCampaignStarted(CollectionEventsCampaign& campaign) override { PreparePictures(campaign); }
    std::unique_ptr<CollectionEventsCampaign> CreateCampaign(
        const CollectionEventsCampaignDto& config) override;
    std::optional<CollectionEventsCampaignState> TryDeserializeCampaign(
        const CollectionEventsFeatureState& state) override {
        return state.c;
    }
    Features::SavedCampaign CampaignIn(const std::string& state) override;
    void SetReachedTaken() override {
        if (ActiveCampaign()) ActiveCampaign()->SetReachedTaken();
    }
    std::optional<CollectionEventsFeatureState> GetSerializableState() override;

private:
    // Those of the album that the event fills.
    void PreparePictures(const CollectionEventsCampaign& campaign) const;

    CollectionsFeature& _albums;
    CollectionsWildCardsFeature& _wildCards;
    Analytics::IAnalyticsProvider* _analytics;
};

}  // namespace Kestrova::Collectables
