/*
 * Keeps the albums, counts the copies of their cards and pays for a full album once.
 * CollectionsCampaign holds the counts and the reward flag; its changes go through
 * CollectionsFeature, which marks the state as changed, reports new copies and books rewards in
 * the inventory. TryAddItem leads to ItemAdded, TryCollectReward to Pay. Counts are capped per
 * card, and both completion and the saved form build on that.
 */
#include "challenges/collections/collections_feature.h"

#include <algorithm>

#include "challenges/collections/collection_events_feature.h"
#include "data/api/url_resolver.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/player_deeds.h"

namespace Kestrova::Collectables {

using engine::DateTime;
using Tillwick::PlayerDeed;
using Tillwick::PlayerDeedMessage;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(CollectionsItemDto) {
    FIELD(id);
    FIELD(mp);
    FIELD(g);
    FIELD(url);
}
ENGINE_DESCRIBE(CollectionsCampaignDto) {
    FIELD(i);
    FIELD(b);
    FIELD(ln);
    FIELD(o);
    FIELD(loc);
    FIELD(ciurl);
    FIELD(bgurl);
}
ENGINE_DESCRIBE(CollectionsConfig) {
    FIELD(c);
    MARK("tag", "collections");
}
ENGINE_DESCRIBE(CollectionsCampaignState) {
    FIELD(rc);
    FIELD(ic);
}
ENGINE_DESCRIBE(CollectionsFeatureState) {
    FIELD(cs);
}

// With 3 of 5 collected, adding 4 takes 2 and answers 2 as too many. The inner max keeps the upper
// bound from falling below 0, which std::clamp doesn't allow.
std::int32_t CollectableItem::AddItems(std::int32_t count) {
    const std::int32_t taken = std::clamp(count, 0, std::max(0, MaxProgress - Collected));
    Collected += taken;
    return count - taken;
}

CollectionsCampaign::CollectionsCampaign(CollectionsFeature& feature, const CollectionsCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {
    // A card needs at least one copy; with a maximum of 0 it would be complete from the start.
    for (const CollectionsItemDto& item : config.i)
        _items.push_back({item.id, std::max(1, item.mp), item.g, 0, UrlResolver().Resolve(item.url)});
}

std::string CollectionsCampaign::IconUrl() const {
    return UrlResolver().Resolve(_config.ciurl);
}
std::string CollectionsCampaign::BackgroundUrl() const {
    return UrlResolver().Resolve(_config.bgurl);
}

// Counts copies, not cards: one card at 2 of 3 and another at 1 of 1 give 3 of 4. IsCompleted can
// compare the sums because no card holds more than its maximum, so a surplus can't hide a missing
// copy.
Primitives::IntProgress CollectionsCampaign::Progress() const {
    Primitives::IntProgress progress;
    for (const CollectableItem& item : _items) {
        progress.Value += item.Collected;
        progress.MaxValue += item.MaxProgress;
    }
    return progress;
}

std::optional<std::int32_t> CollectionsCampaign::TryAddItem(std::int32_t itemId, std::int32_t count,
                                                            const FunnelPtr& funnel,
                                                            const std::string& bundleId) {
    const auto item = std::ranges::find(_items, itemId, &CollectableItem::Id);
    // None means that nothing was added, while 0 means that each copy was of use.
    if (item == _items.end() || count < 1) return std::nullopt;
    const std::int32_t duplicates = item->AddItems(count);
    _feature.ItemAdded(*this, *item, count, duplicates, bundleId, funnel);
    return duplicates;
}

std::optional<SkuBundle> CollectionsCampaign::TryCollectReward(const FunnelPtr& funnel) {
    if (!_feature.IsCampaignEnabled(this) || !CanCollectReward()) return std::nullopt;
    // Set before paying, so that the album already counts as collected while the reward is being
    // booked; a failure takes it back. Pay filters the copy in place, so the caller gets what was
    // really paid.
    _isRewardCollected = true;
    SkuBundle reward = _config.b;
    if (_feature.Pay(reward, "CollectibleAlbum", funnel)) return reward;
    _isRewardCollected = false;
    return std::nullopt;
}

void CollectionsCampaign::OnReset() {
    _isRewardCollected = false;
    for (CollectableItem& item : _items) item.Collected = 0;
}

// Card 4 with 2 copies and card 9 with none become 4, 2, 9, 0. A collected album needs no counts,
// since TryDeserialize fills its cards from the flag.
void CollectionsCampaign::Serialize(CollectionsCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    state.rc = _isRewardCollected;
    if (_isRewardCollected) return;
    for (const CollectableItem& item : _items) state.ic.insert(state.ic.end(), {item.Id, item.Collected});
}

// Saved counts are fitted to the current config: 4 copies become 3 if the maximum is now 3, ids no
// longer in the album are passed over, and a last id without a count is ignored. Cards new to a
// collected album come out full.
bool CollectionsCampaign::TryDeserialize(DateTime, const CollectionsCampaignState& state) {
    OnReset();
    _isRewardCollected = state.rc;
    for (CollectableItem& item : _items) {
        if (state.rc) item.Collected = item.MaxProgress;
        for (std::size_t i = 0; i + 1 < state.ic.size(); i += 2) {
            if (state.ic[i] == item.Id) item.Collected = std::clamp(state.ic[i + 1], 0, item.MaxProgress);
        }
    }
    return true;
}

CollectionsFeature::CollectionsFeature(Features::FeatureContext& context,
                                       Analytics::IAnalyticsProvider* analytics)
    : MultiCampaignFeature(context, {.Tag = "Collections", .ContentKey = "Collections"}, -1),
      _analytics(analytics) {}

std::unique_ptr<CollectionsCampaign> CollectionsFeature::CreateCampaign(
    const CollectionsCampaignDto& config) {
    return std::make_unique<CollectionsCampaign>(*this, config);
}

std::vector<CollectionsCampaign*> CollectionsFeature::Albums() {
    auto albums = TryGetCampaigns();
    std::ranges::stable_sort(albums, {}, &CollectionsCampaign::Ordinal);
    return albums;
}

// all_of is true for an empty list, so having no albums needs its own check.
bool CollectionsFeature::AreAllFull() {
    const auto albums = TryGetCampaigns();
    return !albums.empty() && std::ranges::all_of(albums, &CollectionsCampaign::IsCompleted);
}

void CollectionsFeature::ItemAdded(CollectionsCampaign& album, const CollectableItem& item,
                                   std::int32_t count, std::int32_t duplicates, const std::string& bundleId,
                                   const FunnelPtr& funnel) {
    SetChangedAndDirty();
    Logging::Log(Logger(), Logging::LogLevel::Information, {},
                 "Collected {0} ({1} duplicates) items of {2} in campaign {3} ({4})", count, duplicates,
                 item.Id, album.Name(), album.Id());
    engine::guarded("[Collections] Telling of a card", [&] {
        auto* events = Tillwick::AM::Find<TlqCollectionEventsFeature>();
        const CollectionEventsCampaign* event = events ? events->ActiveCampaign() : nullptr;
        auto* wildCards = Tillwick::AM::Find<CollectionsWildCardsFeature>();
        const CollectionsWildCardsCampaign* worth = wildCards ? wildCards->ActiveCampaign() : nullptr;
        auto report = GetEventBuilder(_analytics, "collectible_item_awarded");
        report.AddParameter("collection_id", album.Id())
            .AddParameter("collectible_item_id", item.Id)
            .AddParameter("collectible_item_amount", count)
            .AddParameter("is_completed", album.IsCompleted())
            .AddParameter("bundle_id", bundleId.empty() && funnel ? funnel->Id() : bundleId)
            .AddParameter("type", TypeOf(item.IsGolden))
            .AddParameter("source", funnel ? funnel->Source : std::string())
            .AddParameter("is_item_completed", item.IsCompleted())
            .AddParameter("is_duplicate", duplicates > 0)
            .AddParameter("is_collectionl_completed", album.IsCompleted())
            .AddParameter("segments", event ? AppTools::ToCsvString(event->Segments()) : std::string())
            .AddParameter("extra_params", "campaign_name:" + album.Name() + ";campaign_start_ts:" +
                                              std::to_string(album.StartTime().toUnixSeconds()) + ";")
            .AddFunnel(funnel);
        // For example, 3 duplicates worth 5 points each are reported as 15.
        if (duplicates > 0 && worth)
            report.AddParameter("duplicate_points", duplicates * worth->WorthOfDuplicate(item.IsGolden));
        report.Send();
        // At least one copy must have counted, so the deed is sent when the album becomes full and
        // not again for later duplicates.
        if (album.IsCompleted() && duplicates < count)
            Messenger().Send(PlayerDeedMessage(PlayerDeed::CardSetCompleted, funnel));
    });
}

// `reward` goes in as configured and comes out filtered. If nothing is left of it, that counts as
// paid, and the album can still be closed.
bool CollectionsFeature::Pay(SkuBundle& reward, const char* reason, const FunnelPtr& funnel) {
    SetChangedAndDirty();
    reward = reward.Filtered();
    return reward.IsEmpty() || Inventory().Add(reward, {reason, Tag(), funnel});
}

std::optional<std::vector<CollectionsCampaignState>> CollectionsFeature::TryDeserializeCampaigns(
    const CollectionsFeatureState& state) {
    if (state.cs.empty()) return std::nullopt;
    return state.cs;
}

// Without active albums there is no state at all, matching TryDeserializeCampaigns, which treats
// an empty list as none.
std::optional<CollectionsFeatureState> CollectionsFeature::GetSerializableState() {
    CollectionsFeatureState state;
    for (const CollectionsCampaign* album : ActiveCampaigns())
        state.cs.push_back(album->GetSerializableState());
    if (state.cs.empty()) return std::nullopt;
    return state;
}

}  // namespace Kestrova::Collectables
