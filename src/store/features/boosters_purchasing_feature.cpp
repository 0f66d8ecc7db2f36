/*
 * Turns configuration records into campaigns, picks the one that suits a booster and a player, and
 * hands out its packs. InitializeAsync fills the list that TryGetCampaign searches; Trade then
 * works on a single pack and the inventory.
 */
#include "store/features/boosters_purchasing_feature.h"

#include "engine/base/session.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "player/api/player_inventory.h"

namespace Kestrova::Tillwick {
namespace {
// As many as the popup has places for.
constexpr std::size_t Packs = 3;
}  // namespace

BoostersPurchasingFeature::BoostersPurchasingFeature(FeatureContext& context, PaymentPageCollection& payments)
    : AbstractFeature(context, ProductFeatureAttribute("BoostersPurchasingFeature")), _payments(payments) {}

engine::Task<void> BoostersPurchasingFeature::InitializeAsync(
    std::shared_ptr<const BoostersPurchasingConfig> config, engine::CancelToken) {
    // Without configuration the list stays empty, and initialization still counts as done.
    if (!config) return engine::doneTask();
    for (const BoostersPurchasingCampaignDto& record : config->c) {
        // Without an end it never runs.
        if (record.pi.size() != Packs || record.et <= 0) continue;
        // Inserting at the front reverses the configuration's order: records A, B, C end up as C,
        // B, A.
        _campaigns.insert(_campaigns.begin(), std::make_unique<BoostersPurchasingCampaign>(*this, record));
    }
    return engine::doneTask();
}

const BoostersPurchasingCampaign* BoostersPurchasingFeature::TryGetCampaign(SkuId booster) const {
    if (!IsInitializedAndEnabled()) return nullptr;
    // Taken once, so that all campaigns are judged against the same moment.
    const engine::DateTime now = engine::utcNow();
    const Segments::ItemTest<BoostersPurchasingCampaign> isMeant =
        [&](const BoostersPurchasingCampaign& campaign) {
            return campaign.BoosterType() == booster && campaign.Filter(now);
        };
    return Segments::FilterOne(_campaigns, *Context().SegmentQueryable.Query(), isMeant);
}

SkuBundle BoostersPurchasingFeature::Trade(const BoostersPurchasingItemDto& item,
                                           const Tracking::FunnelPtr& funnel) {
    const SkuBundle pack(SkuItem(static_cast<SkuId>(item.r.s), item.r.a));
    const SkuTransactionContext reason{"BoostersPurchasingReward", Tag(), funnel};
    // Only a Coins item has a price. With re at 50 it costs 50 coins; another type with the same
    // re gives 0 and goes through Add.
    const std::int64_t price = item.pt == BoostersPurchasingType::Coins ? item.re : 0;
    const bool isDone =
        price > 0 ? Inventory().Trade({SkuId::Coins, price}, pack, reason) : Inventory().Add(pack, reason);
    return isDone ? pack : SkuBundle();
}

}  // namespace Kestrova::Tillwick
