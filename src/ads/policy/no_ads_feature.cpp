#include "ads/policy/no_ads_feature.h"

#include <algorithm>
#include <utility>

#include "core/api/messenger.h"
#include "features/api/feature_collection.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

NoAdsFeature::NoAdsFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("NoAdsFeature"), 1) {}

bool NoAdsFeature::IsNoAdsActive() const {
    return Inventory().Contains(SkuId::NoAds) || Inventory().Contains(SkuId::NoInterstitials);
}

engine::TimeSpan NoAdsFeature::NoAdsDurationLeft() const {
    return std::max(Inventory().GetSkuTimer(SkuId::NoAds), Inventory().GetSkuTimer(SkuId::NoInterstitials));
}

engine::Task<void> NoAdsFeature::FetchAsync(std::optional<NoRecord>, engine::CancelToken) {
    _lastNoAdsStatus = IsNoAdsActive();
    RaiseChanged();
    return engine::doneTask();
}

void NoAdsFeature::OnUpdate(double elapsed) {
    AbstractFeature::OnUpdate(elapsed);
    const bool isActive = IsNoAdsActive();
    if (std::exchange(_lastNoAdsStatus, isActive) == isActive) return;
    Messaging::Messenger::Send(NoAdsStatusChangedMessage(Inventory().Contains(SkuId::NoAds),
                                                         Inventory().Contains(SkuId::NoInterstitials)));
}

}  // namespace Kestrova::Tillwick
