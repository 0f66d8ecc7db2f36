/*
 * Hands the bought bundle to the placements as a reward action that has the thank-you header and
 * AutoCollect set. Without a PlacementCollection nothing is shown, and nothing is reported.
 */
#include "store/screens/purchase_reward.h"

#include "app/api/am.h"
#include "host/api/placement_collection.h"
#include "lobby/api/actions.h"
#include "store/screens/store_bundle_views.h"

namespace Kestrova::Tillwick {

void ShowPurchaseReward(const SkuBundle& reward, const Tracking::FunnelPtr& funnel) {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements) return;
    placements->Invoke(std::make_shared<SkuBundleRewardAction>(
        reward, nullptr, funnel,
        SkuBundleRewardAction::Options{.HeaderText = Presentation::StoreLocalization::StorePurchaseText(),
                                       .AutoCollect = true}));
}

}  // namespace Kestrova::Tillwick
