/*
 * Connects moments of the game with ads. The listeners from RegisterPlacements decide, when a
 * placement fires, which action joins the queue; the ad is requested only when that action is
 * invoked and calls AdsFeature. Audio ads bypass the queue. AdsFeature is held by reference
 * throughout, so it has to outlive the listeners and the actions.
 */
#include "ads/policy/ads_actions.h"

#include <limits>
#include <utility>

#include "ads/policy/ads_feature_impl.h"
#include "data/api/configuration.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"

namespace Kestrova::Tillwick {

AdsInterstitialAction::AdsInterstitialAction(AdsFeature& ads, std::string placementType,
                                             const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                                             bool ignoreCooldown)
    : PlacementAction(placement, std::move(funnel)),
      _ads(ads),
      _placementType(std::move(placementType)),
      _ignoreCooldown(ignoreCooldown) {}

// The token is not passed on, so cancelling does not reach the interstitial from here.
engine::Task<void> AdsInterstitialAction::InvokeAsync(engine::CancelToken) {
    return _ads.ShowInterstitialAsync(_placementType, _ignoreCooldown);
}

void AdsInterstitialAction::RegisterPlacements(PlacementCollection& placements, AdsFeature& ads) {
    enum class Kinds { Any, Interstitials, Videos };
    // Here moment is the key for the ads data and can differ from the placement: StoreClosed asks
    // for StoreClose. The listener outlives this call and so copies its arguments, but of the two
    // texts it copies only the pointers; pass literals.
    const auto listen = [&](const char* placement, const char* moment, Kinds kinds,
                            bool ignoreCooldown = false) {
        placements[placement].AddListener([=, &ads](IUiActionQueue& queue, PlacementArgs& args) {
            const AdsData* data = ads.TryGetAdsData(moment);
            // One ad at a time.
            if (!data || queue.Contains<AdsInterstitialAction>() || queue.Contains<AdsRewardedVideoAction>())
                return;
            // Data of a type that kinds excludes queues nothing: WelcomeBackGiftClosed takes
            // videos only, so an interstitial is passed over there.
            if (data->AdsType() == AdvertisementTypes::Interstitial && kinds != Kinds::Videos) {
                queue.Add(std::make_shared<AdsInterstitialAction>(
                    ads, data->InterstitialPlacement(), args.Placement(), args.Funnel(), ignoreCooldown));
            } else if (data->AdsType() == AdvertisementTypes::RewardVideoAds &&
                       kinds != Kinds::Interstitials) {
                queue.Add(std::make_shared<AdsRewardedVideoAction>(ads, data->RewardedVideoPlacement(),
                                                                   args.Placement(), args.Funnel()));
            }
        });
    };
    // Each task counts, also while there is no ad for it.
    placements["TaskCompleted"].AddListener([&ads](IUiActionQueue& queue, PlacementArgs& args) {
        ads.UpdateTaskCompleted();
        // Either ads data or a worthwhile interstitial is enough to go on.
        if (!ads.HasAdsData("TaskCompleted") && !ads.IsWorthAnInterstitial("TaskCompleted")) return;
        queue.Add(std::make_shared<AdsInterstitialAction>(ads, "TaskCompleted", args.Placement(),
                                                          args.Funnel(), false));
    });
    listen("HourlyBonus", "HourlyBonus", Kinds::Any);
    listen("StoreClosed", "StoreClose", Kinds::Any);
    listen("PersonalOfferClosed", "PersonalOffer", Kinds::Any);
    listen("ThreePartedPromotionClosed", "ThreePartedPromotion", Kinds::Any);
    listen("WelcomeBackGiftClosed", "WelcomeBackGift", Kinds::Videos);
    listen("PiggyBankClosed", "PiggyBank", Kinds::Any);
    listen("OutOfBoostersClosed", "OutOfBoosters", Kinds::Any);
    // This moment and the next pass true for ignoreCooldown, which the action hands to
    // ShowInterstitialAsync.
    listen("LevelQuit", "LevelQuit", Kinds::Interstitials, true);
    listen("LevelRetry", "LevelRetry", Kinds::Interstitials, true);

    // A second listener on this placement, which only checks the setting and queues nothing.
    placements["StoreClosed"].AddListener([](IUiActionQueue&, PlacementArgs&) {
        if (GetAdsOffersFrequency(AM::Get<IConfiguration>()) < 1)
            engine::logError("[Ads] Invalid offerwall frequency: positive value expected");
    });
    placements["AppLoaded"].AddListener([&ads](IUiActionQueue& queue, PlacementArgs& args) {
        constexpr int first = std::numeric_limits<int>::max();
        queue.Add(std::make_shared<AdsAppOpenAction>(ads, args.Placement(), args.Funnel()), first);
    });
    placements["LevelStarted"].AddListener([&ads](IUiActionQueue&, PlacementArgs&) { ads.ShowAudioAd(); });
    // Neither end is tied to a start, so HideAudioAd can be called twice after one ShowAudioAd.
    for (const char* end : {"LevelCompleted", "BackToLobby"})
        placements[end].AddListener([&ads](IUiActionQueue&, PlacementArgs&) { ads.HideAudioAd(); });
}

engine::Task<void> AdsRewardedVideoAction::InvokeAsync(engine::CancelToken) {
    const engine::Task<bool> video = _ads.ShowRewardedVideoAsync(_placementType, "Placement");
    // Awaits the video and drops its result to get a task without a value. The task is a
    // parameter, not a capture, because the coroutine keeps its parameters while the lambda itself
    // is gone after this statement.
    return [](engine::Task<bool> shown) -> engine::Task<void> { co_await shown; }(video);
}

// Static, with the token taken by value, so the waiting coroutine does not depend on the action
// object or on the caller's token.
engine::Task<void> AdsAppOpenAction::Show(AdsFeature& ads, engine::CancelToken token) {
    const auto step = engine::TimeSpan::fromMilliseconds(50);
    engine::TimeSpan left =
        engine::TimeSpan::fromSeconds(GetAppOpenShowWindowInSeconds(AM::Get<IConfiguration>()));
    // Looks every 50 ms until the ad can be shown, isForever is set or the window is used up: 2
    // seconds allow 40 looks. Only the steps are subtracted, not measured time, so the real wait
    // can be longer. A window of zero skips the loop.
    for (bool isForever = false; left > engine::TimeSpan::zero(); left = left - step) {
        if (ads.CanShowAppOpen(isForever) || isForever) break;
        co_await engine::delay(step, token);
    }
    // Reached whichever way the loop ends, so ShowAppOpenAsync also has to cope with an ad that is
    // not ready.
    co_await ads.ShowAppOpenAsync();
}

}  // namespace Kestrova::Tillwick
