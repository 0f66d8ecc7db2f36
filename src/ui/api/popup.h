#pragma once

#include <any>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>

#include "effects/base_effect.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/tween/curve.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "ui/api/popup_data.h"
#include "ui/api/popups.h"
#include "ui/api/ui_scene_behaviour.h"

namespace Marrowtap {

// A window over the game, on the root of its template. The popup manager makes it, shows it and takes it away; it stays
// switched off until it is shown. Derive from GenericPopup, which knows the types of what goes in and comes out.
//
// It is hidden, showing, or leaving: from the call of `Hide` on it no longer counts as open, while its node stays
// active until the animation has ended.
class APopup : public UISceneBehaviour {
    ENGINE_TYPE(APopup, UISceneBehaviour)

public:
    ENGINE_MEMBER_ENUM(AnimType, int, Fade, Zoom, MoveFromTop, MoveFromSide, MoveFromBottom, Custom)

    PopupID ID() const { return _id; }
    bool ClosesWithBackKey() const { return canAndroidBackClosePopup || _isDissmissable; }
    bool ShowsOnce() const { return showOnce; }
    bool IsShowing() const { return isShowing; }
    // Not in the first half second after it has opened, or what lay above it has closed: whoever taps twice then means
    // what he saw there before, and is sold nothing.
    bool HasBeenSeen() const;
    void ComeToTop();
    // What only flies by leaves the window below free.
    bool LiesOverOthers() const { return background && background->takesTouches(); }
    bool IsInProcessOfHiding() const { return _isInProcessOfHiding; }
    // What holds as long as it is shown, until it begins to leave.
    engine::Scope& whileShowing() { return _whileShowing; }

    virtual void Initialize(PopupID id, IPopupManager* manager);
    // Without data, after the delay that the popup asks for.
    void ShowAfterDelay();
    // False when the popup can't do with this data; it then stays as it was and nobody is called. While it is shown
    // already, it only takes over data and callbacks, and the earlier opener hears that he was cancelled. One that
    // fails while it is filled is gone in the next frame, as cancelled.
    bool Show(std::any inData, PopupCallbacks callbacks = {}, std::optional<PopupEventData> eventData = {});
    // False when the popup doesn't give back such data; it then stays. `customCloseCompleted` hears of the end beside
    // the opener.
    bool Hide(bool cancelled, std::any outData = {}, PopupCloseCompleted customCloseCompleted = {});
    // The player's way out, by the close button, the shade or the back key: what must follow when he leaves without an
    // answer stands here.
    virtual void OnHideButton() { Hide(true); }

    // With the popup as the sender.
    engine::Event<APopup&> Presented, Dismissed;

    void created() override;
    void update() override;
    void disabled() override;

protected:
    virtual bool AcceptsInData(const std::any& data) const = 0;
    virtual bool AcceptsOutData(const std::any& data) const = 0;
    // Fills the popup. The base takes the completion over and plays the sound.
    virtual void Showing(engine::Completion<> completion) = 0;
    virtual void OnHiding();
    // Each `interval` seconds.
    virtual void UpdateEverySecond() {}

    void OnShowingBase(engine::Completion<> completion);
    const std::any& InData() const { return _inData; }
    // Once it leaves: whether without an answer.
    bool WasCancelled() const { return wasCancelled; }

    // Either of them lets the back key close it.
    bool canAndroidBackClosePopup = false, _isDissmissable = true;
    // The panel jumps up a little too far and settles: so do all popups whose data say nothing else.
    AnimType animType = AnimType::Zoom;
    float animDuration = 0.3f, reverseAnimDuration = 0.12f;
    engine::Curve animCurve = engine::Curve::through({{0, 0.6f}, {0.6f, 1.05f}, {1, 1}});
    engine::Ref<engine::RectTransform> animContainer;
    engine::Ref<engine::Image> background;
    float backgroundAlpha = 0.62f;
    engine::Ref<engine::Button> _closeButton;
    engine::Ref<Kestrova::Tillwick::BaseEffect> showEffect, hideEffect;
    // How far beyond the screen's edge a moving popup begins.
    float moveFromTopAnimYOffset = 100, moveFromTopAnimXOffset = 100;
    engine::Ease animEaseIn = engine::Ease::Linear, animEaseOut = engine::Ease::Linear;
    bool AutoHide = false;
    float _delayOnShow = 0;
    bool showOnce = true;
    int interval = 1;

private:
    void PlayShowAnimation();
    void PlayHideAnimation(PopupCloseCompleted customCloseCompleted);
    void FadeBackground(float alpha, float duration);
    // Where the panel waits outside of the screen.
    engine::Vec2 HiddenPlace() const;
    void SendOpened(const PopupEventData& eventData) const;
    void InvokeCompletionCallback();
    void DeActivate();

    PopupID _id{};
    IPopupManager* _manager = nullptr;
    bool isShowing = false, _isInProcessOfHiding = false, _isDeactivating = false, _hasFailed = false;
    engine::Scope _whileShowing;
    std::optional<engine::Vec2> _restingPlace;
    engine::Tween _movement, _backgroundFade;
    std::any _inData, _outData;
    PopupClosed callback;
    PopupCloseCompleted popupClosedCompleted;
    engine::Completion<> completionCallback;
    bool wasCancelled = false;
    double nextTime = 0, _seenSince = 0;
};

// For popups that take or return nothing.
struct DummyPopupData {};

template <class TInData, class TOutData = DummyPopupData>
class GenericPopup : public APopup {
public:
    using InDataType = TInData;
    using OutDataType = TOutData;

    // None when it was opened without.
    const TInData* Data() const { return std::any_cast<TInData>(&InData()); }

    // Ends when the popup begins to leave: cancelled with it, otherwise with its out-data, or none.
    engine::Task<std::optional<TOutData>> ShowAsync(std::any data) {
        engine::CompletionSource<std::optional<TOutData>> closed;
        PopupCallbacks callbacks;
        callbacks.Closed = [closed](bool cancelled, const std::any& outData) {
            if (cancelled) {
                closed.trySetCancelled();
                return;
            }
            const TOutData* result = std::any_cast<TOutData>(&outData);
            closed.trySetResult(result ? std::optional<TOutData>(*result) : std::nullopt);
        };
        if (!Show(std::move(data), std::move(callbacks))) closed.trySetCancelled();
        return closed.task();
    }

protected:
    // The hook that popups override to fill themselves; they call the base first or last.
    virtual void OnShowing(const TInData* data, engine::Completion<> completionAware) {
        OnShowingBase(std::move(completionAware));
    }

    bool AcceptsInData(const std::any& data) const override {
        return !data.has_value() || std::any_cast<DummyPopupData>(&data) || std::any_cast<TInData>(&data);
    }
    bool AcceptsOutData(const std::any& data) const override {
        return !data.has_value() || std::any_cast<TOutData>(&data);
    }

private:
    void Showing(engine::Completion<> completion) final { OnShowing(Data(), std::move(completion)); }
};

// A popup without data or behaviour of its own.
class DummyPopup : public GenericPopup<DummyPopupData> {
    ENGINE_TYPE(DummyPopup, APopup)
};

}  // namespace Marrowtap

namespace Crossloom {

// Says how many shovels the farm needs, each time it appears.
class BaseTopDownPopup : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(BaseTopDownPopup, Marrowtap::APopup)

public:
    void enabled() override;

private:
    engine::Ref<engine::Text> textToChange;
};

// On the root of a template whose popup stands further down.
class PopupHolder final : public engine::Component {
    ENGINE_TYPE(PopupHolder, engine::Component)

public:
    Marrowtap::APopup* Popup() const { return popup.get(); }

private:
    engine::Ref<Marrowtap::APopup> popup;
};

}  // namespace Crossloom
