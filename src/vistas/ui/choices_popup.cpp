/*
 * Leads the player from a row of cards to a paid look. OnShowing builds the cards and starts the
 * scroll and the blinking; Select previews a tapped card on the farm and enables OK. OK hands over
 * to a video or commits coins, and each paid choice ends in AwardAndFinish and Finish, while a
 * cancel puts the saved looks back. The state shared by these steps is _selectedChoice, which
 * tells what is paid, and _okButtonClicked, which shuts out further taps while a payment is under
 * way.
 */
#include "vistas/ui/choices_popup.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "rewards/api/design_points.h"
#include "ui/api/audio.h"
#include "ui/api/popup_id.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/scene/location_behaviour.h"
#include "vistas/ui/choices_coin_or_ads_popup.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Player;

ENGINE_DESCRIBE(ChoicesPopup) {
    FIELD(_scrollEndPosition);
    FIELD(_okButton);
    FIELD(_cancelButton);
    FIELD(_choicesCanvas);
    FIELD(_choiceTemplate);
    FIELD(_scrollRect);
    FIELD(_delayToPick);
    FIELD(_scrollTweenDurationMax);
    FIELD(_scrollTweenDurationItem);
    FIELD(_scrollDelay);
    FIELD(_waitBlink);
    FIELD(_blinkDelay);
    FIELD(_delayRow);
}

void ChoicesPopup::enabled() {
    _okButtonClicked = false;
    _currentTime = _delayToPick;
}

// The answer comes from the mode stored in the farm, not from this window's data, and is true when
// no farm is active.
bool ChoicesPopup::CanCancel() {
    const auto* farm = VistasSwitchController::ActiveFarm();
    return !farm || farm->CurrentChoiceSelectionMode != ChoiceSelectionMode::Initial;
}

void ChoicesPopup::OnShowing(const ChoicesPopupInData* data, engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    // Without a task or a row of looks there is nothing to choose; CreateChoices relies on at
    // least one row being there.
    if (!data || !data->TaskInfo || data->TaskInfo->choicesList.empty()) {
        Hide(false);
        return;
    }
    // A list of tasks would lie over the choice.
    constexpr double untilItIsThere = 0.4;
    delayedCall(untilItIsThere, [this] {
        auto* popups = AM::Find<Marrowtap::IPopupManager>();
        for (const auto list : {PopupID::choose_tasks_popup, PopupID::seasonal_room_tasks_popup,
                                PopupID::tasks_buttons_popup}) {
            if (popups && IsShowing() && popups->HasActivePopup(list)) popups->HidePopupByID(list, true);
        }
    });
    _task = data->TaskInfo;
    // Has to come before CreateChoices and the cancel button below: both go by CanCancel, which
    // reads this mode back from the farm.
    if (auto* farm = VistasSwitchController::ActiveFarm())
        farm->CurrentChoiceSelectionMode = data->ChoiceSelectionMode;
    _selectedChoice = _previousChoice = nullptr;
    if (auto* hud = AM::Scene<UIVistasHUD>()) hud->ShowChoicesHud();
    RememberLocation();
    if (auto* points = DesignPoints()) points->Open(data->Funnel);
    CreateChoices();
    _cancelButton->node().setActive(CanCancel());
    _okButton->setInteractable(false);
    _startTrackScroll = false;
    ScrollIn();

    // Not by a tap that was meant for the farm.
    constexpr double untilUsable = 0.7;
    delayedCall(untilUsable, [this] {
        if (!IsShowing()) return;
        // Subscribed for this showing only, because the code runs at each opening; handlers that
        // outlived it would pile up on the buttons.
        _okButton->onClick.subscribe(whileShowing(), [this] { OkButtonClickHandler(); });
        _cancelButton->onClick.subscribe(whileShowing(), [this] { CancelButtonClickHandler(); });
    });
    // If no card is tapped for _waitBlink seconds, the cards start to blink, and again every
    // _delayRow seconds until StopBlinking. Each card has its own delay from CreateChoices, so
    // with the default _blinkDelay of 1 the first three have 0, 1 and 2, and the blink runs along
    // the row.
    _waitTween = engine::glide::call(*this, _waitBlink, [this] {
        _waitRowTween = engine::glide::repeat(_delayRow, -1, [self = engine::Ref(this)] {
            if (!self) return;
            for (const auto& card : self->_choices) {
                if (card && card->BlinkEffect()) card->BlinkEffect()->Play();
            }
        });
        _waitRowTween.boundTo(*this);
    });
}

// Finds the location of the task and copies the saved states of the tasks in its group, for
// ShowSavedStates to put back later. If the task isn't found in the current farm, the location
// stays empty and ShowSavedStates does nothing.
void ChoicesPopup::RememberLocation() {
    _location = nullptr;
    _allTasksForLocation.clear();
    const auto* farm = VistasSwitchController::ActiveFarm();
    const auto* content = AM::Scene<ContentController>();
    int index = 0;
    if (!farm || !content ||
        !TasksUtility::IsVistasStateForCurrentFarm(farm->FarmType(), _task->name, index,
                                                   farm->TaskGroupsC())) {
        return;
    }
    _location = content->LocationAt(index);
    for (const auto& [id, state] : AM::Get<Player>().VistasState()) {
        if (TasksUtility::IsTaskNameContainedInALocation(id, _task->groupName))
            _allTasksForLocation.push_back(state);
    }
}

void ChoicesPopup::CreateChoices() {
    for (const auto& card : std::exchange(_choices, {})) {
        if (card) card->node().destroy();
    }
    // A negative id gives the first row and one that is too large the last: with 2 rows, -1
    // becomes 0 and 5 becomes 1.
    const std::size_t row = std::clamp<std::size_t>(
        static_cast<std::size_t>(std::max(0, Data()->RelatedChoiceId)), 0, _task->choicesList.size() - 1);
    std::vector<ChoiceInfo*> looks;
    for (ChoiceInfo& choice : _task->choicesList[row]) looks.push_back(&choice);
    // Only the pointers are sorted, so the task's own list keeps its order. Looks with the same
    // ordinal stay in the order of that list.
    std::ranges::stable_sort(looks, {}, &ChoiceInfo::ordinal);
    const auto* ads = AM::Find<Tillwick::IAdsFeature>();
    _offersVideos = ads && ads->CanShowRewardedVideo("Choices");
    for (ChoiceInfo* look : looks) {
        // Keeps the state from before the choice; Finish compares with it to see whether the look
        // has changed.
        if (const auto* saved = AM::Get<Player>().VistasState().find(look->taskName))
            look->oldOrdinal = saved->stateId;
        // Points to the look but shares ownership of the whole task, so the look stays valid for
        // as long as a card or a payment holds it.
        const std::shared_ptr<ChoiceInfo> shared(_task, look);
        // When an earlier choice is being changed, the first look that costs nothing to change to
        // counts as the previous one.
        if (CanCancel() && look->changeCoinCost == 0 && !_previousChoice) _previousChoice = shared;
        Choice& card = engine::instantiate(*_choiceTemplate, _choicesCanvas.get());
        card.node().setActive(true);
        card.LoadChoice(shared, CanCancel() ? ChoiceSelectionMode::Change : ChoiceSelectionMode::Initial,
                        _offersVideos);
        const auto* points = DesignPoints();
        // The card isn't in _choices yet, so the size is its place counted from 0, the same number
        // that AwardAndFinish hands to the panel later.
        const int place = static_cast<int>(_choices.size());
        look->designPoints = points ? points->PointsOf(place, card.Cost()) : 0;
        card.SetPoints(look->designPoints, points ? points->ExtraOf(place, card.Cost()) : SkuBundle());
        card.OnSelected.subscribe(life(), [this](Choice& selected) { Select(selected); });
        if (card.BlinkEffect())
            card.BlinkEffect()->SetDelay(_blinkDelay * static_cast<float>(_choices.size()));
        _choices.emplace_back(&card);
    }
}

void ChoicesPopup::ScrollIn() {
    constexpr std::size_t fitting = 3;
    const bool scrolls = _choices.size() > fitting;
    _scrollRect->setEnabled(scrolls);
    if (!scrolls) return;
    // The time grows with the row up to a limit: with the default values, 4 cards would take 0.8
    // seconds and are cut to 0.6.
    const float seconds =
        std::min(_scrollTweenDurationItem * static_cast<float>(_choices.size()), _scrollTweenDurationMax);
    const float target = _scrollEndPosition == ScrollEndPositions::FirstElement ? 0 : 0.5f;
    _scrollRect->setHorizontalPosition(1);
    _scrollTween =
        engine::glide::value<float>(
            *this, [this] { return _scrollRect->normalizedPosition().x; },
            [this](float position) { _scrollRect->setHorizontalPosition(position); }, target, seconds)
            .delay(_scrollDelay);
}

void ChoicesPopup::update() {
    APopup::update();
    _currentTime += engine::Session::current().clock().deltaTime();
    // From the first selection on, OK works only while the row stands still; a swipe disables it
    // until the velocity is back at zero.
    if (_startTrackScroll) {
        _okButton->setInteractable(_scrollRect->velocity() == engine::Vec2());
    }
}

void ChoicesPopup::Select(Choice& card) {
    auto* farm = VistasSwitchController::ActiveFarm();
    // A tap is dropped during a payment, without a farm, or too soon after the last one: with a
    // _delayToPick of 0.1, a tap 0.05 seconds later does nothing. The time starts at the full
    // delay in enabled, so the first tap isn't held up.
    if (_okButtonClicked || _currentTime < _delayToPick || !farm) return;
    _currentTime = 0;
    StopBlinking();
    for (const auto& one : _choices) {
        if (one && one->BlinkEffect()) one->BlinkEffect()->Rewind();
    }
    _okButton->setInteractable(true);
    _startTrackScroll = true;
    _selectedChoice = card.Info();
    if (Data()->IgnoreNonExistentTasks) {
        farm->ShowChoicePreviewForLocation(*_selectedChoice, _selectedChoice->groupName);
    } else {
        farm->ShowChoicePreview(*_selectedChoice);
    }
    // Puts the saved looks back on the other things of the location. The previewed one is left
    // out, or its saved look would replace the preview.
    if (CanCancel()) ShowSavedStates(_selectedChoice->taskName);
    auto* points = DesignPoints();
    // When the points panel already tells the name of the look, the card doesn't show it a second
    // time.
    const bool isNameSaid =
        points && points->Preview({card.Name(), card.Points(), card.Extra(), card.node()});
    for (const auto& one : _choices) {
        const bool isSelected = one.get() == &card;
        if (!one) continue;
        one->SetGlow(isSelected);
        one->SetShowName(isSelected && !isNameSaid);
    }
}

// Looks are compared by pointer, which works because _selectedChoice is taken from the card
// itself. With nothing selected the result is -1, so SetNextChoice starts at card 0.
int ChoicesPopup::SelectedIndex() const {
    const auto selected = std::ranges::find_if(_choices, [&](const auto& card) {
        return card && _selectedChoice && card->Info() == _selectedChoice;
    });
    return selected == _choices.end() ? -1 : static_cast<int>(selected - _choices.begin());
}

// An index outside the row does nothing, so SetNextChoice stays on the last card once it is there.
void ChoicesPopup::SetChoiceIfExists(int index) {
    if (index >= 0 && index < std::ssize(_choices) && _choices[static_cast<std::size_t>(index)])
        Select(*_choices[static_cast<std::size_t>(index)]);
}

void ChoicesPopup::ShowSavedStates(const std::string& exceptObject) const {
    if (!_location) return;
    for (const Tillwick::StateData& state : _allTasksForLocation) {
        if (state.objId != exceptObject) _location->SetState(state, false);
    }
}

void ChoicesPopup::OkButtonClickHandler() {
    auto* farm = VistasSwitchController::ActiveFarm();
    if (_okButtonClicked || !_selectedChoice || !farm) return;
    // Set before any payment starts. Each way that ends unpaid has to reset it, or neither OK nor
    // the cards would react again.
    _okButtonClicked = true;
    if (OfferVideo()) return;
    if (!farm->IsEnoughCoinsForChoice(*_selectedChoice, false)) {
        _okButtonClicked = false;
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ShowStore("ChoicesPopup");
        return;
    }
    if (farm->CommitChoiceSelection(*_selectedChoice, _previousChoice.get(), false)) {
        AwardAndFinish(this).forget();
    } else {
        _okButtonClicked = false;
    }
}

// True means that the payment has been handed over, and that the video or the Closed callback sets
// _okButtonClicked and finishes. False, also when the window can't be shown, makes the caller go
// on with coins.
bool ChoicesPopup::OfferVideo() {
    const int price = CanCancel() ? _selectedChoice->changeCoinCost : _selectedChoice->initialCoinCost;
    const auto* ads = AM::Find<Tillwick::IAdsFeature>();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (price <= 0 || !_selectedChoice->isAdsRewarded || !popups || !_offersVideos) return false;
    // Where no video is left by now, the window asks before it takes coins.
    if (_selectedChoice->isOnlyRv && ads && ads->CanShowRewardedVideo("Choices")) {
        PayWithVideo(engine::Ref(this)).forget();
        return true;
    }
    Marrowtap::PopupCallbacks callbacks;
    // This window may be gone by the time the other one closes, hence the ref and its test. A
    // cancel there means that nothing was paid, so OK is released; otherwise the look is already
    // committed and only the closing steps remain.
    callbacks.Closed = [self = engine::Ref(this)](bool cancelled, const std::any&) {
        if (!self) return;
        self->_okButtonClicked = !cancelled;
        if (!cancelled) AwardAndFinish(self).forget();
    };
    return popups->Show(
        PopupID::choices_coin_or_ads, ChoicesCoinOrAdsPopupInData{_selectedChoice, _previousChoice, price},
        {.Name = "choices_coin_or_ads", .TriggerPlace = "ChoicesPopup"}, std::move(callbacks));
}

engine::Task<void> ChoicesPopup::PayWithVideo(engine::Ref<ChoicesPopup> self) {
    // The payment doesn't depend on this window: if it is gone afterwards, the look stays
    // committed and only the award and the closing are skipped.
    const bool isPaid =
        co_await ChoicesCoinOrAdsPopup::PayWithVideo(self->_selectedChoice, self->_previousChoice);
    if (!self) co_return;
    self->_okButtonClicked = isPaid;
    if (isPaid) co_await AwardAndFinish(self);
}

Tillwick::Presentation::IDesignPointsPanel* ChoicesPopup::DesignPoints() const {
    return node().getInChildren<Tillwick::Presentation::IDesignPointsPanel>(true);
}

// Waits for the panel to award the points of the chosen card, and goes straight on when there is
// no panel or the card has 0 points. The window is tested again after the wait, because it may
// have been closed meanwhile.
engine::Task<void> ChoicesPopup::AwardAndFinish(engine::Ref<ChoicesPopup> self) {
    auto* points = self->DesignPoints();
    const auto card = std::ranges::find_if(
        self->_choices, [&](const auto& one) { return one && one->Info() == self->_selectedChoice; });
    if (points && card != self->_choices.end() && (*card)->Points() > 0) {
        co_await points->AwardAsync({static_cast<int>(card - self->_choices.begin()),
                                     self->_selectedChoice->choiceID, (*card)->Cost(), CanCancel()});
    }
    if (self && self->IsShowing()) self->Finish();
}

void ChoicesPopup::Finish() {
    auto& player = AM::Get<Player>();
    const auto* saved = player.VistasState().find(_selectedChoice->taskName);
    auto* placements = AM::Find<Tillwick::PlacementCollection>();
    // Only a real change is reported: if state 2 was saved at the opening and is still saved now,
    // the placement isn't invoked.
    if (placements && saved && saved->stateId != _selectedChoice->oldOrdinal) {
        (*placements)["ChoiceSelected"];
        placements->Invoke("ChoiceSelected", Tillwick::PlacementArgs(_selectedChoice->initialCoinCost > 0));
    }
    auto* camera = AM::Scene<PinchZoom>();
    if (camera && CanCancel()) camera->SetIsPinchOn(true);
    Sound::Play(Sound::AudioIndex::reward);
    Hide(false);
    player.SetChanged();
}

void ChoicesPopup::CancelButtonClickHandler() {
    if (!IsShowing()) return;
    StopBlinking();
    // Before the first tap there is no selected look, and the farm is handed null.
    if (auto* farm = VistasSwitchController::ActiveFarm()) farm->CancelChoiceSelection(_selectedChoice.get());
    ShowSavedStates({});
    Hide(true);
}

void ChoicesPopup::OnHiding() {
    _scrollTween.kill();
    StopBlinking();
    GenericPopup::OnHiding();
}

// Both have to be killed: the first may still be waiting to start the repeat, and a repeat that
// has started would run on without end.
void ChoicesPopup::StopBlinking() {
    _waitTween.kill();
    _waitRowTween.kill();
}

}  // namespace Kestrova::Vistas
