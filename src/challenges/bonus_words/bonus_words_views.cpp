/*
 * Shows the bonus words on a button during the level and in a popup. Both ask for the campaign
 * each time and keep no pointer to it, because collecting a reward can replace it. The button
 * redraws itself when the feature changes and plays its effects on messages. The popup draws the
 * current bar and, while that is full, waits, collects and draws again.
 */
#include "challenges/bonus_words/bonus_words_views.h"

#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "ui/api/audio.h"
#include "ui/api/localization.h"
#include "ui/api/non_blocking_reward.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;
using BonusWord::BonusWordsCampaign;
using BonusWord::BonusWordsFeature;

namespace {

// Null when either the feature or its campaign is missing, so callers have one test to make.
BonusWordsCampaign* Campaign() {
    auto* feature = AM::Find<BonusWordsFeature>();
    return feature ? feature->TryGetCampaign() : nullptr;
}

}  // namespace

// The button --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BonusWordsButtonController) {
    FIELD(_ctaButton);
    FIELD(_coinCounter);
    FIELD(_firstWordFoundEffects);
    FIELD(_tutorialTooltip);
    FIELD(_collectIndicator);
    FIELD(_tooltipCloseButton);
    FIELD(_failedTooltip);
    FIELD(_failedText);
}

void BonusWordsButtonController::created() {
    auto& messenger = Messaging::Messenger::Default();
    messenger.Register<LevelStartedMessage>(*this);
    messenger.Register<LevelCompletedMessage>(*this);
    messenger.Register<BonusWord::BonusWordFoundMessage>(*this);
    messenger.Register<BonusWord::BonusWordFailedMessage>(*this);
    messenger.Register<Presentation::SelectedLettersMessage>(*this);
    if (auto* feature = AM::Find<BonusWordsFeature>())
        feature->Changed.subscribe(life(), [this] { UpdateState(); });
    _ctaButton->onClick.subscribe(life(), [] {
        auto* popups = AM::Find<Marrowtap::IPopupManager>();
        // The popup opens only while a level is in progress.
        if (!popups || !CurrentLevel() || !CurrentLevel()->IsLevelInProgress()) return;
        popups->Show(Marrowtap::PopupID::bonus_words_popup, {},
                     {"bonus_words_popup", false, "BonusWordsButtonController", "icon_clicked"});
    });
    _tooltipCloseButton->onClick.subscribe(life(), [this] { _tutorialTooltip->setActive(false); });
    UpdateState();
}

void BonusWordsButtonController::UpdateState() {
    const BonusWordsCampaign* campaign = Campaign();
    // An expired campaign keeps its button as long as a full bar waits to be collected.
    _ctaButton->node().setActive(
        campaign && (!campaign->IsExpired() || campaign->CurrentProgressBar().CanCollectReward()));
    // Comes after the button has been switched off, so without a campaign it is hidden and the
    // rest is left alone.
    if (!campaign) return;
    _collectIndicator->setActive(campaign->CurrentProgressBar().CanCollectReward());
    // Those of this level.
    const auto found = campaign->CollectedWords().size();
    _coinCounter->setText(std::to_string(found));
    // The parent is switched, so whatever surrounds the number disappears with it at zero.
    _coinCounter->node().parent()->setActive(found > 0);
}

void BonusWordsButtonController::SetVisible(bool visible) {
    UpdateState();
    // The refresh above runs on every call, the animation only on a change. The flag starts as
    // true, so the first level start doesn't animate.
    if (std::exchange(_visible, visible) == visible) return;
    constexpr float seconds = 0.44f;
    glide::scale(_ctaButton->node(), visible ? 1.0f : 0.0f, seconds)
        .ease(visible ? engine::Ease::OutBack : engine::Ease::InBack);
}

void BonusWordsButtonController::Receive(const BonusWord::BonusWordFoundMessage& message) {
    UpdateState();
    glide::punchScale(_ctaButton->node(), {0.2f, 0.2f, 0}, 0.4f, 4).delay(0.6f);
    if (CurrentLevel()) CurrentLevel()->Strip().ShowBonusWordFoundEffect();
    if (message.FirstWordFound) ShowFirstWordEffects();

    auto& player = AM::Get<Player>();
    const auto* manager = AM::Find<IGameManager>();
    const bool isReady =
        !(manager && manager->IsDailyChaseActive()) || (player.DidUserWatchTutorial("first_word_tutorial") &&
                                                        player.DidUserWatchTutorial("second_word_tutorial"));
    // While the daily chase is active, the two word tutorials must have been watched first.
    // Otherwise this leaves without marking anything, and a later bonus word tries again.
    if (!isReady || player.DidUserWatchTutorial("bonus_words_tutorial")) return;
    // The two tooltips must not show together. The failed one is hidden by hand, since its stopped
    // sequence may not get to do it.
    _failing.kill();
    _failedTooltip->node().setActive(false);
    _tutorialTooltip->setActive(true);
    constexpr double longest = 6;
    // The latest end; the close button or the next selected letters can hide it sooner.
    delayedCall(longest, [this] { _tutorialTooltip->setActive(false); });
    // Marked when shown, not when closed, so leaving the level early doesn't bring it back.
    player.SetTutorialWatched("bonus_words_tutorial", true);
}

void BonusWordsButtonController::Receive(const Presentation::SelectedLettersMessage& message) {
    // A message that the letters are gone leaves the tooltip as it is.
    if (message.IsShown) _tutorialTooltip->setActive(false);
}

void BonusWordsButtonController::ShowFirstWordEffects() {
    for (const auto& effect : _firstWordFoundEffects) {
        if (!effect) continue;
        constexpr float change = 0.2f, stay = 1;
        effect->setActive(true);
        effect->setLocalScale({0, 0, 1});
        engine::Sequence show = glide::sequence();
        show.append(glide::scale(*effect, 1, change)).appendWait(stay);
        // Runs after 0.2 + 1 + 0.2 = 1.4 seconds, when the node may be gone. The lambda therefore
        // holds its own reference and tests it again.
        show.append(glide::scale(*effect, 0, change)).append([effect] {
            if (effect) effect->setActive(false);
        });
    }
}

void BonusWordsButtonController::Receive(const BonusWord::BonusWordFailedMessage& message) {
    // Counts characters, because the size of a std::string is in bytes and would be too high for
    // accented letters in UTF-8.
    _failedText->setText(
        engine::formatShown(Localized("bonus_words.no_more", "No more bonus words of {0} letters"),
                            {engine::countCharacters(message.Word)}));
    _failedTooltip->node().setActive(true);
    // Starts transparent, so that the fade below begins from nothing even if an earlier one was
    // cut off halfway.
    _failedTooltip->setAlpha(0);
    constexpr float change = 0.2f, stay = 1.33f;
    // The next one begins anew.
    _failing.kill();
    engine::Sequence show = glide::sequence();
    show.append(glide::fade(*_failedTooltip, 1, change))
        .appendWait(stay)
        .append(glide::fade(*_failedTooltip, 0, change));
    show.onComplete([tooltip = _failedTooltip] {
        if (tooltip) tooltip->node().setActive(false);
    });
    // Kept so that the next failure or the tutorial can stop it. Otherwise an old sequence, 1.73
    // seconds long, would hide a tooltip that has just appeared.
    _failing = show;
}

// The popup ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BonusWordsPopup) {
    FIELD(_wordsText);
    FIELD(_progressText);
    FIELD(_progressBar);
    FIELD(_oneSku);
    FIELD(_prizeTooltip);
    FIELD(_openTooltipButton);
}

void BonusWordsPopup::created() {
    GenericPopup::created();
    _openTooltipButton->onClick.subscribe(life(), [this] { _prizeTooltip->ShowTooltip(true); });
}

void BonusWordsPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const BonusWordsCampaign* campaign = Campaign();
    // The base has already begun to show the popup; without a campaign its texts stay as they
    // were.
    if (!campaign) return;
    std::string words;
    for (const std::string& word : campaign->CollectedWords()) {
        // The invariant culture gives the same capitals whatever the player's language; Turkish
        // rules would turn i into a dotted capital.
        words += (words.empty() ? "" : "   ") + engine::Culture::invariant().toUpper(word);
    }
    _wordsText->setText(words);
    ShowBar();
}

void BonusWordsPopup::ShowBar() {
    const BonusWordsCampaign* campaign = Campaign();
    if (!campaign) return;
    const auto& bar = campaign->CurrentProgressBar();
    const auto progress = bar.Progress();
    constexpr float least = 0.06f;
    // An empty bar still shows a sliver: 0 of 5 gives 0.06, while 1 of 5 gives its true 0.2.
    _progressBar->setValue(std::max(least, progress.Normalized()));
    _progressText->setText(progress.ToString());
    const SkuItem reward = bar.Reward().FirstOrDefault();
    // An empty reward also falls on this side, so the tooltip button stays hidden for it. The null
    // test below then keeps the item view from being set.
    const bool isOne = bar.Reward().Count() < 2;
    _oneSku->node().setActive(isOne);
    if (!reward.IsNull()) _oneSku->SetFromSkuAssets(reward.Sku, static_cast<int>(reward.Amount));
    _openTooltipButton->node().setActive(!isOne);
    if (!isOne) _prizeTooltip->UpdateView(bar.Reward());
    // Ends the chain of draw, wait and collect. With 12 words and bars of 5 it pays twice and
    // stops at 2.
    if (!bar.CanCollectReward()) return;
    constexpr float untilPaid = 1;
    // The wait lets the full bar be seen. If the booking fails, the bar is still full and the next
    // round tries again.
    glide::call(*this, untilPaid, [this] {
        // The popup may have been closed during the wait, and OnHideButton has then collected
        // already.
        if (!IsShowing()) return;
        Collect();
        ShowBar();
    });
}

void BonusWordsPopup::Collect() {
    auto* feature = AM::Find<BonusWordsFeature>();
    BonusWordsCampaign* campaign = Campaign();
    if (!campaign) return;
    // The feature needs no test of its own, as a campaign is found only through it.
    const auto reward =
        campaign->TryCollectReward(feature->CreateFunnel("BonusWordsPopup", "auto_collect_reward"));
    // Nothing was paid, so there is neither a sound nor a flight.
    if (!reward) return;
    Sound::Play(Sound::AudioIndex::reward);
    Presentation::NonBlockingRewardPopupInData flight{*reward};
    // The item view is used for the flight only while the popup shows; on closing, the reward goes
    // without it.
    if (IsShowing()) {
        for (const SkuItem item : *reward) flight.OverrideTransforms.push_back({item.Sku, &_oneSku->node()});
    }
    AM::Get<Marrowtap::IPopupManager>().Show(Marrowtap::PopupID::non_blocking_reward_popup, std::move(flight),
                                             {"non_blocking_reward_popup", false, "BonusWordsPopup"});
}

// Collects at once, so closing during the wait doesn't cost the reward. That is one bar at most; a
// further full one stays for later. The first test makes a second press harmless.
void BonusWordsPopup::OnHideButton() {
    if (!IsShowing()) return;
    Hide(true);
    Collect();
}

}  // namespace Kestrova::Tillwick
