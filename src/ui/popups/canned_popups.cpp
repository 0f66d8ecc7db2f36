/*
 * Fills a set of ready-made popups and ties their buttons to an answer, a closing or a step
 * elsewhere in the game. Buttons wired in created stay wired for the popup's life, while those of
 * the two-button popup are wired anew for each showing. The overrides of OnShowing and OnHiding
 * also call the GenericPopup ones, which the common course of a popup relies on. A failed purchase
 * leads on to another popup once its own is hiding.
 */
#include "ui/popups/canned_popups.h"

#include <utility>

#include "ads/api/no_ads.h"
#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "level/api/running_level.h"
#include "platform/services.h"
#include "player/api/player_world.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

using engine::Completion;
using Marrowtap::IPopupManager;

ENGINE_DESCRIBE(TwoButtonsPopup) {
    FIELD(_titleText);
    FIELD(_descriptionText);
    FIELD(_leftButtonText);
    FIELD(_rightButtonText);
    FIELD(_leftButton);
    FIELD(_rightButton);
}

void TwoButtonsPopup::OnShowing(const TwoButtonsInData* data, Completion<> completionAware) {
    // Without data, the texts and callbacks of the showing before stay in place.
    if (data) {
        _onAccept = data->CallbackOnOk;
        _onDecline = data->CallbackOnCancel;
        SetLocalizedText(_titleText.get(), data->TitleText);
        SetLocalizedText(_descriptionText.get(), data->DescriptionText);
        SetLocalizedText(_leftButtonText.get(), data->LeftButtonText);
        SetLocalizedText(_rightButtonText.get(), data->RightButtonText);
    }
    // These end with the showing. Bound to life() instead, they would pile up, and at the second
    // showing one press would answer twice.
    _leftButton->onClick.subscribe(whileShowing(), [this] { Answer(_onDecline); });
    _rightButton->onClick.subscribe(whileShowing(), [this] { Answer(_onAccept); });
    GenericPopup::OnShowing(data, std::move(completionAware));
}

void TwoButtonsPopup::Answer(std::function<void()> callback) {
    // The callback is a copy, so it stays whole even if it leads to new data for this popup. Both
    // answers then close with cancelled as false; which one was given shows in the callback that
    // ran.
    if (callback) callback();
    Hide(false);
}

ENGINE_DESCRIBE(AreYouSureLooseProgressPopup) {
    OPTIONAL(_mainAnimator);
    FIELD(_quitButton);
    FIELD(_keepButton);
}

void AreYouSureLooseProgressPopup::created() {
    APopup::created();
    _quitButton->onClick.subscribe(life(), [this] { Exit(); });
    _keepButton->onClick.subscribe(life(), [this] { Hide(true); });
    // An animator that was assigned wins over the node's own. There may be neither, so OnHiding
    // checks again.
    if (!_mainAnimator) _mainAnimator = node().get<engine::Animator>();
}

void AreYouSureLooseProgressPopup::OnShowing(const AreYouSureInData* data, Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Set to false when there is no data, so that an earlier showing's choice doesn't carry over.
    _isSeasonalTransition = data && data->MoveToSeasonal;
}

void AreYouSureLooseProgressPopup::Exit() {
    // Read before Hide, which calls the opener back; if that shows the popup again, the field may
    // change.
    const bool moveToSeasonal = _isSeasonalTransition;
    Hide(true);
    if (auto* level = AM::Scene<TillwickShared::Game::IRunningLevel>()) level->QuitLevel(moveToSeasonal);
}

void AreYouSureLooseProgressPopup::OnHiding() {
    if (_mainAnimator) _mainAnimator->play("out");
    GenericPopup::OnHiding();
}

ENGINE_DESCRIBE(LoadingPopup) {
    FIELD(DestinationScene);
    FIELD(loadingDelay);
    FIELD(loadingSlider);
}

void LoadingPopup::OnShowing(const LoadingPopupInData* data, Completion<>) {
    SetVisualProgressOfLoading(0);
    GenericPopup::OnShowing(data, {});
    float delay = loadingDelay;
    if (data) {
        DestinationScene = data->DestinationScene;
        // Delays from 0 up to but not including 10 are taken: 3 replaces loadingDelay, while -1 or
        // 12 leaves it in force.
        if (data->Delay >= 0 && data->Delay < 10) delay = data->Delay;
    }
    // AutoHide wins over both delays.
    if (AutoHide) delay = 0;
    delayedCall(delay, [this] { Hide(false); });
}

void LoadingPopup::SetVisualProgressOfLoading(float progress) {
    loadingSlider->setValue(progress);
}

ENGINE_DESCRIBE(ComingSoonPopup) {
    FIELD(_backCloseButton);
}

void ComingSoonPopup::created() {
    APopup::created();
    _backCloseButton->onClick.subscribe(life(), [] {
        // This closes whichever popup the manager holds as active, and does nothing without a
        // manager.
        if (auto* popups = AM::Find<IPopupManager>()) popups->CloseActivePopup();
    });
}

ENGINE_DESCRIBE(NoInternetConnectionPopup) {
    OPTIONAL(_mainAnimator);
    FIELD(_leftButton);
    FIELD(_rightButton);
    FIELD(_text);
}

void NoInternetConnectionPopup::created() {
    APopup::created();
    if (!_mainAnimator) _mainAnimator = node().get<engine::Animator>();
    // The cancelled flag is what tells the opener which button was pressed: true for the left one,
    // false for the right one.
    _leftButton->onClick.subscribe(life(), [this] { Hide(true); });
    _rightButton->onClick.subscribe(life(), [this] { Hide(false); });
}

void NoInternetConnectionPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                          engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Nobody can be freed from ads that he doesn't see.
    const auto* noAds = AM::Find<INoAdsStatus>();
    // Without the service nothing is for sale, and the shorter text is shown.
    const bool isForSale = noAds && !noAds->IsNoAdsActive();
    // Set at each showing, because ads may have been removed since the last one.
    _rightButton->node().setActive(isForSale);
    if (isForSale) {
        SetLocalizedTextId(
            _text.get(), "no_connection.text",
            "Please check your internet connection. Without ads, you can play here offline, too.");
    } else {
        SetLocalizedTextId(_text.get(), "no_connection.check", "Please check your internet connection.");
    }
}

void NoInternetConnectionPopup::OnHiding() {
    if (_mainAnimator) _mainAnimator->play("out");
    GenericPopup::OnHiding();
}

ENGINE_DESCRIBE(CreditsPopup) {
    FIELD(_secondCloseButton);
    FIELD(_thirdCloseButton);
    FIELD(_dictionaryNotice);
}

void CreditsPopup::created() {
    APopup::created();
    const auto notice = engine::Assets::current().find<engine::TextAsset>("definitions/notice");
    if (notice) _dictionaryNotice->setText(notice->text());
    // Either button may be missing. Those present take the same way out as the main close button,
    // which APopup::created wires.
    for (const auto& button : {_secondCloseButton, _thirdCloseButton}) {
        if (button) button->onClick.subscribe(life(), [this] { OnHideButton(); });
    }
}

ENGINE_DESCRIBE(ExitGamePopup) {
    FIELD(_yesButton);
    FIELD(_noButton);
}

void ExitGamePopup::created() {
    APopup::created();
    _yesButton->onClick.subscribe(life(), [this] {
        platform::Services::current().desktop->moveToBackground();
        Hide(false);  // who comes back has answered already
    });
    _noButton->onClick.subscribe(life(), [this] { OnHideButton(); });
}

ENGINE_DESCRIBE(ProductPurchaseFailedPopup) {}

void ProductPurchaseFailedPopup::OnHiding() {
    // The manager must hear that this popup is hiding before it is asked to show the next one.
    GenericPopup::OnHiding();
    auto* popups = AM::Find<IPopupManager>();
    if (!AM::Find<IGameManager>() || !popups) return;
    const auto* lives = AM::Find<ILivesRefill>();
    // With 0 lives the next popup is out_of_lives. With 1 or more, or without the lives service,
    // it is out_of_moves.
    const bool isOutOfLives = lives && lives->CurrentLives() < 1;
    const PopupID next = isOutOfLives ? PopupID::out_of_lives : PopupID::out_of_moves;
    if (popups->HasActivePopup(next)) return;  // he was buying from there
    popups->Show(next, {},
                 {engine::enumName(next), false,
                  isOutOfLives ? "PurchaseFailed::Lives<0" : "PurchaseFailed::Lives>0"});
}

}  // namespace Kestrova::Tillwick::Presentation
