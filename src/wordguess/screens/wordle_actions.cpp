/*
 * Links the board, the calendar and the farm's button through placements and queued popup actions.
 * A press of the button invokes a placement by name; the listener registered under that name
 * queues the matching action, and what the popup returns on closing decides what is scheduled
 * after it. The board can lead to the calendar and the calendar back to the board, with placement
 * and funnel handed on each time. The button derives its look from the state of both features, and
 * its press handler works out the same cases again instead of reading the view.
 */
#include "wordguess/screens/wordle_actions.h"

#include "ads/api/ads_feature.h"
#include "ads/api/no_ads.h"
#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "ui/api/actions.h"
#include "ui/api/early_tap.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "wordguess/screens/wordle_calendar_popup.h"
#include "wordguess/screens/wordle_popup.h"

namespace Kestrova::Tillwick {

namespace {

constexpr int wordlePriority = 1000;

class AfterWordleAdAction final : public PlacementAction {
public:
    using PlacementAction::PlacementAction;
    // Whether an ad is due is asked when the action's turn comes, not when it is scheduled.
    // Without an ads feature, or with nothing due, a finished task is returned at once.
    engine::Task<void> InvokeAsync(engine::CancelToken) override {
        auto* ads = AM::Find<IAdsFeature>();
        const bool isDue = ads && ads->CanShowInterstitial("WordleClose", false);
        return isDue ? ads->ShowInterstitialAsync("WordleClose", false) : engine::doneTask();
    }
};

}  // namespace

WordleAction::WordleAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                           WordleItemPtr wordle)
    : PopupAction(PopupID::wordle_popup, placement, std::move(funnel)) {
    WordlePopupInData data;
    data.WordleToPlay = std::move(wordle);
    SetInData(std::move(data));
}

void WordleAction::RegisterPlacements(PlacementCollection& placements, const WordleFeature& feature) {
    // The feature is captured by reference and must outlive the listener. Whether it is enabled is
    // asked anew at each call, so it may be registered before that is settled.
    placements["Wordle"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        if (!feature.IsInitializedAndEnabled()) return;
        const auto* wordle = args.ObjectParam<WordleItemPtr>();
        queue.Add(std::make_shared<WordleAction>(args.Placement(), args.Funnel(), wordle ? *wordle : nullptr),
                  wordlePriority);
    });
}

void WordleAction::OnPopupClosed(bool, const std::any& outData) {
    // The pointer form of any_cast gives null for empty or foreign data instead of throwing. Then
    // nothing follows the board, not even the ad.
    const auto* result = std::any_cast<WordlePopupOutData>(&outData);
    if (!result) return;
    // Each comes before those that were scheduled earlier.
    const auto* calendar = AM::Find<WordleCalendarFeature>();
    // Scheduled first and so run last: a close with a reward and a wish for the calendar gives
    // reward, ad, calendar. Swapping these blocks changes the order the player sees.
    if (result->GoToCalendar && calendar && calendar->IsInitializedAndEnabled())
        ScheduleNextAction(std::make_shared<WordleCalendarAction>(Placement(), Funnel()));
    ScheduleNextAction(std::make_shared<AfterWordleAdAction>(Placement(), Funnel()));
    if (!result->Reward.IsEmpty()) {
        ScheduleNextAction(std::make_shared<SkuBundleRewardAction>(
            result->Reward, Placement(), Funnel(), SkuBundleRewardAction::Options{.AutoCollect = true}));
    }
}

WordleCalendarAction::WordleCalendarAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
    : PopupAction(PopupID::wordle_calendar, WordleCalendarPopupInData(), placement, std::move(funnel)) {}

void WordleCalendarAction::RegisterPlacements(PlacementCollection& placements,
                                              const WordleCalendarFeature& feature) {
    placements["WordleCalendar"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        if (feature.IsInitializedAndEnabled())
            queue.Add(std::make_shared<WordleCalendarAction>(args.Placement(), args.Funnel()),
                      wordlePriority);
    });
}

void WordleCalendarAction::OnPopupClosed(bool, const std::any& outData) {
    const auto* result = std::any_cast<WordleCalendarPopupOutData>(&outData);
    // The puzzle has to be checked, since a WordleAction without one would open the word of the
    // day after a plain close of the calendar.
    if (result && result->WordleToPlay)
        ScheduleNextAction(std::make_shared<WordleAction>(Placement(), Funnel(), result->WordleToPlay));
}

// The button --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WordleButtonController) {
    FIELD(_wordleIcon);
    FIELD(_wordleCalendarIcon);
}

void WordleButtonController::created() {
    SetUpdateInterval(1);
    // Looked up ahead of the base's created(), so that an UpdateState from there on can already
    // use it.
    _wcFeature = AM::Find<WordleCalendarFeature>();
    FeatureController::created();
    if (!View()) return;
    View()->Pressed().subscribe(life(), [this] { OnWordleButton(); });
    // The base is tied to WordleFeature, so changes of the calendar need a subscription of their
    // own.
    if (_wcFeature) _wcFeature->Changed.subscribe(life(), [this] { UpdateState(); });
}

void WordleButtonController::UpdateState() {
    Presentation::FeatureButtonView& view = *View();
    // Sets all three together, so that no visible state keeps the icon or badge of an earlier one.
    const auto show = [&](bool isPlayable, bool isCalendar) {
        view.SetEnabled(true);
        view.SetSprite(isCalendar ? _wordleCalendarIcon : _wordleIcon);
        view.SetNotificationBadgeActive(isPlayable);
    };
    if (!IsFeatureEnabled()) return view.SetEnabled(false);
    const WordleItemPtr current = Feature()->TryGetCurrentItem();
    const bool isClaimed = Feature()->IsRewardClaimed();
    // What has been guessed can be collected all the same.
    const bool isLocked = isClaimed && Feature()->IsLocked();
    view.SetLocked(isLocked);
    view.SetOffline(Feature()->IsPaused());
    if (isLocked) {
        show(false, false);
        view.SetTooltipText(engine::formatShown(
            Localized("wordle.lobby_locked_tooltip.description", "Unlocks after level {0}"),
            {Feature()->TryGetActiveLockCampaign()->LockedToLevel}));
    } else if (!isClaimed || (current && current->IsActive())) {
        // A paused feature keeps its button but loses the badge, since a press then leads to the
        // connection popup.
        show(!Feature()->IsPaused(), false);
        view.SetText(Localized("wordle.button", "Word"));
    } else if (IsCalendarAvailable()) {
        // Claimed, and no word is active. With the next word 2 hours away this gives the calendar
        // icon and a timer of 2 hours; with the calendar off, the branch below gives the word icon
        // and the same timer.
        show(false, true);
        current ? view.SetTimer(current->TimeBeforeStart()) : view.SetText("");
    } else if (current) {
        show(false, false);
        view.SetTimer(current->TimeBeforeStart());
    } else {
        view.SetEnabled(false);
    }
}

void WordleButtonController::OnWordleButton() {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || !IsFeatureEnabled()) return;
    const WordleItemPtr current = Feature()->TryGetCurrentItem();
    const bool isClaimed = Feature()->IsRewardClaimed();
    // The same split as in UpdateState: the prize is claimed and no word is active.
    const bool isCalendar = isClaimed && !(current && current->IsActive());
    // Neither a word nor a calendar to open, the case in which UpdateState disables the button.
    if (isCalendar && !current && !IsCalendarAvailable()) return;
    if (isClaimed && Feature()->IsLocked()) return;  // the view explains it
    // With the calendar off but a next word known, the press still goes to the board's placement.
    const bool opensCalendar = isCalendar && IsCalendarAvailable();
    // Sent before the pause is looked at, so presses made while paused are reported too, by the
    // feature whose popup would have opened.
    const auto funnel =
        opensCalendar ? _wcFeature->SendIconClicked(false) : Feature()->SendIconClicked(false);
    if (Feature()->IsPaused()) return NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(funnel);
    InvokeWhenFree(*this, opensCalendar ? "WordleCalendar" : "Wordle", PlacementArgs(funnel));
}

}  // namespace Kestrova::Tillwick
