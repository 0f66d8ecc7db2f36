/*
 * Shows a won level's reward for a moment and then closes itself, after an ad if there is one.
 * OnShowing sets the counters back to the balance before the level and starts the timer;
 * ShowRewardSequence opens the reward popup, and arrivals at the fly targets make the counters run
 * up. Both the timer and Skip end in AutoHidePopup, and Skip kills the timer first so that this
 * happens once. The player's balance must already hold the reward, as the old amounts are worked
 * out from it.
 */
#include "lobby/popups/end_level_celebration_popup.h"

#include "ads/api/ads_feature.h"
#include "data/api/configuration.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "hud/level/level_screen.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "ui/api/audio.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(EndLevelCelebrationPopup) {
    FIELD(_overrideTransforms);
    OPTIONAL(_coinCounter);
    OPTIONAL(_shovelCounter);
    FIELD(_titleText);
    FIELD(_fakeShovelValue);
    OPTIONAL(_coinsFlyTarget);
    OPTIONAL(_shovelsFlyTarget);
    FIELD(_skipButton);
    OPTIONAL(_mainAnimator);
    OPERATION(ShowRewardSequence);
}

// Coins come from the balance, not from the bundles: with 100 before the level and 130 now it is
// 30, whatever the bundles say. Remove must follow both Add calls, or their coins would count on
// top.
SkuBundle RewardOf(const TillwickShared::Game::WordGameResult& level) {
    SkuBundle reward(SkuItem(SkuId::Shovel, level.shovelsReward));
    reward.Add(level.additionalRewardBundle);
    reward.Add(level.chestReward);
    reward.Remove(SkuId::Coins);
    reward.Add(SkuId::Coins, AM::Get<Player>().Coins() - level.orininalCoinsAmount);
    return reward;
}

void EndLevelCelebrationPopup::created() {
    GenericPopup::created();
    if (!_mainAnimator) _mainAnimator = node().get<engine::Animator>();
    _skipButton->onClick.subscribe(life(), [this] { Skip(); });
}

void EndLevelCelebrationPopup::OnShowing(const EndLevelCelebrationPopupInData* data,
                                         engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Without data, the result that the popup already holds stays in use.
    if (data) _wordGameResult = data->WordGameResult;
    const auto& player = AM::Get<Player>();
    const std::int64_t shovels = _wordGameResult.shovelsReward;
    const std::int64_t coinsBefore = _wordGameResult.orininalCoinsAmount;
    const std::int64_t coins = player.Coins() - coinsBefore;
    // With 12 shovels now and 3 paid, the counter starts at 9 and later counts up to 12. If the
    // coins haven't grown, their counter shows the present balance.
    if (_shovelCounter) _shovelCounter->SetValues(player.Shovels() - shovels, 0);
    if (_coinCounter) _coinCounter->SetValues(coins >= 1 ? coinsBefore : player.Coins(), 0);
    CountAt(_shovelsFlyTarget, _shovelCounter, player.Shovels() - shovels, shovels);
    CountAt(_coinsFlyTarget, _coinCounter, coinsBefore, coins);
    SetLocalizedText(_titleText.get(), engine::formatShown(Localized("level.completed", "Level {0} done!"),
                                                           {_wordGameResult.levelConfigId}));
    _fakeShovelValue->setText("x" + std::to_string(shovels));
    // This makes 2.5 seconds.
    constexpr float shownSeconds = 150 / 60.0f;
    _autoHide = engine::glide::call(*this, shownSeconds,
                                    [self = engine::Ref(this)] { AutoHidePopup(self).forget(); });
}

void EndLevelCelebrationPopup::CountAt(const engine::Ref<SKUFlyTargetUI>& target,
                                       const engine::Ref<UITextCounterEffect>& counter, std::int64_t before,
                                       std::int64_t gain) {
    if (!target || !counter) return;
    // The subscription is bound to this showing, so a reopened popup doesn't count twice. Each
    // arrival starts from the same old balance again, so several of them don't add up.
    target->SkuReachedTarget.subscribe(whileShowing(),
                                       [counter, before, gain](SKUFlyTargetUI&, const SkuItem&) {
                                           counter->SetValues(before, static_cast<double>(gain));
                                           counter->Play();
                                       });
}

void EndLevelCelebrationPopup::Skip() {
    const auto* configuration = AM::Find<IConfiguration>();
    const int skippableFrom =
        configuration ? configuration->GetInt("end_level_celebration_skippable_from_level", 10) : 10;
    // A tap counts only while the timer is active, so a second one does nothing. With the default
    // of 10, a player whose last won level is 9 has to wait.
    if (!IsShowing() || !_autoHide.isActive() || AM::Get<Player>().LastLevelWon() < skippableFrom) return;
    _autoHide.kill();
    const auto* game = AM::Find<IGameManager>();
    auto* level = game ? game->WordGame() : nullptr;
    if (auto* screen = level ? level->Find<UIGameplayHUD>() : nullptr) screen->HideHudForCelebrationSkip();
    AutoHidePopup(this).forget();
}

// Static and with a reference of its own, as the popup may be gone when the ad ends. A failed ad
// is only logged, and the popup hides all the same.
engine::Task<void> EndLevelCelebrationPopup::AutoHidePopup(engine::Ref<EndLevelCelebrationPopup> self) {
    auto* ads = AM::Find<IAdsFeature>();
    if (ads && ads->HasAdsData("LevelCompleted")) {
        try {
            co_await ads->ShowInterstitialAsync("LevelCompleted", false);
        } catch (...) {
            engine::logException(engine::Error::current(), "EndLevelCelebrationPopup");
        }
    }
    if (self) self->Hide(false);
}

void EndLevelCelebrationPopup::ShowRewardSequence() {
    Sound::Play(Sound::AudioIndex::game_end_level_v2);
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        popups->Show(PopupID::non_blocking_reward_popup,
                     NonBlockingRewardPopupInData{RewardOf(_wordGameResult), false, _overrideTransforms},
                     {.Name = "non_blocking_reward_popup", .TriggerPlace = "LevelCompleted"});
    }
}

}  // namespace Kestrova::Tillwick::Presentation
