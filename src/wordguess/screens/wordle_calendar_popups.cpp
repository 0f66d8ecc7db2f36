/*
 * Runs the windows that open over the word calendar. Picking a row in a day's window either hands
 * the word back to the calendar to be played or opens the offer, which gets a retry by purchase,
 * by video or as the free first go, and then hands the word back as well. The rules window tells
 * the calendar when it closes, and the reward window claims the gift of a full week or month and
 * then asks the calendar for the next one. Progress is not kept here: the windows ask the calendar
 * feature, and carry the word and the calendar window in their opening data.
 */
#include "wordguess/screens/wordle_calendar_popups.h"

#include "ads/api/ads_feature.h"
#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "store/screens/purchase_popup.h"
#include "ui/api/actions.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick {

// Nothing in the class assigns these fields, and its methods use them without a null check, so
// they must be filled before created() and Show() run.
ENGINE_DESCRIBE(WordleTooltipRowView) {
    FIELD(_letters);
    FIELD(_hidden);
    FIELD(_timerText);
    FIELD(_star);
    FIELD(_play);
    FIELD(_timer);
    FIELD(_tutorialHand);
    FIELD(_goldStar);
    FIELD(_greenStar);
}
ENGINE_DESCRIBE(WordleTooltipPopup) {
    FIELD(_date);
    FIELD(_rows);
}
ENGINE_DESCRIBE(WordlePurchasePopup) {
    FIELD(_priceButton);
    FIELD(_freeButton);
    FIELD(_priceText);
}
ENGINE_DESCRIBE(WordleCalendarInfoPopup) {
    FIELD(_ok);
}
ENGINE_DESCRIBE(WordleWhizPopup) {
    FIELD(_common);
    FIELD(_caption);
    FIELD(_gift);
    FIELD(_chest);
    FIELD(_claim);
}

namespace {

// AM::Get is used without a check, so the calendar feature must exist before one of these windows
// opens. The ads feature is looked up with AM::Find instead and may be absent.
WordleCalendarFeature& Calendar() {
    return AM::Get<WordleCalendarFeature>();
}

// Shared by the check that a video can be shown and by the call that shows it, so the button can't
// be offered for one placement and play another.
constexpr const char* replayVideoPlacement = "wordle_calendar";

}  // namespace

// A day -------------------------------------------------------------------------------------------------------------

void WordleTooltipRowView::created() {
    _play->onClick.subscribe(life(), [this] { PlayPressed.raise(); });
}

// A row has three states. A word that hasn't started shows the timer; a started one shows question
// marks and the play button; a guessed one shows its letters and the gold star. The green star
// needs isPlayable too, so a started word that must first be bought has a play button but no star.
void WordleTooltipRowView::Show(const WordleItem& item, bool isPlayable) {
    std::string letters, hidden;
    for (const char16_t letter : item.Word()) {
        // One test serves both strings, as they grow together: a three-letter word ABC gives "A B
        // C" and "? ? ?", with no space in front.
        if (!letters.empty()) letters += ' ', hidden += ' ';
        letters += engine::toUtf8(std::u16string_view(&letter, 1));
        hidden += '?';
    }
    _letters->setText(item.IsGuessed() ? letters : "");
    _hidden->setText(item.IsStarted() && !item.IsGuessed() ? hidden : "");
    _star->setSprite(item.IsGuessed() ? _goldStar : _greenStar);
    _star->node().setActive(item.IsGuessed() || (item.IsStarted() && isPlayable));
    _play->node().setActive(item.IsStarted() && !item.IsGuessed());
    _timer->setActive(!item.IsStarted());
    if (!item.IsStarted()) {
        SetLocalizedText(_timerText.get(), Localized("wordle.calendar.play_in", "Play in:") + " " +
                                               AppTools::GetLocalizedTimerString(item.TimeBeforeStart()));
    }
}

void WordleTooltipRowView::SetTutorialHand(bool isOn) {
    _tutorialHand->setActive(isOn);
}

void WordleTooltipPopup::OnShowing(const WordleCalendarTooltipPopupInData* data,
                                   engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    constexpr std::size_t wordlesPerDay = 2;
    const std::size_t count = data ? data->WordlesOfADay.size() : 0;
    // A wrong count is logged but doesn't stop the window: rows without a word are hidden later,
    // and words beyond the last row are not shown.
    if (count != wordlesPerDay) {
        Logging::Log(Calendar().Logger(), Logging::LogLevel::Error, {},
                     "[{0}] WordleTooltipPopup wrong number of wordles ({1})!", Calendar().Tag(),
                     static_cast<int>(count));
    }
    for (std::size_t i = 0; i < _rows.size(); ++i)
        _rows[i]->PlayPressed.subscribe(whileShowing(), [this, i] { OnPlayPressed(i); });
    // The date comes from the first word, so an empty day leaves the text as it was. The localized
    // pattern is placed inside the braces, giving "{0:MMMM d}" by default.
    if (count > 0) {
        _date->setText(engine::formatShown("{0:" + Localized("wordle.calendar.date", "MMMM d") + "}",
                                           {data->WordlesOfADay.front()->StartTime()}));
    }
    UpdateWordleButtonsState();
}

// Keeps the countdown moving, and turns a waiting row into one with a play button once its word
// starts while the window is open.
void WordleTooltipPopup::UpdateEverySecond() {
    if (IsShowing()) UpdateWordleButtonsState();
}

void WordleTooltipPopup::UpdateWordleButtonsState() {
    const auto* data = Data();
    // The hand goes to one row at most, the first that can be pressed. If the first word is
    // guessed and the second has started, the second row gets it; once it is given, needsHand is
    // cleared for the rows below.
    bool needsHand = !Calendar().IsTutorialComplete();
    for (std::size_t i = 0; i < _rows.size(); ++i) {
        const bool isThere = data && i < data->WordlesOfADay.size();
        _rows[i]->node().setActive(isThere);
        if (!isThere) continue;
        const WordleItem& item = *data->WordlesOfADay[i];
        _rows[i]->Show(item, Calendar().IsPlayable(item));
        const bool canBePressed = item.IsStarted() && !item.IsGuessed();
        _rows[i]->SetTutorialHand(needsHand && canBePressed);
        if (canBePressed) needsHand = false;
    }
}

void WordleTooltipPopup::OnPlayPressed(std::size_t index) {
    const auto* data = Data();
    if (!IsShowing()) return;
    if (!data || index >= data->WordlesOfADay.size()) {
        Logging::Error(Calendar().Logger(),
                       "[" + Calendar().Tag() + "] WordOnePlayButtonClick() with no wordle provided!");
        return;
    }
    const WordleItemPtr item = data->WordlesOfADay[index];
    const engine::Ref<WordleCalendarPopup> calendarPopup = data->CalendarPopup;
    // A word that hasn't started can be neither played nor bought, so the window stays open.
    if (!item->IsStarted()) return;
    WordlePurchasePopupInData offer;
    offer.Funnel = data->Funnel;
    offer.SelectedWordle = item;
    offer.CalendarPopup = calendarPopup;
    // The word, the funnel and the calendar window were copied above, so nothing after hiding
    // depends on this window's data.
    Hide(false);
    if (Calendar().IsPlayable(*item)) {
        if (calendarPopup) calendarPopup->PlaySelectedWordle(item);
    } else {
        AM::Get<Marrowtap::IPopupManager>().Show(
            PopupID::wordle_calendar_purchase, std::move(offer),
            {"wordle_calendar_purchase", false, "wordle_calendar_tooltip"});
    }
}

// Playing again -----------------------------------------------------------------------------------------------------

void WordlePurchasePopup::OnShowing(const WordlePurchasePopupInData* data,
                                    engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Returning before the subscriptions leaves both buttons without handlers, which is why the
    // press handlers can use Data() and its word without checking them.
    if (!data || !data->SelectedWordle) {
        Logging::Error(Calendar().Logger(),
                       "[" + Calendar().Tag() + "] WordlePurchasePopup opened without passed WordleItem!");
        return;
    }
    const bool isFree = !Calendar().IsTutorialComplete();
    const auto* ads = AM::Find<IAdsFeature>();
    // During the tutorial the price button itself is free, so the video is not offered beside it.
    // Otherwise it needs an ads feature that can show a video now.
    _freeButton->node().setActive(!isFree && ads && ads->CanShowRewardedVideo(replayVideoPlacement));
    SetLocalizedText(_priceText.get(),
                     isFree ? Localized("wordle.purchase.free", "Free") : Calendar().GetRetryPurchasePrice());
    _priceButton->onClick.subscribe(whileShowing(), [this] { OnPricePressed(); });
    _freeButton->onClick.subscribe(whileShowing(), [this] { WatchVideo(engine::Ref(this)).forget(); });
    // What was bought has arrived.
    Calendar().Changed.subscribe(whileShowing(), [this] {
        // Changed doesn't say what has changed, so the try for this very word is looked up before
        // the game starts.
        if (Calendar().HasPurchasedWordleTry(Data()->SelectedWordle->Id())) PlayWithCost("purchase");
    });
}

// The tutorial state is read again at the press. The free path grants the retry with the same call
// as a watched video, then ends the tutorial, so later offers have their price. The paid path only
// starts the purchase: play begins from the Changed handler in OnShowing.
void WordlePurchasePopup::OnPricePressed() {
    const WordleItem& item = *Data()->SelectedWordle;
    if (!Calendar().IsTutorialComplete()) {
        Calendar().ReceivedWordleRetryForRV(item);
        Calendar().SetTutorialComplete();
        PlayWithCost("free");
    } else {
        // The word and the funnel are captured by value, so the purchase call doesn't have to
        // reach back into the window's data.
        Presentation::BuyFrom(*this, [item = Data()->SelectedWordle, funnel = Data()->Funnel] {
            return Calendar().BuyRetry(*item, funnel);
        });
    }
}

// Static, with the window passed as a reference that can be tested, because the window may be gone
// by the time the video ends.
engine::Task<void> WordlePurchasePopup::WatchVideo(engine::Ref<WordlePurchasePopup> self) {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads) co_return;
    const WordleItemPtr item = self->Data()->SelectedWordle;
    self->_freeButton->setInteractable(false);
    const bool isEarned = co_await ads->ShowRewardedVideoAsync(replayVideoPlacement, "WordlePurchasePopup");
    // Granted before the window is checked, so a video watched to its end still counts if the
    // window has gone meanwhile. The word was copied before the wait for the same reason.
    if (isEarned) Calendar().ReceivedWordleRetryForRV(*item);
    if (!self) co_return;
    self->_freeButton->setInteractable(true);
    // The window may have been closed, or opened again for another word, during the video. Play
    // starts only if it still shows the word the video was watched for.
    if (isEarned && self->IsShowing() && self->Data()->SelectedWordle == item) self->PlayWithCost("RV");
}

// The common end of the three ways to get a retry, marked "purchase", "free" or "RV". The cost is
// set before the calendar gets the word, so it is already there when play starts.
void WordlePurchasePopup::PlayWithCost(const char* cost) {
    const WordleItemPtr item = Data()->SelectedWordle;
    const engine::Ref<WordleCalendarPopup> calendarPopup = Data()->CalendarPopup;
    Hide(false);
    item->SetWordleCost(cost);
    if (calendarPopup) calendarPopup->PlaySelectedWordle(item);
}

// The rules ---------------------------------------------------------------------------------------------------------

void WordleCalendarInfoPopup::OnShowing(const WordleCalendarInfoPopupInData* data,
                                        engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The lesson counts as watched as soon as the rules appear, not when the button is pressed.
    AM::Get<Player>().SetTutorialWatched(WordleFeature::RulesLesson, true);
    _ok->onClick.subscribe(whileShowing(), [this] { Hide(false); });
}

// Reporting from here rather than from the button covers other ways of hiding the window too.
void WordleCalendarInfoPopup::OnHiding() {
    GenericPopup::OnHiding();
    if (Data() && Data()->CalendarPopup) Data()->CalendarPopup->InfoPopupClosed();
}

// Full weeks and months ---------------------------------------------------------------------------------------------

void WordleWhizPopup::OnShowing(const WordleWhizPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data || !data->RewardData) {
        Logging::Error(Calendar().Logger(),
                       "[" + Calendar().Tag() + "] WordleWhizPopup opened without passed reward!");
        return;
    }
    // The kind of period is told by its type: a month page gets the chest and the month's texts,
    // and anything else is treated as a week.
    const bool isMonth = dynamic_cast<const WordleCalendarMonthPage*>(data->RewardData.get()) != nullptr;
    SetLocalizedText(_common.get(), isMonth ? Localized("wordle.whiz.marvelous", "Marvelous!")
                                            : Localized("wordle.whiz.wonderful", "Wonderful!"));
    SetLocalizedText(_caption.get(),
                     isMonth ? Localized("wordle.whiz.month", "You guessed all the words of the month!")
                             : Localized("wordle.whiz.week", "You guessed all the words of the week!"));
    _gift->setActive(!isMonth);
    _chest->setActive(isMonth);
    _claim->onClick.subscribe(whileShowing(), [this] { OnClaimClick(); });
}

void WordleWhizPopup::OnClaimClick() {
    const WordleWhizPopupInData* data = Data();
    if (!data || !data->RewardData) {
        Logging::Info(Calendar().Logger(), "[" + Calendar().Tag() + "] WordleWhizPopup no reward to claim!");
        return;
    }
    // The feature decides whether the reward is given. With an empty result nothing is paid and
    // the window just hides.
    if (const auto reward = Calendar().TryGiveReward(data->Funnel, *data->RewardData)) {
        AM::Get<PlacementCollection>().InvokeImmediate(
            std::make_shared<SkuBundleRewardAction>(*reward, nullptr, data->Funnel,
                                                    SkuBundleRewardAction::Options{.AutoCollect = true}),
            [popup = data->CalendarPopup](bool) {
                // The calendar window is captured by itself, since this one is hidden by then or
                // soon will be. The result flag is ignored, so the next waiting reward is asked
                // for either way.
                if (popup) popup->ShowNextRewardPopup();
            });
    }
    Hide(false);
}

}  // namespace Kestrova::Tillwick
