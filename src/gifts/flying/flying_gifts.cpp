/*
 * Picks a gift for the level, brings it as a balloon or a window, and books and shows what it
 * earns. RunFlyingGift asks the sources in turn; the first that returns a setup becomes
 * _currentController, and a routine in _timerCoroutine flies the balloon or waits to open the
 * window. The gift controllers decide on offer, time and payout, while the view just moves the
 * balloon. End stops the routine, clears the current gift and resets the view; a tap, a completed
 * board and a closed window all go through it.
 */
#include "gifts/flying/flying_gifts.h"

#include <cmath>

#include "ads/api/ads_feature.h"
#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/current_level.h"
#include "gifts/flying/gift_popups.h"
#include "host/api/am.h"
#include "host/api/application.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "hud/boosters/hint_controller.h"
#include "level/word_game.h"
#include "puzzle/api/level_plugins.h"
#include "ui/api/give_reward.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

namespace {

// Which kind of gift comes first the next time: 1 for installing an app.
constexpr const char* priorityKey = "FlyingGiftPriority";

DateTime In(int seconds) {
    return engine::utcNow() + TimeSpan::fromSeconds(seconds);
}

}  // namespace

std::optional<int> RunningConfigId() {
    const auto* level = CurrentLevel();
    return level && level->Game() ? std::optional(GetConfigId(*level->Game())) : std::nullopt;
}

// For a video -------------------------------------------------------------------------------------------------------

std::optional<IFlyingGiftController::Setup> VideoGiftController::Take(
    const std::optional<InGameRVGiftFeature::Offer>& offer, bool asPopup) {
    if (!offer) return std::nullopt;
    // Reward and id change together, and just when there is an offer. After a refusal the values
    // of the previous offer are still here.
    _reward = offer->Reward.rw.Filtered();
    _eventId = engine::newId32();
    return Setup{static_cast<int>(offer->Item->DelaySeconds), static_cast<int>(offer->Item->DurationSeconds),
                 asPopup};
}

void VideoGiftController::SendClicked(const FunnelPtr& funnel) const {
    Send("ingame_rv_gift_clicked", funnel, _feature.LevelTimerFinish() - engine::utcNow());
}

void VideoGiftController::Send(const char* name, const FunnelPtr& funnel,
                               std::optional<TimeSpan> timeLeft) const {
    const bool isHighCpm = Type() == FlyGiftType::Double;
    auto event = Event(name);
    event.AddFunnel(funnel).AddParameter("event_id", _eventId).AddParameter("is_high_cpm", isHighCpm);
    event.AddParameter("value", _feature.VideoValue()).AddParameter("time_left", timeLeft);
    // For the other types the parameter is left out, not sent as false.
    if (isHighCpm) event.AddParameter("is_popup", true);
    event.AddParameter("level_config_id", RunningConfigId()).Send();
}

void VideoGiftController::Watch(const std::string& source) {
    const auto funnel = _feature.CreateFunnel(source, "watch_button");
    const auto* ads = AM::Find<IAdsFeature>();
    if (ads && ads->CanShowRewardedVideo(InGameRVGiftFeature::Placement)) {
        // The routine gets its own shared pointer, so the controller lives until the video has
        // ended, even if its owner has let go of it.
        WatchVideo(shared_from_this(), funnel).forget();
    } else if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        popups->ShowAdsNotReadyPopup();
    }
}

engine::Task<void> VideoGiftController::WatchVideo(std::shared_ptr<VideoGiftController> self,
                                                   FunnelPtr funnel) {
    // Copied before the wait, since a new offer may replace _reward while the video runs. It is
    // put back afterwards because Earned books what Reward() returns.
    const SkuBundle reward = self->_reward;
    if (!co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(InGameRVGiftFeature::Placement,
                                                                self->_feature.Tag(), reward))
        co_return;
    self->_reward = reward;
    // Booking comes first. The reward flies just for a Paid result; any other result ends here
    // without a show.
    if (self->Earned(self->_feature.SendIconClicked()) == Payout::Paid) FlyReward(reward, {.Funnel = funnel});
}

// With 40 seconds left on the stored finish and a duration of 30, the balloon keeps the 40. If the
// stored finish has passed, it gets the 30 from now. The result is stored again for the next
// balloon.
DateTime InGameRVGiftController::GetFinishTime(int duration) {
    const DateTime running = _feature.LevelTimerFinish(),
                   finish = running > engine::utcNow() ? running : In(duration);
    _feature.SetLevelTimerFinish(finish);
    return finish;
}

void InGameRVGiftController::ItemShown() {
    _feature.GiftItemShown();
    VideoGiftController::ItemShown();
}

void InGameRVGiftController::ItemSkipped() {
    // The earliest possible time counts as passed, so the next GetFinishTime starts a full
    // duration.
    _feature.SetLevelTimerFinish(DateTime::min());
    _feature.SetAdsSkipTime();
}

void InGameRVGiftController::GiftButtonClickHandler() {
    SendClicked(nullptr);
    Watch(_feature.Tag());
}

Payout InGameRVGiftController::Earned(const FunnelPtr& funnel) {
    const Payout payout = _feature.SetGiftReceived(Reward(), funnel);
    _feature.SetBalloonHideTime();
    return payout;
}

std::optional<IFlyingGiftController::Setup> InGameRvPopupController::TryGetSetup() {
    return Take(_feature.TryGetPopupItem(!IsInLevel()), true);
}

DateTime InGameRvPopupController::GetFinishTime(int duration) {
    const DateTime running = _feature.LevelTimerFinish();
    return running > engine::utcNow() ? running : In(duration);
}

void InGameRvPopupController::GiftButtonClickHandler() {
    const auto funnel = _feature.CreateFunnel(_feature.Tag(), "watch_button");
    Watch(_feature.Tag());
    SendClicked(funnel);
}

Payout InGameRvPopupController::Earned(const FunnelPtr& funnel) {
    const Payout payout = _feature.SetGiftReceivedX2(Reward(), funnel);
    _feature.SetPopupHideTime();
    return payout;
}

// For another app ---------------------------------------------------------------------------------------------------

std::optional<IFlyingGiftController::Setup> InGameInstallGiftController::TryGetSetup() {
    _campaign = _feature.TryGetCampaign();
    const auto* run = AM::Find<App::SessionInfo::IApplicationSessionInfo>();
    // The campaign judges by the seconds of this session, so it needs the session info as well.
    // _campaign is already set when this refuses, so a pointer there doesn't mean that a gift was
    // offered.
    if (!_campaign || !run || !_campaign->IsAble(run->SessionTimer().totalSeconds())) return std::nullopt;
    // AsPopup stays false: this gift comes as a balloon, too.
    return Setup{_campaign->Config().adls, _campaign->Config().adrs};
}

DateTime InGameInstallGiftController::GetFinishTime(int duration) {
    // Starts afresh for each balloon and leaves the stored finish of the video balloon alone.
    return In(duration);
}

void InGameInstallGiftController::GiftButtonClickHandler() {
    if (auto* placements = AM::Find<PlacementCollection>()) {
        // Taking this gift just opens its window. The reward is booked later, in that window or
        // when the app is loaded.
        placements->InvokeImmediate(std::make_shared<InstallForRewardPopupAction>(
            *_campaign, nullptr, _feature.CreateFunnel("WordGame", "button_clicked")));
    }
}

// The balloon -------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(InGameRVGiftView) {
    FIELD(_mainAnimator);
    FIELD(_root);
    FIELD(_flyObject);
    FIELD(_startRect);
    FIELD(_targetRect);
    FIELD(_button);
    FIELD(_timerText);
    FIELD(_rvGiftIcon);
    FIELD(_installGiftIcon);
    FIELD(_doubleGiftIcon);
    FIELD(_waveHeight);
    FIELD(_speed);
}

void InGameRVGiftView::SetTimerText(const std::string& text) {
    _timerText->setText(text);
    // The parent goes with the text, so an empty timer hides what surrounds it as well.
    _timerText->node().parent()->setActive(!text.empty());
}

void InGameRVGiftView::SetGiftType(FlyGiftType type) {
    _rvGiftIcon->setActive(type == FlyGiftType::RV);
    _installGiftIcon->setActive(type == FlyGiftType::Install);
    _doubleGiftIcon->setActive(type == FlyGiftType::Double);
}

void InGameRVGiftView::MoveInWave(float duration) {
    // Two flights at once would both set the position of the same object.
    _flight.kill();
    Fly(duration, false);
}

// Flies one leg. When the way out completes, it calls itself for the way back, and when that
// completes the balloon counts as gone. With a duration of 20 it is on screen for 40 seconds.
void InGameRVGiftView::Fly(float duration, bool isBack) {
    _isGiftOnScreen = true;
    const engine::Vec3 start = _startRect->localPosition(), target = _targetRect->localPosition();
    const auto step = [this, from = isBack ? target : start, to = isBack ? start : target](float progress) {
        // The wave follows the clock and not the progress, so its pace doesn't depend on the
        // duration and the height doesn't jump at the turn. With the default height of 200 and
        // speed of 0.5, it swings 200 up and down, and one full swing takes 2 pi / 0.5, about 12.6
        // seconds.
        const double time = engine::Session::current().clock().time();
        const float wave = _waveHeight * static_cast<float>(std::sin(time * _speed));
        _flyObject->setLocalPosition(engine::lerp(from, to, progress) + engine::Vec3{0, wave, 0});
    };
    // Sets the first position at once, before the tween makes its first step.
    step(0);
    _flight = engine::glide::value<float>(
                  *this, [] { return 0.0f; }, step, 1, duration)
                  .ease(engine::Ease::Linear);
    _flight.onComplete(
        [this, duration, isBack] { isBack ? void(_isGiftOnScreen = false) : Fly(duration, true); });
}

void InGameRVGiftView::ResetView() {
    _flight.kill();
    _isGiftOnScreen = false;
    _flyObject->setLocalPosition(_startRect->localPosition());
    // Comes before the root is switched off: if the animator sits below the root, its node would
    // be inactive afterwards and the clip would be left out.
    if (_mainAnimator->node().isActive()) _mainAnimator->play("idle");
    _root->setActive(false);
}

// Levels ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(InGameFlyingGiftController) {}

void InGameFlyingGiftController::created() {
    // The balloon and the window share one feature, and with it the stored finish and the hide
    // times.
    _balloonController = std::make_shared<InGameRVGiftController>(AM::Get<InGameRVGiftFeature>());
    _popupController = std::make_shared<InGameRvPopupController>(AM::Get<InGameRVGiftFeature>());
    _installController = std::make_shared<InGameInstallGiftController>(AM::Get<InGameInstallGiftFeature>());
    auto& messenger = Messaging::Messenger::Default();
    messenger.Register<BoardCompletedMessage>(*this);
    messenger.Register<LevelQuitMessage>(*this);
    life().add(messenger.Register<RvGiftX2PopupClosedMessage>([this](const RvGiftX2PopupClosedMessage&) {
        // Once a window has closed, update offers no other until RunFlyingGift is called again.
        _started = false;
        End();
    }));
    ViewController::created();
}

void InGameFlyingGiftController::OnViewLoaded() {
    View()->ResetView();
    View()->Button().onClick.subscribe(life(), [this] { TakeGift(); });
}

void InGameFlyingGiftController::enabled() {
    _started = false;
    // End resets the view, so it has to wait for one. If the view loads later, OnViewLoaded does
    // the reset.
    if (View()) End();
}

void InGameFlyingGiftController::RunFlyingGift() {
    if (!View()) return;
    End();
    // Set even if no source has a gift now, so that update can still bring the window later.
    _started = true;
    _timer = 0;
    // With 1 stored the order is install, window, balloon; otherwise it is window, balloon,
    // install. In the first case installFirst also ends the search below, because the install gift
    // has already refused.
    const bool installFirst = engine::Preferences::current().getInt(priorityKey) == 1;
    if (installFirst && TryBegin(_installController)) return;
    if (TryBegin(_popupController) || TryBegin(_balloonController) || installFirst) return;
    TryBegin(_installController);
}

bool InGameFlyingGiftController::TryBegin(const FlyingGiftPtr& gift) {
    const auto setup = gift->TryGetSetup();
    if (!setup) return false;
    _currentController = gift;
    // Stores the other kind for the next run: 0 after an install gift, 1 after either video gift.
    // A source that refused has returned above and changes nothing.
    engine::Preferences::current().setInt(priorityKey, gift == _installController ? 0 : 1);
    View()->SetTimerText("");
    View()->SetGiftType(gift->Type());
    stopRoutine(_timerCoroutine);
    _timerCoroutine = startRoutine(setup->AsPopup ? OpenWhenIdle(gift, *setup) : Fly(gift, *setup));
    return true;
}

// Later in the level a window may come, when nothing else is under way.
void InGameFlyingGiftController::update() {
    // The current gift bars this while it waits, flies or shows its window. After a missed balloon
    // it is null and _started is still true, so the window gets its chance.
    if (!_started || _currentController) return;
    _timer += engine::Session::current().clock().deltaTime();
    if (_timer < 1) return;
    _timer = 0;
    TryBegin(_popupController);
}

engine::Routine InGameFlyingGiftController::Fly(FlyingGiftPtr gift, IFlyingGiftController::Setup setup) {
    co_await engine::waitSeconds(setup.Delay);
    View()->SetActive(true);
    View()->MoveInWave(static_cast<float>(setup.Duration));
    const DateTime finish = gift->GetFinishTime(setup.Duration);
    gift->ItemShown();
    // Goes on until both the time and the flight are over. With a fresh duration of 30 the text
    // empties after 30 seconds, while the balloon is still on its way back until 60. A finish
    // taken over from an earlier balloon may also outlast the flight.
    while (finish > engine::utcNow() || View()->IsGiftOnScreen()) {
        const TimeSpan left = finish - engine::utcNow();
        View()->SetTimerText(left > TimeSpan::zero() ? AppTools::GetLocalizedTimerString(left) : "");
        co_await engine::waitSeconds(1);
    }
    // Booked for an install balloon, too, whose own ItemSkipped does nothing.
    AM::Get<InGameRVGiftFeature>().SetBalloonHideTime();
    gift->ItemSkipped();
    // Does the clearing itself, as End would stop this very routine. _isTaken needs no reset,
    // because a tap would have stopped the routine before it got here.
    _timerCoroutine = {};
    _currentController = nullptr;
    View()->ResetView();
}

engine::Routine InGameFlyingGiftController::OpenWhenIdle(FlyingGiftPtr gift,
                                                         IFlyingGiftController::Setup setup) {
    co_await engine::waitSeconds(setup.Delay);
    // This can last for the rest of the level. A completed board ends the wait through End.
    co_await engine::waitUntil([this] { return IsPlayerIdle(); });
    auto& feature = AM::Get<InGameRVGiftFeature>();
    // It stays the current one until the window has closed.
    AM::Get<PlacementCollection>().InvokeImmediate(
        std::make_shared<RvGiftX2PopupAction>(std::move(gift), feature.CreateFunnel("WordGame", "RVGift")));
}

// The player is idle in a running level with no window or placement under way, no letters being
// selected, no hint in use and the last touch more than 2 seconds ago. A missing popup manager or
// placement collection counts as busy, but a missing hint controller or touch tracker is no
// obstacle.
bool InGameFlyingGiftController::IsPlayerIdle() const {
    constexpr double pause = 2;
    const auto* level = CurrentLevel();
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const auto* placements = AM::Find<PlacementCollection>();
    if (!level || !level->IsLevelInProgress() || !popups || popups->HasActivePopups() || !placements ||
        placements->IsBusy())
        return false;
    const auto* hints = level->Find<Crossloom::HintController>();
    const auto* touches = level->Find<TillwickShared::Game::TouchTimeTracker>();
    const double now = engine::Session::current().clock().time();
    return level->Wheel().CurrentState() != LetterWheel::State::Selecting &&
           !(hints && hints->IfHintUsing()) && (!touches || now - touches->LastTouchTime > pause);
}

void InGameFlyingGiftController::TakeGift() {
    if (!_currentController || _isTaken) return;
    // Bars a second tap while the burst is playing; End lifts it.
    _isTaken = true;
    const auto take = [this] {
        // Kept here because End clears _currentController. The handler runs after the balloon has
        // been reset, so a window it opens doesn't share the screen with it.
        const FlyingGiftPtr gift = _currentController;
        End();
        if (gift) gift->GiftButtonClickHandler();
    };
    const engine::Animator* animator = View()->MainAnimator();
    const engine::AnimationClip* burst = animator ? animator->findClip("explode") : nullptr;
    if (!burst) return take();
    View()->MainAnimator()->play("explode");
    // The flight's routine must not run out during the burst, or it would book the gift as
    // skipped. Its handle then holds the delayed call, so End can cancel that as well.
    stopRoutine(_timerCoroutine);
    _timerCoroutine = delayedCall(burst->length, take);
}

// Nothing flies any more.
void InGameFlyingGiftController::End() {
    stopRoutine(_timerCoroutine);
    _timerCoroutine = {};
    _currentController = nullptr;
    _isTaken = false;
    View()->ResetView();
}

void InGameFlyingGiftController::Receive(const BoardCompletedMessage&) {
    const FlyingGiftPtr gift = _currentController;
    // Has to be asked before End, which resets the view and with it this flag. The gift is kept
    // above for the same reason.
    if (View()->IsGiftOnScreen()) AM::Get<InGameRVGiftFeature>().SetBalloonHideTime();
    _started = false;
    End();
    if (gift) gift->BoardCompleteHandler();
}

void InGameFlyingGiftController::Receive(const LevelQuitMessage&) {
    // Just notes the time. The stored finish stays, so a later balloon can go on with what is left
    // of it.
    if (View()->IsGiftOnScreen()) AM::Get<InGameRVGiftFeature>().SetBalloonHideTime();
}

}  // namespace Kestrova::Tillwick::Presentation
