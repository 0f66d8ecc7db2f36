/*
 * Shows a caught gift in two places: a button in the level that counts down its time, and a popup
 * that opens it. The plugin calls Catch, which switches the button on, lets the bubble fly to it
 * and may teach the player; a press leads to the popup. Neither keeps the gift: both ask the
 * feature afresh, and WayToOpen decides what a tap costs. Coins, a video or waiting end in
 * OpenGift, while a purchase goes through BuyHardAsync.
 */
#include "gifts/bubble/bubble_gift_screens.h"

#include "ads/api/ads_feature.h"
#include "core/api/analytics_event.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "store/screens/purchase_popup.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

using engine::TimeSpan;

namespace {

// Shared by the check in WayToOpen and the showing in Watch, which must ask for the same
// placement.
constexpr const char* videoPlacement = "bubble_gift";

// Holds other things up until the player has read it.
class BubbleGiftTutorialAction final : public PlacementAction {
public:
    explicit BubbleGiftTutorialAction(BubbleGiftButtonView& view)
        : PlacementAction(nullptr, nullptr), _view(&view) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override {
        // Run is static and gets its own Ref, so the coroutine doesn't touch this action after a
        // wait.
        return Run(_view, std::move(token));
    }

private:
    static engine::Task<void> Run(engine::Ref<BubbleGiftButtonView> view, engine::CancelToken token) {
        if (!view || !view->isActive()) co_return;
        view->ShowTutorial();
        // Looks again every 100 ms until the player closes the lesson, the level ends or the view
        // is gone. The view is tested each time because it may vanish during the wait.
        while (view && view->IsTutorialShown() && IsLevelPlayed())
            co_await engine::delay(TimeSpan::fromMilliseconds(100), token);
        if (view) view->CloseTutorial();
    }
    // After its last word, nobody can close the lesson any more.
    static bool IsLevelPlayed() {
        auto* manager = AM::Find<IGameManager>();
        return manager && manager->WordGame() && manager->WordGame()->IsLevelInProgress();
    }

    engine::Ref<BubbleGiftButtonView> _view;
};

}  // namespace

// In a level --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BubbleGiftButtonView) {
    FIELD(_flyEffect);
    FIELD(_tutorial);
    FIELD(_tutorialButton);
}

void BubbleGiftButtonView::created() {
    FeatureButtonView::created();
    _tutorialButton->onClick.subscribe(life(), [this] { CloseTutorial(); });
}

void BubbleGiftButtonView::PlayFlyObject(engine::Node& from, std::function<void()> arrived) {
    // Set before Play, and replaces the callback of an earlier flight. The Ref covers a view that
    // is destroyed while the bubble is still in the air.
    _flyEffect->OnCompleteAction() = [self = engine::Ref(this), arrived = std::move(arrived)] {
        if (!self) return;
        engine::glide::punchScale(self->node(), {0.25f, 0.25f, 0}, 0.35f);
        arrived();
    };
    // The cell's own bubble goes at once: its place is what counts.
    _flyEffect->node().setPosition(from.position());
    _flyEffect->Play();
}

void BubbleGiftButtonView::ShowTutorial() {
    SetTutorialView();
    _tutorial->setActive(true);
}

void BubbleGiftButtonView::CloseTutorial() {
    // Both the button and the end of the tutorial action come here; the second call returns, so
    // the normal view is set once for each lesson.
    if (!_tutorial->isSelfActive()) return;
    _tutorial->setActive(false);
    SetNormalView();
}

ENGINE_DESCRIBE(BubbleGiftButtonController) {}

void BubbleGiftButtonController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Open(); });
}

void BubbleGiftButtonController::UpdateState() {
    const bool isCaught = IsFeatureEnabled() && Feature()->IsButterflyCollected();
    View()->SetEnabled(isCaught);
    if (!isCaught) return;
    const TimeSpan left = Feature()->GetRewardTimeLeft();
    // Zero already counts as ready, the same bound as in WayToOpen, so that button and popup
    // agree. With 90 seconds left the timer shows; at 0 or -5 it says "Open!".
    const bool isReady = left <= TimeSpan::zero();
    View()->SetText(isReady ? Localized("bubble_reward.collect", "Open!")
                            : AppTools::GetLocalizedTimerString(left));
    View()->SetNotificationBadgeActive(isReady);
}

void BubbleGiftButtonController::Catch(engine::Node& bubble, bool mayTeach) {
    // Switches the button on before the bubble arrives. This needs SetButterflyCollected to have
    // run, which the plugin does in OnMove; otherwise the button would be disabled here.
    UpdateState();
    View()->PlayFlyObject(bubble, [self = engine::Ref(this), mayTeach] {
        if (self && mayTeach) self->Teach();
    });
}

void BubbleGiftButtonController::Teach() {
    constexpr const char* name = "BubbleGift";
    auto& player = AM::Get<Player>();
    auto* placements = AM::Find<PlacementCollection>();
    // Without placements nothing is marked as watched, so a later catch can still teach.
    if (player.DidUserWatchTutorial(name) || !placements) return;
    for (const char* event : {"tutorial_started", "tutorial_ended"})
        Event(event).AddParameter("type", "bubble_gift").Send();
    // Marked before the lesson runs, so one that is cut short doesn't come again.
    player.SetUserWatchedTutorial(name);
    placements->Invoke(std::make_shared<BubbleGiftTutorialAction>(*View()));
}

void BubbleGiftButtonController::Open() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups || !IsFeatureEnabled() || !Feature()->TryGetCurrentBubbleGift()) return;
    popups->Show(PopupID::bubble_gift, BubbleGiftPopupInData{{}, ScreenSource::Game},
                 {.Name = "bubble_gift",
                  .TriggerPlace = "BubbleGiftPopup::BubbleGiftButton",
                  .Trigger = "icon_clicked"});
}

// The gift ----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BubbleGiftPopup) {
    FIELD(_openNowButton);
    FIELD(_locker);
    FIELD(_timerLayout);
    FIELD(_ready);
    FIELD(_videoPanel);
    FIELD(_coinPanel);
    FIELD(_box);
    FIELD(_tapText);
    FIELD(_timerText);
    FIELD(_coinText);
    FIELD(_openNowText);
    FIELD(_reward);
}

void BubbleGiftPopup::OnShowing(const BubbleGiftPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto* feature = AM::Find<BubbleGiftFeature>();
    if (!feature || !feature->TryGetCurrentBubbleGift() || !feature->IsButterflyCollected())
        return Hide(true), void();
    // Undoes what ShowReward left behind when the same popup is shown for another gift.
    _isOpen = false;
    _closeButton->node().setActive(true);
    _openNowButton->node().setActive(true);
    _locker->node().setActive(false);
    _reward->Show({});
    _tapText->setActive(false);
    _box->setLocalScale({1, 1, 1});
    _openNowButton->onClick.subscribe(whileShowing(), [this] { OpenRewardNow(); });
    _locker->onClick.subscribe(whileShowing(), [this] {
        // The text appears only when the reward has flown out, so earlier taps don't close the
        // popup.
        if (_tapText->isSelfActive()) Hide(false);
    });
    UpdateEverySecond();
}

// Once the time is over the gift is free, whatever its type. Before that, coins are the fallback:
// a VideoReward gift with no video ready, or a HardCurrency gift with no payment option, costs its
// OpenPrice in coins. A missing gift also gives Free, so callers check for one themselves.
BubbleGiftPopup::Way BubbleGiftPopup::WayToOpen() const {
    auto& feature = AM::Get<BubbleGiftFeature>();
    const BubbleGiftItem* gift = feature.TryGetCurrentBubbleGift();
    if (!gift || feature.GetRewardTimeLeft() <= TimeSpan::zero()) return Way::Free;
    if (gift->OpenType == BubbleGiftOpenType::HardCurrency && feature.GetPaymentOption()) return Way::Money;
    const auto* ads = AM::Find<IAdsFeature>();
    const bool hasVideo = ads && ads->CanShowRewardedVideo(videoPlacement);
    return gift->OpenType == BubbleGiftOpenType::VideoReward && hasVideo ? Way::Video : Way::Coins;
}

void BubbleGiftPopup::UpdateEverySecond() {
    auto& feature = AM::Get<BubbleGiftFeature>();
    const BubbleGiftItem* gift = feature.TryGetCurrentBubbleGift();
    // After opening, the feature may already hold the next gift; without this test its timer and
    // price would appear over the reward.
    if (_isOpen || !gift) return;
    const Way way = WayToOpen();
    _timerLayout->setActive(way != Way::Free);
    _ready->setActive(way == Way::Free);
    _timerText->setText(AppTools::GetLocalizedTimerString(feature.GetRewardTimeLeft()));
    _videoPanel->setActive(way == Way::Video);
    _coinPanel->setActive(way == Way::Coins);
    _coinText->setText(std::to_string(gift->OpenPrice));
    _openNowText->node().setActive(way == Way::Free || way == Way::Money);
    // The payment option may be dereferenced here because WayToOpen answers Money only when there
    // is one.
    SetLocalizedText(
        _openNowText.get(),
        way == Way::Money
            ? engine::formatShown(Localized("bubble_reward.popup.open_now_currency", "Open Now {0}"),
                                  {feature.GetPaymentOption()->PriceString()})
            : Localized("bubble_reward.popup.open_now", "Open Now"));
}

void BubbleGiftPopup::OpenRewardNow() {
    auto& feature = AM::Get<BubbleGiftFeature>();
    const BubbleGiftItem* gift = feature.TryGetCurrentBubbleGift();
    if (_isOpen || !gift) return;
    // Decided anew at the tap and not read from the labels. If the price was on show but the time
    // has just run out, the gift opens for free.
    switch (WayToOpen()) {
        case Way::Free:
            return Grant("bubbleGiftFree");
        case Way::Coins:
            return Grant("bubbleGiftSoft", gift->OpenPrice);
        case Way::Video:
            return Watch(this).forget();
        case Way::Money:
            // The store hands it out, and shows it.
            return BuyFrom(*this, [&feature] { return feature.BuyHardAsync(); });
    }
}

// Takes a Ref because the popup may be closed or destroyed while the video plays; it is tested
// again after the wait.
engine::Task<void> BubbleGiftPopup::Watch(engine::Ref<BubbleGiftPopup> self) {
    const bool isEarned =
        co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(videoPlacement, "BubbleGiftPopup");
    constexpr const char* sender = "bubbleGiftVideo";
    if (!isEarned) co_return;
    if (self && self->IsShowing()) co_return self->Grant(sender);
    // What the video has earned isn't lost with the window.
    const auto funnel = std::make_shared<Tracking::Funnel>();
    if (const auto reward = AM::Get<BubbleGiftFeature>().OpenGift(sender, 0, funnel))
        FlyReward(*reward, {.Funnel = funnel});
}

void BubbleGiftPopup::Grant(const std::string& sender, std::int64_t coins) {
    if (_isOpen) return;
    const auto reward =
        AM::Get<BubbleGiftFeature>().OpenGift(sender, coins, std::make_shared<Tracking::Funnel>());
    // With no reward, as when the coins don't suffice, the popup stays as it was and can be tried
    // again.
    if (reward) ShowReward(*reward);
}

// From here on only a tap leads out, when everything has been seen.
void BubbleGiftPopup::ShowReward(const SkuBundle& reward) {
    // An empty bundle is only logged; the popup still goes on to its opened state.
    if (reward.IsEmpty())
        engine::logWarning("The assigned bubble reward bundle - " + reward.ToString() + " - is empty.");
    // From now on UpdateEverySecond, OpenRewardNow and Grant return at once, so a second tap can't
    // open the next gift.
    _isOpen = true;
    _closeButton->node().setActive(false);
    _openNowButton->node().setActive(false);
    _timerLayout->setActive(false);
    _ready->setActive(false);
    _locker->node().setActive(true);
    engine::glide::punchScale(*_box, {0.2f, 0.2f, 0}, 0.4f);
    // Showing the text is also the signal that lets the locker's tap close the popup.
    _reward->FlyOut(reward, [this] { _tapText->setActive(true); });
}

}  // namespace Kestrova::Tillwick::Presentation
