/*
 * Turns duplicate cards into points, points into reward bundles, and a wild card from the
 * inventory into copies of a chosen card. The campaign keeps two numbers, the points held and the
 * points the player last saw, and both are saved. AddDuplicates raises the balance,
 * TryCollectReward pays it out in whole multiples of the price, and TryUse spends a wild card
 * without touching the points. The feature lends the campaign its inventory, marks the state as
 * changed and reports new points to analytics.
 */
#include "challenges/collections/wild_cards_feature.h"

#include <algorithm>

#include "data/api/url_resolver.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Collectables {

using engine::DateTime;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(CollectionsWildCardsCampaignDto) {
    FIELD(wcp);
    FIELD(rdv);
    FIELD(gdv);
    FIELD(ioc);
    FIELD(url);
    FIELD(r);
}
ENGINE_DESCRIBE(CollectionsWildCardsConfig) {
    FIELD(c);
    MARK("tag", "wild_cards");
}
ENGINE_DESCRIBE(CollectionsWildCardsCampaignState) {
    FIELD(dc);
    FIELD(lsdc);
}
ENGINE_DESCRIBE(CollectionsWildCardsState) {
    FIELD(c);
}

CollectionsWildCardsCampaign::CollectionsWildCardsCampaign(CollectionsWildCardsFeature& feature,
                                                           const CollectionsWildCardsCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {}

std::string CollectionsWildCardsCampaign::DuplicateCurrencyIconUrl() const {
    return UrlResolver().Resolve(_config.url);
}

void CollectionsWildCardsCampaign::AddDuplicates(std::int32_t count, bool isGolden,
                                                 const CollectionsCampaign& album, const FunnelPtr& funnel) {
    // A count of zero or less stops here, before the balance, the saved state or analytics is
    // touched.
    if (count < 1 || CheckExpired("AddDuplicates")) return;
    const std::int32_t added = count * WorthOfDuplicate(isGolden);
    _currency += added;
    // Must come after the balance is raised: CurrencyAdded reads the new total from Progress() and
    // subtracts the added points to find the old one.
    _feature.CurrencyAdded(*this, added, isGolden, album, funnel);
}

// Brings the last seen balance up to the present one, so that LastSeenProgress and Progress agree
// until points are added or paid out.
void CollectionsWildCardsCampaign::SetProgressViewed() {
    _lastSeen = _currency;
    _feature.NoteChange();
}

std::optional<SkuBundle> CollectionsWildCardsCampaign::TryCollectReward(const FunnelPtr& funnel) {
    // The price is tested first because the loop and the remainder below divide by it.
    if (_config.wcp < 1 || _currency < _config.wcp || !_feature.IsCampaignEnabled(this)) return std::nullopt;
    SkuBundle reward;
    // With 250 points and a price of 100 the reward is added twice, and the remainder below leaves
    // 50 points.
    for (int card = 0; card < _currency / _config.wcp; ++card) reward.Add(_config.r);
    reward = reward.Filtered();
    // Points are taken off after the inventory has accepted the bundle; if it refuses, the balance
    // stays whole for another try.
    if (!_feature.Items().Add(reward, {"wild_cards", _feature.Tag(), funnel})) return std::nullopt;
    _currency %= _config.wcp;
    _feature.NoteChange();
    return reward;
}

bool CollectionsWildCardsCampaign::TryUse(CollectionsCampaign& album, const CollectableItem& item,
                                          const FunnelPtr& funnel) {
    // The copies are capped at what the card still lacks: with ioc 3 and a card at 4 of 5, one
    // copy is given. For a full card the result is below one, and the next check returns before a
    // wild card is consumed.
    const std::int32_t copies = std::min(_config.ioc, item.MaxProgress - item.Collected);
    if (copies < 1 || !_feature.Items().Consume({SkuId::CollectionWildCard, 1},
                                                {_feature.Tag(), "CollectionPopup", funnel}))
        return false;
    return album.TryAddItem(item.Id, copies, funnel).has_value();
}

void CollectionsWildCardsCampaign::Serialize(CollectionsWildCardsCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    state.dc = _currency;
    state.lsdc = _lastSeen;
}

bool CollectionsWildCardsCampaign::TryDeserialize(DateTime, const CollectionsWildCardsCampaignState& state) {
    // Negative numbers in a save are read as zero, so a restored balance never starts below empty.
    _currency = std::max(0, state.dc);
    _lastSeen = std::max(0, state.lsdc);
    return true;
}

CollectionsWildCardsFeature::CollectionsWildCardsFeature(Features::FeatureContext& context,
                                                         CollectionsFeature& albums,
                                                         Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, &albums, {.Tag = "CollectionsWildCards", .ContentKey = "Collections"}, -1),
      _analytics(analytics) {}

void CollectionsWildCardsFeature::CurrencyAdded(const CollectionsWildCardsCampaign& campaign,
                                                std::int32_t currency, bool isGolden,
                                                const CollectionsCampaign& album, const FunnelPtr& funnel) {
    // Comes before the report, so that marking the change does not depend on analytics.
    SetChangedAndDirty();
    engine::guarded("[Collections] Reporting duplicates", [&] {
        const auto [value, price] = campaign.Progress();
        // Counts the whole bars in an amount, with no bars when there is no price. At a price of
        // 100, going from 80 to 130 points compares 1 with 0, so a bar was finished.
        const auto bars = [price](std::int32_t amount) { return price > 0 ? amount / price : 0; };
        GetEventBuilder(_analytics, "collectible_duplicate_points_awarded")
            .AddParameter("campaign_id", campaign.Id())
            .AddParameter("points_amount", currency)
            .AddParameter("type", TypeOf(isGolden))
            .AddParameter("bar_size", price)
            .AddParameter("bar_progression", price > 0 ? value % price : value)
            .AddParameter("did_finish_bar", bars(value) > bars(value - currency))
            .AddParameter("campaign_name", album.Name())
            .AddParameter("campaign_start_ts", album.StartTime())
            .AddFunnel(funnel)
            .Send();
    });
}

std::unique_ptr<CollectionsWildCardsCampaign> CollectionsWildCardsFeature::CreateCampaign(
    const CollectionsWildCardsCampaignDto& config) {
    return std::make_unique<CollectionsWildCardsCampaign>(*this, config);
}

std::optional<CollectionsWildCardsState> CollectionsWildCardsFeature::GetSerializableState() {
    // With no active campaign there are no points to keep, and no state is returned.
    if (!ActiveCampaign()) return std::nullopt;
    CollectionsWildCardsState state;
    state.c = ActiveCampaign()->GetSerializableState();
    return state;
}

}  // namespace Kestrova::Collectables
