/*
 * Runs a play from opening the popup to prize or loss, linking the view's events to the word item
 * and the feature. Open picks the word, waits for its start if need be and starts the level; after
 * that, each key changes _currentAttempt, then the item, then the view. A null _currentAttempt
 * means that no row is accepting input, which is how Win and Lose stop keys and hammers. _showing
 * changes at every opening and closing, so delayed calls and awaited videos can tell that their
 * showing is over.
 */
#include <algorithm>

#include "ads/api/ads_feature.h"
#include "core/api/messenger.h"
#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "hud/api/boosters.h"
#include "lobby/api/in_app_messages.h"
#include "player/api/player.h"
#include "player/api/sku_costs.h"
#include "ui/api/audio.h"
#include "ui/api/font_manager.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"
#include "wordguess/calendar/wordle_calendar_feature.h"
#include "wordguess/screens/wordle_calendar_popups.h"
#include "wordguess/screens/wordle_popup.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;

ENGINE_DESCRIBE(WordlePopupController) {
    FIELD(_winLoseDelay);
}

namespace {

// A calendar that is present but not initialized or not enabled counts as absent.
bool IsCalendarThere() {
    const auto* calendar = AM::Find<WordleCalendarFeature>();
    return calendar && calendar->IsInitializedAndEnabled();
}

}  // namespace

void WordlePopupController::created() {
    FeatureController::created();
    WordlePopup* view = View();
    // Without a view or a feature nothing is subscribed, so the handlers below can use both
    // unchecked.
    if (!view || !Feature()) return;
    view->Opened.subscribe(life(), [this] { Open(); });
    view->Left.subscribe(life(), [this] { Close(); });
    view->KeyPressed.subscribe(life(), [this](char16_t symbol) { OnKeyPressed(symbol); });
    view->BackspacePressed.subscribe(life(), [this] { OnBackspacePressed(); });
    view->ValidatePressed.subscribe(life(), [this] { OnValidatePressed(); });
    view->ClaimPressed.subscribe(life(), [this] { Claim(); });
    view->InfoPressed.subscribe(life(), [this] { ShowInfo(); });
    view->CoinsOnceMorePressed.subscribe(life(), [this] { BuyOnceMore(); });
    view->RvOnceMorePressed.subscribe(life(), [this] { WatchForOnceMore(engine::Ref(this)).forget(); });
    view->HammerUsePressed.subscribe(life(), [this] { OnHammerUsePressed(); });
    view->HammerBuyPressed.subscribe(life(), [this] { OnHammerBuyPressed(); });
    view->CellSelected.subscribe(life(), [this](int index) { OnCellSelected(index); });
    view->CalendarPressed.subscribe(life(), [this] {
        View()->SetGoToCalendar(true);
        View()->Leave();
    });
    // The inventory can change while the popup is hidden, hence the check before touching the
    // view.
    AM::Get<Player>().UserInventory().Changed.subscribe(life(), [this] {
        if (View()->IsShowing()) UpdateHammerButton();
    });
}

Tracking::FunnelPtr WordlePopupController::Funnel() const {
    return View()->Data() ? View()->Data()->Funnel : nullptr;
}

// Remembers the number of the current showing and compares it when the time is up. If a win
// happens in showing 1 and the popup is closed and opened again, the count stands at 3 and the old
// action is dropped, although the popup is visible.
void WordlePopupController::After(float seconds, std::function<void()> action) {
    delayedCall(seconds, [this, showing = _showing, action = std::move(action)] {
        if (showing == _showing && View()->IsShowing()) action();
    });
}

// Opening -----------------------------------------------------------------------------------------------------------

void WordlePopupController::Open() {
    ++_showing;
    _updateInterstitial = _updateTimer = _hammerSelectionActive = false;
    // The minimum stands for no countdown running; UpdateInterstitial compares with it.
    _interstitialCountdownEnd = DateTime::min();
    _currentAttempt = nullptr;
    const WordlePopupInData* data = View()->Data();
    // A word handed in by the opener wins over the feature's current one, and the flag goes along
    // when the level is completed.
    _isStartedFromCalendar = data && data->WordleToPlay;
    _currentWordle = _isStartedFromCalendar ? data->WordleToPlay : Feature()->TryGetCurrentItem();
    // Its words may be of another language than the game.
    _fontLanguage = _currentWordle ? _currentWordle->LanguageCode() : std::string();
    if (auto* fonts = AM::Find<IFontManager>()) fonts->LockFontAsync(_fontLanguage).forget();
    View()->SetCalendarButtonVisibility(IsCalendarThere());
    UpdateHammerButton();
    if (!Feature()->IsRewardClaimed()) {
        View()->SetGoToCalendar(true);
        ShowReward();
    } else if (_currentWordle) {
        StartNextLevelTimer();
    } else {
        Logging::Error(
            Feature()->Logger(),
            "[" + Feature()->Tag() + "] WordlePopup opened without active WordleItem or not claimed reward!");
    }
}

// Raising the count first makes everything still pending from this showing drop out.
void WordlePopupController::Close() {
    ++_showing;
    _updateInterstitial = _updateTimer = false;
    _attemptSubscription.reset();
    _currentAttempt = nullptr;
    // Unlocks the language that Open locked, not that of _currentWordle, which AfterLoss may have
    // replaced in the meantime.
    if (auto* fonts = AM::Find<IFontManager>()) fonts->UnlockFont(std::exchange(_fontLanguage, {}));
    Feature()->ClearCurrentDictionary();
}

// Starts at once if the word's time has come. Otherwise update shows the remaining time and starts
// the level when it has run out.
void WordlePopupController::StartNextLevelTimer() {
    if (_currentWordle->IsStarted()) return StartCurrentLevel();
    _updateTimer = true;
}

void WordlePopupController::update() {
    FeatureController::update();
    if (!View() || !View()->IsShowing()) return;
    if (_updateTimer && _currentWordle) {
        if (_currentWordle->IsStarted()) {
            // Cleared first, so the level starts once and not again in the next frame. ResetView
            // then takes the timer text away.
            _updateTimer = false;
            View()->ResetView();
            StartCurrentLevel();
        } else {
            View()->SetTimerText(AppTools::GetLocalizedTimerString(_currentWordle->TimeBeforeStart()));
        }
    }
    UpdateInterstitial();
}

// Prepares the item and then builds the view from it. Keyboard and dictionary are set for the
// word's language and length before the level is initialized and the keyboard data is read.
void WordlePopupController::StartCurrentLevel() {
    WordleItem& item = *_currentWordle;
    // The item can replace its attempt on its own; this keeps _currentAttempt and the drawn row in
    // step with it until Close resets the subscription.
    _attemptSubscription = item.AttemptChanged.subscribe([this](const WordleAttemptPtr& attempt) {
        _currentAttempt = attempt;
        if (View()->IsShowing()) DrawCurrentAttempt();
    });
    const std::string language = item.LanguageCode();
    Feature()->UpdateCurrentKeyboard(language);
    Feature()->UpdateCurrentDictionary(item.Word().size(), language);
    item.InitCurrentLevel();
    Feature()->SetPlayed(item);
    _currentAttempt = item.GetAttemptData();
    item.UpdateAttempt(*_currentAttempt);
    // Board and keyboard have to exist before the attempts are drawn, since letters without a cell
    // or key are silently skipped.
    View()->ShowLevel(item.GetLevelData());
    View()->ShowKeyboard(Feature()->GetKeyboardData());
    View()->SetPlaying(true);
    // Draws all rows the item holds, so a word left halfway comes back with its letters, key
    // states and chest position.
    for (const WordleAttemptPtr& attempt : item.CurrentAttempts())
        View()->UpdateAttemptView(*attempt, language);
    View()->UpdateValidationView(_currentAttempt.get());
    UpdateHammerButton();
    _updateInterstitial = true;
    ExplainOnce();
}

// Whoever plays for the first time doesn't know what the colours mean.
void WordlePopupController::ExplainOnce() {
    if (AM::Get<Player>().DidUserWatchTutorial(WordleFeature::RulesLesson)) return;
    constexpr float untilOpen = 0.4f;
    // Waits 0.4 seconds through After, so leaving the popup within that time also cancels the
    // rules.
    After(untilOpen, [this] {
        WordleCalendarInfoPopupInData rules;
        rules.Funnel = Funnel();
        AM::Get<Marrowtap::IPopupManager>().Show(PopupID::wordle_calendar_info_pupup, std::move(rules),
                                                 {"wordle_calendar_info_pupup", false, "WordlePopup"});
    });
}

// Playing -----------------------------------------------------------------------------------------------------------

void WordlePopupController::DrawCurrentAttempt() {
    View()->UpdateAttemptView(*_currentAttempt, _currentWordle->LanguageCode());
    View()->UpdateValidationView(_currentAttempt.get());
}

void WordlePopupController::OnKeyPressed(char16_t symbol) {
    // TryAddKey comes last because it changes the attempt: it must not run without an open row or
    // while a cell is being chosen for the hammer. A refused key makes no sound and saves nothing.
    if (!_currentAttempt || _hammerSelectionActive || !_currentAttempt->TryAddKey(symbol)) return;
    Sound::Play(Sound::AudioIndex::first_letter);
    _currentWordle->UpdateAttempt(*_currentAttempt);
    DrawCurrentAttempt();
    Feature()->SaveWordleItemChanges(*_currentWordle);
}

// Needs no test for the hammer, as the view hides this button while a cell is being chosen.
void WordlePopupController::OnBackspacePressed() {
    if (!_currentAttempt || !_currentAttempt->TryRemoveKey()) return;
    _currentWordle->UpdateAttempt(*_currentAttempt);
    DrawCurrentAttempt();
    Feature()->SaveWordleItemChanges(*_currentWordle);
}

// Serves both the submit button and the one that empties a row. A full row that isn't a word is
// reset and costs no attempt; a real word is checked, turned over and then leads to a win, a loss
// or the next row.
void WordlePopupController::OnValidatePressed() {
    if (!_currentAttempt || !_currentAttempt->IsWordComplete) return;
    WordleItem& item = *_currentWordle;
    if (!_currentAttempt->IsWord) {
        Sound::Play(Sound::AudioIndex::word_invalid);
        _currentAttempt = item.ResetCurrentAttempt();
        DrawCurrentAttempt();
        UpdateHammerButton();
        return;
    }
    // Held separately, because Win and Lose clear _currentAttempt and the item may replace it
    // while checking.
    const WordleAttemptPtr submitted = _currentAttempt;
    item.SetAttemptValid(*submitted);
    item.CheckWordleAttempt(*submitted);
    // Drawn after the check, as the view reads every letter's state in this call and only delays
    // the turning.
    View()->UpdateAttemptView(*submitted, item.LanguageCode(), true);
    if (submitted->IsWordCorrect) return Win();
    Sound::Play(Sound::AudioIndex::word_extra);
    // Indices start at 0: with six attempts, index 5 gives 6 >= 6 and loses, while index 4 goes on
    // to the last row.
    if (submitted->AttemptIndex + 1 >= item.Attempts) return Lose();
    _currentAttempt = item.GetAttemptData();
    View()->UpdateValidationView(_currentAttempt.get());
    // The new row isn't drawn here, so the chest has to be moved separately or it would stay
    // beside the old row until the first key.
    View()->MoveChest(_currentAttempt->AttemptIndex);
    UpdateHammerButton();
}

// Ends input and records the win at once, but shows the prize only after _winLoseDelay. That
// leaves time for the letters: in a five-letter word the last one gets a delay of 0.8 seconds,
// against 2 by default.
void WordlePopupController::Win() {
    _updateInterstitial = _updateTimer = false;
    // Has to precede UpdateHammerButton below, which switches the hammer off when there is no
    // attempt.
    _currentAttempt = nullptr;
    View()->SetGoToCalendar(true);
    View()->SetDurationText("");
    Feature()->CompleteWordleLevel(*_currentWordle, true, Funnel(), false, _isStartedFromCalendar);
    UpdateHammerButton();
    // Keeps the player from closing the popup between the win and the prize.
    View()->SetCloseButtonActive(false);
    View()->SetPlaying(false);
    View()->SetCalendarButtonVisibility(false);
    Sound::Play(Sound::AudioIndex::word_correct);
    After(_winLoseDelay, [this] {
        if (Feature()->IsRewardClaimed()) return View()->Leave();  // a word without a prize
        ShowReward();
    });
}

// Used after a win and also by Open for a prize left unclaimed earlier.
void WordlePopupController::ShowReward() {
    Sound::Play(Sound::AudioIndex::reward);
    View()->ShowRewardView(Feature()->NextReward());
}

void WordlePopupController::Claim() {
    // The reward goes into the out data before Leave passes it on. If none was given, the popup
    // still closes, just without one.
    if (auto reward = Feature()->TryGiveReward(Funnel())) View()->SetOutDataReward(std::move(*reward));
    View()->Leave();
}

// Fills in price, coins and the video offer in advance, because the view opens that panel by
// itself when the player presses the try-again button. Unlike after a win, the close button stays.
void WordlePopupController::Lose() {
    _updateInterstitial = _updateTimer = false;
    _currentAttempt = nullptr;
    View()->SetGoToCalendar(true);
    View()->SetDurationText("");
    View()->UpdatePrice(_currentWordle->TryOnceMorePrice);
    View()->UpdateCoins(AM::Get<Player>().Coins());
    const auto* ads = AM::Find<IAdsFeature>();
    View()->SetVideoOffered(ads && ads->CanShowRewardedVideo("WordleTryOnceMore"));
    Feature()->CompleteWordleLevel(*_currentWordle, false, Funnel(), false, _isStartedFromCalendar);
    UpdateHammerButton();
    View()->SetPlaying(false);
    Sound::Play(Sound::AudioIndex::negative_sound);
    After(_winLoseDelay, [this] { AfterLoss(); });
}

// Offers one more row if the item allows it. Otherwise it leaves when a calendar is there to
// return to or no other word exists, and else goes on with the next word in the same showing.
void WordlePopupController::AfterLoss() {
    if (_currentWordle->CanUseOnceMore()) return View()->ShowTryOnceMore(true);
    const WordleItemPtr next = Feature()->TryGetCurrentItem();
    if (IsCalendarThere() || !next) return View()->Leave();
    _currentWordle = next;
    _isStartedFromCalendar = false;
    // Clears the lost board first, as the next word may not have started yet and then only its
    // timer is shown.
    View()->ResetView();
    StartNextLevelTimer();
}

// One more row ------------------------------------------------------------------------------------------------------

void WordlePopupController::BuyOnceMore() {
    if (!_currentWordle) return;
    View()->SetInteractableOnceMoreButtons(false);
    // A failed purchase leaves the panel open, and its buttons work again right after.
    if (_currentWordle->PurchaseTryOnceMore(Funnel())) ShowOnceMore();
    View()->SetInteractableOnceMoreButtons(true);
}

// Takes the controller by value and keeps item and showing in locals, because the controller may
// be destroyed, or opened with another word, while the video runs.
engine::Task<void> WordlePopupController::WatchForOnceMore(engine::Ref<WordlePopupController> self) {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !self->_currentWordle) co_return;
    // The row is his also when the popup has gone by then.
    const WordleItemPtr item = self->_currentWordle;
    const int showing = self->_showing;
    self->View()->SetInteractableOnceMoreButtons(false);
    const bool isEarned = co_await ads->ShowRewardedVideoAsync("WordleTryOnceMore", "WordlePopupController");
    // Asked again after the wait, since the item's state may have changed during the video.
    if (isEarned && item->CanUseOnceMore()) item->TryOnceMore();
    // A popup closed and reopened meanwhile has a different count, and its buttons and board must
    // not be touched by this old video.
    if (!self || self->_showing != showing) co_return;
    self->View()->SetInteractableOnceMoreButtons(true);
    if (isEarned) self->ShowOnceMore();
}

// Undoes what Lose switched off. The extra row must already be granted, as the attempt fetched
// here makes keys and hammer work again.
void WordlePopupController::ShowOnceMore() {
    View()->SetOnceMorePanelActive(false);
    View()->SetPlaying(true);
    _currentAttempt = _currentWordle->GetAttemptData();
    DrawCurrentAttempt();
    UpdateHammerButton();
    _updateInterstitial = true;
}

// The hammer --------------------------------------------------------------------------------------------------------

void WordlePopupController::UpdateHammerButton() {
    if (!_currentWordle) return;
    View()->UpdateHammer(AM::Get<Player>().UserInventory().GetSkuAmount(SkuId::Hammer),
                         std::max(_currentWordle->MaxHammers - _currentWordle->UsedHammersCount(), 0),
                         _currentWordle->MaxHammers);
    View()->SetHammerInteractable(_currentAttempt && _currentWordle->CanUseHammer() &&
                                  !_currentWordle->IsGuessed());
    View()->UpdateCoins(AM::Get<Player>().Coins());
}

// A second press leaves the selection again without using a hammer. If none can be used, only the
// buttons are refreshed.
void WordlePopupController::OnHammerUsePressed() {
    if (!_currentWordle->CanUseHammer() || !_currentAttempt) return UpdateHammerButton();
    _hammerSelectionActive = !_hammerSelectionActive;
    View()->SetAttemptCellsSelectable(*_currentAttempt, _hammerSelectionActive);
}

// A cell that can't be revealed keeps the selection open, so the player can choose another.
void WordlePopupController::OnCellSelected(int index) {
    if (!_hammerSelectionActive || !_currentAttempt ||
        !_currentWordle->TryRevealChar(*_currentAttempt, index))
        return;
    _hammerSelectionActive = false;
    View()->SetAttemptCellsSelectable(*_currentAttempt, false);
    const auto cells = static_cast<int>(_currentAttempt->WordleChars.size());
    // The index counts columns from the left, but letters are stored in reading order. In a
    // right-to-left word of five letters, column 1 holds letter 5 - 1 - 1 = 3.
    const int place = _currentWordle->IsRightToLeft() ? cells - 1 - index : index;
    View()->RevealSymbol(*_currentAttempt, index,
                         _currentAttempt->WordleChars[static_cast<std::size_t>(place)]);
    Sound::Play(Sound::AudioIndex::booster_hammer);
    UpdateHammerButton();
    _currentWordle->UpdateAttempt(*_currentAttempt);
    // Only the buttons are refreshed, not the row: RevealSymbol has drawn the one cell that
    // changed, and a revealed letter may have completed the word.
    View()->UpdateValidationView(_currentAttempt.get());
}

// Opens the shop for hammers, with a price only if the cost provider knows one. The callback may
// come after this popup or its controller has gone, so it tests both.
void WordlePopupController::OnHammerBuyPressed() {
    TillwickShared::UI::HintData hammer;
    hammer.hintType = SkuId::Hammer;
    hammer.hintIcon = engine::Assets::current().find<engine::Sprite>("icons/hammer");
    hammer.hintName = "Hammer";
    hammer.hintNameKey = "wordle.hammer";
    hammer.hintDescription = "Reveals a letter of the word";
    hammer.hintDescriptionKey = "wordle.hammer.description";
    const auto* costs = AM::Find<SkuCostProvider>();
    const SkuCost* cost = costs ? costs->TryGetCostInfo(SkuId::Hammer) : nullptr;
    TillwickShared::UI::BuyBoostersByCoinsPopupInData data{
        hammer.hintIcon, {}, hammer, "", [self = engine::Ref(this)] {
            if (self && self->View()->IsShowing()) self->UpdateHammerButton();
        }};
    if (cost) data.SkuCost = *cost;
    AM::Get<Marrowtap::IPopupManager>().Show(PopupID::booster_buy, std::move(data),
                                             {"booster_buy", false, "UIHint::UseButton", "icon_clicked"});
}

// Around the play ---------------------------------------------------------------------------------------------------

void WordlePopupController::ShowInfo() {
    const auto funnel = Feature()->SendIconClicked(true);
    if (auto* messages = AM::Find<IInAppMessages>())
        messages->RunImmediate(WordleFeature::InAppId, funnel, true);
}

// Runs every frame and has three stages: start a countdown, show it, then show the ad. Nothing
// happens while _updateInterstitial is off or the ads feature refuses.
void WordlePopupController::UpdateInterstitial() {
    auto* ads = AM::Find<IAdsFeature>();
    if (!_updateInterstitial || !_currentWordle || !ads || !ads->CanShowInterstitial("WordleClose", false))
        return;
    const DateTime now = engine::utcNow();
    const TimeSpan before = _currentWordle->LastInterShowTime() + _currentWordle->InterstitialDuration - now;
    // Take a duration of 180 seconds, a delay of 5 and a last ad 176 seconds ago: 4 remain, so a
    // countdown of 5 begins. When it ends, the remainder is -1 and the ad follows. Even if the ad
    // is long overdue, the player gets the full countdown first.
    if (before <= _currentWordle->InterstitialDelay && _interstitialCountdownEnd == DateTime::min()) {
        _interstitialCountdownEnd = now + _currentWordle->InterstitialDelay;
    } else if (_interstitialCountdownEnd > now) {
        // The added second keeps the text from reaching zero early: with 0.4 seconds left it is
        // given 1.4.
        View()->SetDurationText(
            AppTools::GetLocalizedTimerString(_interstitialCountdownEnd - now + TimeSpan::fromSeconds(1)));
    } else if (before < TimeSpan()) {
        ShowInterstitial(engine::Ref(this)).forget();
    }
}

engine::Task<void> WordlePopupController::ShowInterstitial(engine::Ref<WordlePopupController> self) {
    const int showing = self->_showing;
    const WordleItemPtr item = self->_currentWordle;
    self->View()->SetDurationText("");
    // Switched off before the wait, or update would start another ad in the next frame.
    self->_updateInterstitial = false;
    item->SetInterstitialShown();
    co_await AM::Get<IAdsFeature>().ShowInterstitialAsync("WordleTimer", false);
    // Uses the item kept from before the wait, so the ad is noted for that word even if the popup
    // has closed since.
    item->SetInterstitialShown();
    if (!self || self->_showing != showing) co_return;
    self->_interstitialCountdownEnd = DateTime::min();
    // Goes on only if a row is still open, and the cleared countdown lets the next one begin
    // afresh.
    self->_updateInterstitial = self->_currentAttempt != nullptr;
}

}  // namespace Kestrova::Tillwick
