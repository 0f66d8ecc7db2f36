#include "ads/policy/ads_actions.h"

#include <utility>

#include "ads/policy/ads_feature_impl.h"
#include "host/api/placement_collection.h"

namespace Kestrova::Tillwick {

AdsInterstitialAction::AdsInterstitialAction(AdsFeature& ads, std::string placementType,
                                             const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                                             bool ignoreCooldown)
    : PlacementAction(placement, std::move(funnel)),
      _ads(ads),
      _placementType(std::move(placementType)),
      _ignoreCooldown(ignoreCooldown) {}

engine::Task<void> AdsInterstitialAction::InvokeAsync(engine::CancelToken) {
    return _ads.ShowInterstitialAsync(_placementType, _ignoreCooldown);
}

void AdsInterstitialAction::RegisterPlacements(PlacementCollection& placements, AdsFeature& ads) {
    const auto listen = [&](const char* placement, const char* moment, bool ignoreCooldown) {
        placements[placement].AddListener([&ads, moment, ignoreCooldown](IUiActionQueue& queue, PlacementArgs& args) {
            const AdsData* data = ads.TryGetAdsData(moment);
            if (!data || data->AdsType() != AdvertisementTypes::Interstitial) return;
            queue.Add(std::make_shared<AdsInterstitialAction>(ads, data->InterstitialPlacement(), args.Placement(),
                                                              args.Funnel(), ignoreCooldown));
        });
    };
    // Each task counts, also while there is no ad for it.
    placements["TaskCompleted"].AddListener([&ads](IUiActionQueue&, PlacementArgs&) { ads.UpdateTaskCompleted(); });
    listen("TaskCompleted", "TaskCompleted", false);
    listen("HourlyBonus", "HourlyBonus", false);
    listen("StoreClosed", "StoreClose", false);
    listen("PersonalOfferClosed", "PersonalOffer", false);
    listen("PiggyBankClosed", "PiggyBank", false);
    listen("OutOfBoostersClosed", "OutOfBoosters", false);
    listen("LevelQuit", "LevelQuit", true);
    listen("LevelRetry", "LevelRetry", true);
}

}  // namespace Kestrova::Tillwick
