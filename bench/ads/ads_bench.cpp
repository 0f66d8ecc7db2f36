/*
 * Times one batch of questions to the ad feature: sixteen places ask for a rewarded video, four
 * for an interstitial, and two calls ask about the banner. A game is first run until a video can
 * be shown, and the loop then asks without letting the game go on between the questions.
 */
#include "ads/api/ads_feature.h"
#include "budget.h"
#include "game/running_game.h"

namespace {

using namespace Kestrova::Tillwick;

// Buttons that offer a video ask in each frame whether there is one.
void allAdRulesOfAFrame(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(50));
    const TemporaryFolder folder;
    RunningGame game(folder);
    const auto hasVideo = [] { return AM::Get<IAdsFeature>().CanShowRewardedVideo("StoreItem"); };
    // Unless StoreItem can offer a video, the loop might time little more than early refusals, so
    // the benchmark ends with an error instead.
    if (!game.visitFarm(20) || !game.session.runUntil(hasVideo))
        return state.SkipWithError("There are no ads.");
    const auto& ads = AM::Get<IAdsFeature>();
    for (auto _ : state) {
        for (const char* place :
             {"StoreItem", "BoostersPurchasing", "ChallengeCenter", "Choices", "DailyChaseRvPopup", "InApp",
              "InGameRVGift", "MultiplePromotion", "OutOfMoves", "PlaytimeFestival", "RollingPuzzle",
              "RollingShop", "RvProgressBar", "StoreClose", "Task", "WordleTryOnceMore"}) {
            double value = 0;
            benchmark::DoNotOptimize(ads.CanShowRewardedVideo(place, value));
        }
        for (const char* place : {"LevelCompleted", "LevelQuit", "TaskCompleted", "WordleClose"})
            benchmark::DoNotOptimize(ads.CanShowInterstitial(place, false));
        benchmark::DoNotOptimize(ads.BannerUiEnabled());
        benchmark::DoNotOptimize(ads.IsBannerVisible());
    }
}
BENCHMARK(allAdRulesOfAFrame)->Unit(benchmark::kMicrosecond);

}  // namespace
