/*
 * Takes a popup from opening to closing. Show stores data and callbacks, switches the node on,
 * starts the animation and lets the derived class fill itself in. Hide tells the opener, starts
 * the way out and ends the subscriptions of the showing; when the animation is over, the node goes
 * off, the completions run and the manager may release the popup. isShowing and
 * _isInProcessOfHiding carry the state between these steps, and callbacks may open the popup again
 * in between. A small component at the end writes a shovel count on a label.
 */
#include "ui/api/popup.h"
#include "host/api/event.h"

#include <algorithm>
#include <utility>

#include "core/api/analytics_event.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas.h"
#include "host/api/am.h"
#include "store/api/in_app_triggers.h"
#include "ui/api/audio.h"
#include "ui/api/popup_id.h"
#include "ui/popups/ui_animation.h"
#include "vistas/api/vistas_switch_controller.h"

namespace Marrowtap {

namespace glide = engine::glide;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::Event;
using Kestrova::Tillwick::GameMode;
using Kestrova::Tillwick::IGameManager;

ENGINE_DESCRIBE(UISceneBehaviour) {}

engine::RectTransform* UISceneBehaviour::RectT() const {
    return node().rectangle();
}

engine::CanvasGroup& UISceneBehaviour::CG() {
    // Looked up once, added to the node if missing, then kept.
    if (!_canvasGroup) _canvasGroup = node().get<engine::CanvasGroup>();
    if (!_canvasGroup) _canvasGroup = &node().add<engine::CanvasGroup>();
    return *_canvasGroup;
}

ENGINE_DESCRIBE(APopup) {
    FIELD(canAndroidBackClosePopup);
    FIELD(_isDissmissable);
    FIELD(animType);
    FIELD(animDuration);
    FIELD(reverseAnimDuration);
    FIELD(animCurve);
    OPTIONAL(animContainer);
    OPTIONAL(background);
    FIELD(backgroundAlpha);
    OPTIONAL(_closeButton);
    OPTIONAL(showEffect);
    OPTIONAL(hideEffect);
    FIELD(moveFromTopAnimYOffset);
    FIELD(moveFromTopAnimXOffset);
    FIELD(animEaseIn);
    FIELD(animEaseOut);
    FIELD(AutoHide);
    FIELD(_delayOnShow);
    FIELD(showOnce);
    FIELD(interval);
    OPERATION(OnHideButton);
}

ENGINE_DESCRIBE(DummyPopup) {}

void APopup::Initialize(PopupID id, IPopupManager* manager) {
    _id = id;
    _manager = manager;
}

void APopup::created() {
    // Due at once, so the first update already calls UpdateEverySecond.
    nextTime = engine::Session::current().clock().time();
    if (_closeButton) _closeButton->onClick.subscribe(life(), [this] { OnHideButton(); });
    // Not as late as its memory goes: what runs then may need the services.
    life().onEnd([this] { _whileShowing.end(); });
    // One of its own, so that touches don't fall through the popup while it fades.
    CG();
}

void APopup::update() {
    if (engine::Session::current().clock().time() < nextTime) return;
    // Counted from the due time, not from now, so ticks don't drift. After a stall the missed ones
    // are made up, one per update: with an interval of 1, a jump from 10 to 13 brings several
    // calls in a row.
    nextTime += interval;
    UpdateEverySecond();
}

void APopup::disabled() {
    // Covers a node that is switched off from outside, where no hide animation will report the
    // end. DeActivate sets the flag because it makes this call itself, later.
    if (!_isDeactivating) InvokeCompletionCallback();
}

bool APopup::HasBeenSeen() const {
    return engine::Session::current().clock().time() - _seenSince >= 0.5;
}

void APopup::ComeToTop() {
    _seenSince = engine::Session::current().clock().time();
}

void APopup::ShowAfterDelay() {
    glide::call(*this, std::max(_delayOnShow, 0.0f), [this] { Show({}); });
}

bool APopup::Show(std::any inData, PopupCallbacks callbacks, std::optional<PopupEventData> eventData) {
    // Checked before anything is changed, so a refused call leaves a running showing and its
    // callbacks untouched.
    if (!AcceptsInData(inData)) {
        engine::logError("<color=red><b>[GENERIC POPUP SHOW]</b></color> in data for popup " + node().name() +
                         " is of another type!!!");
        return false;
    }
    // Dummy data stands for none.
    if (std::any_cast<DummyPopupData>(&inData)) inData.reset();
    if (background) background->setAlpha(0);

    // The new callbacks are in place before the old ones run, since an old one may call Show
    // itself.
    const PopupClosed earlierClosed = std::exchange(callback, std::move(callbacks.Closed));
    const PopupCloseCompleted earlierCompleted =
        std::exchange(popupClosedCompleted, std::move(callbacks.CloseCompleted));
    const std::any earlierData = std::exchange(_inData, std::move(inData));
    // Already open: the earlier opener is told that its showing was cancelled, and the popup stays
    // up with the new data. Neither the animation nor Showing runs again.
    if (isShowing) {
        if (earlierClosed) earlierClosed(true, {});
        if (earlierCompleted) earlierCompleted(this, true, earlierData, {});
        return true;
    }

    isShowing = true;
    ComeToTop();
    _hasFailed = false;
    node().setActive(true);
    CG().setInteractable(true);
    if (showEffect) showEffect->Play();
    PlayShowAnimation();
    if (!engine::guarded("Popup " + node().name(), [&] { Showing(std::move(callbacks.Completion)); })) {
        // Makes Hide skip the way out. The result is still true, because the data was accepted;
        // the opener learns of the failure through its closing callbacks, with cancelled set.
        _hasFailed = true;
        Hide(true);
        return true;
    }
    // Sent after Showing has succeeded, so a popup that failed isn't counted as opened.
    if (eventData) SendOpened(*eventData);
    if (callbacks.Showing) engine::guarded("PopupShowing", [&] { callbacks.Showing(*this, _inData); });
    Presented.raise(*this);
    return true;
}

void APopup::OnShowingBase(engine::Completion<> completion) {
    engine::logInfo("[POPUP] " + engine::enumName(_id) + " showing.");
    if (completion) completionCallback = std::move(completion);
    Sound::Play(Sound::AudioIndex::popup_opening);
}

void APopup::SendOpened(const PopupEventData& eventData) const {
    auto event = Event("popup_opened");
    // Empty texts and zeros are left out of the event, so a start_ts of 0 doesn't appear. Type,
    // header and message are added without this check.
    const auto add = [&event](const char* name, const std::string& value) {
        if (!value.empty()) event.AddParameter(name, value);
    };
    const auto addNumber = [&event](const char* name, std::int64_t value) {
        if (value != 0) event.AddParameter(name, value);
    };
    event.AddParameter("type", eventData.Name).AddFunnel(eventData.Funnel);
    add("trigger", eventData.Trigger);
    if (const auto& triggers = eventData.TriggersData) {
        add("login_trigger", triggers->login_trigger);
        addNumber("after_x_levels_trigger", triggers->after_x_levels_trigger);
        addNumber("start_ts", triggers->start_ts);
        addNumber("end_ts", triggers->end_ts);
        add("inapp_type", triggers->inapp_type);
        add("challenge_type", triggers->challenge_type);
        addNumber("challenge_param_x", triggers->challenge_param_x);
        add("challenge_param_y", triggers->challenge_param_y);
        add("trigger_frequency", triggers->trigger_frequency);
    }
    event.AddParameter("header", eventData.Header).AddParameter("message", eventData.Message);
    if (eventData.IsInapp || eventData.Name == "personal_offer") event.AddParameter("popup_id", eventData.Id);
    const auto* manager = AM::Find<IGameManager>();
    const auto* farms = AM::Scene<Kestrova::Tillwick::IVistasSwitchController>();
    // The season's name is added when the game is in that mode and the scene has the controller to
    // ask.
    if (manager && farms && manager->CurrentGameMode() == GameMode::SeasonRoom) {
        event.AddParameter("seasonal_name", farms->SeasonalRoomFarmType());
    }
    event.Send();
}

bool APopup::Hide(bool cancelled, std::any outData, PopupCloseCompleted customCloseCompleted) {
    if (hasEnded()) return false;
    if (!AcceptsOutData(outData)) {
        engine::logWarning("<color=red><b>[GENERIC POPUP HIDE]</b></color> out data for popup " +
                           node().name() + " is of another type!!!");
        return false;
    }
    // Not open, or already on its way out: listeners hear Dismissed, but the opener's callbacks
    // don't run a second time.
    if (!isShowing) {
        Dismissed.raise(*this);
        return true;
    }
    _isInProcessOfHiding = true;
    // Changed before any callback runs, so a Hide called from inside one ends in the branch above
    // instead of starting over.
    isShowing = false;
    wasCancelled = cancelled;
    _outData = std::move(outData);
    // No button can be pressed during the way out.
    CG().setInteractable(false);
    if (hideEffect) hideEffect->Play();
    // The rest must happen whatever the opener does: a popup that doesn't leave blocks the game.
    if (const PopupClosed closed = std::exchange(callback, nullptr)) {
        engine::guarded("PopupClosed", [&] { closed(cancelled, _outData); });
    }
    PlayHideAnimation(std::move(customCloseCompleted));
    engine::guarded("OnHiding", [this] { OnHiding(); });
    // Ended after OnHiding, which can still count on the subscriptions of this showing.
    _whileShowing.end();
    Dismissed.raise(*this);
    return true;
}

void APopup::OnHiding() {
    if (_manager) _manager->OnPopupHiding(*this);
}

void APopup::PlayShowAnimation() {
    // A way out that is still moving would otherwise reach its end and switch off the popup now
    // being shown.
    _movement.kill();
    switch (animType) {
        case AnimType::Fade:
        case AnimType::Zoom: {
            const bool zooms = animType == AnimType::Zoom;
            const auto play = [this](engine::Node& target, UIAnimation::Type type, UIAnimation::Style style) {
                UIAnimation& animation = UIAnimation::FromTo(target, type, 0, 1, animDuration);
                animation.style = style;
                animation.animationCurve = animCurve;
                animation.startOnFirstFrame = true;
                // An animation left over from hiding may still carry that end, which would
                // deactivate the popup.
                animation.OnAnimationFinished = nullptr;
                animation.Play();
            };
            play(node(), UIAnimation::Type::Alpha,
                 zooms ? UIAnimation::Style::EaseOut : UIAnimation::Style::Linear);
            // The scale follows animCurve, while the alpha above eases out by itself.
            if (zooms && animContainer) {
                play(animContainer->node(), UIAnimation::Type::ScaleX, UIAnimation::Style::Custom);
                play(animContainer->node(), UIAnimation::Type::ScaleY, UIAnimation::Style::Custom);
            }
            // They fade with the whole popup.
            if (background) background->setAlpha(backgroundAlpha);
            break;
        }
        case AnimType::MoveFromTop:
        case AnimType::MoveFromSide:
        case AnimType::MoveFromBottom:
            FadeBackground(backgroundAlpha, animDuration);
            if (!animContainer) {
                engine::logWarning("<color=yellow>Anim Container is NULL!</color>");
                break;
            }
            // Read at the first showing and kept. Later the container may be caught halfway, and
            // that place would become its new home.
            if (!_restingPlace) _restingPlace = animContainer->anchoredPosition();
            animContainer->setAnchoredPosition(HiddenPlace());
            // Unscaled, so it also moves while the game's time stands still.
            _movement =
                glide::moveAnchored(*animContainer, *_restingPlace, animDuration).ease(animEaseIn).unscaled();
            break;
        case AnimType::Custom:
            FadeBackground(backgroundAlpha, animDuration);
            break;
    }
}

void APopup::PlayHideAnimation(PopupCloseCompleted customCloseCompleted) {
    _movement.kill();
    // The completion, data and flag are taken out before DeActivate, whose callback may show the
    // popup again and overwrite them. The order is fixed: node off and CloseCompleted, then the
    // caller's own callback, then the completion.
    const auto finish = [this, customCloseCompleted = std::move(customCloseCompleted)] {
        const engine::Completion<> completion = std::exchange(completionCallback, nullptr);
        const std::any inData = _inData, outData = _outData;
        const bool cancelled = wasCancelled;
        DeActivate();
        if (customCloseCompleted) customCloseCompleted(this, cancelled, inData, outData);
        completion();
    };
    if (_hasFailed) {
        _movement = glide::call(*this, 0, finish);
        return;
    }
    switch (animType) {
        case AnimType::MoveFromTop:
        case AnimType::MoveFromSide:
        case AnimType::MoveFromBottom: {
            // A reverse duration of 0 means as long as the way in: 0.3 in and 0 back gives 0.3.
            // The custom and fading kinds take 0 as it is.
            const float duration = reverseAnimDuration > 0 ? reverseAnimDuration : animDuration;
            if (animType != AnimType::MoveFromSide) FadeBackground(0, duration);
            // HiddenPlace needs the resting place, so without it nothing moves; the end still
            // waits for the duration, in which the background can fade.
            if (!animContainer || !_restingPlace) {
                _movement = glide::call(*this, duration, [finish] { finish(); });
                break;
            }
            _movement = glide::moveAnchored(*animContainer, HiddenPlace(), duration)
                            .ease(animEaseOut)
                            .unscaled()
                            .onComplete([this, finish] {
                                // Back home before finish runs, since that may open the popup
                                // again.
                                animContainer->setAnchoredPosition(*_restingPlace);
                                finish();
                            });
            break;
        }
        case AnimType::Custom:
            FadeBackground(0, std::max(reverseAnimDuration, 0.0f));
            _movement = glide::call(*this, std::max(reverseAnimDuration, 0.0f), [finish] { finish(); });
            break;
        // Fade and Zoom both leave by alpha alone; the scale isn't run backwards.
        default: {
            UIAnimation& animation =
                UIAnimation::FromTo(node(), UIAnimation::Type::Alpha, 1, 0, reverseAnimDuration);
            animation.style = UIAnimation::Style::Linear;
            animation.startOnFirstFrame = true;
            animation.OnAnimationFinished = [finish](engine::Node&) { finish(); };
            animation.Play();
            break;
        }
    }
}

void APopup::FadeBackground(float alpha, float duration) {
    if (!background) return;
    // Two fades at once would pull the alpha in different directions.
    _backgroundFade.kill();
    _backgroundFade = glide::fade(*background, alpha, duration).unscaled();
}

engine::Vec2 APopup::HiddenPlace() const {
    const engine::Canvas* canvas = engine::Canvas::of(node());
    const engine::RectTransform* screen = canvas ? canvas->root().node().rectangle() : nullptr;
    // Without a canvas the reference size stands in for the screen.
    const engine::Vec2 size =
        screen ? engine::Vec2{screen->width(), screen->height()} : engine::Canvas::referenceSize;
    switch (animType) {
        case AnimType::MoveFromSide:
            // A whole screen away, plus the offset: with a width of 1000, an offset of 50 and a
            // resting place of (0, -20) this is (1050, -20). The resting place must be known by
            // now.
            return {size.x + moveFromTopAnimXOffset, _restingPlace->y};
        case AnimType::MoveFromBottom:
            return {_restingPlace->x, -size.y - moveFromTopAnimYOffset};
        default:
            return {_restingPlace->x, size.y + moveFromTopAnimYOffset};
    }
}

void APopup::InvokeCompletionCallback() {
    // Taken out before the call, so each one runs once even if both disabled and DeActivate come
    // here, and a Show from inside it can store the next.
    if (const PopupCloseCompleted completed = std::exchange(popupClosedCompleted, nullptr)) {
        engine::guarded("PopupCloseCompleted",
                        [&] { completed(this, wasCancelled, std::any(_inData), std::any(_outData)); });
    }
}

void APopup::DeActivate() {
    if (hasEnded()) return;
    _isDeactivating = true;
    node().setActive(false);
    // The flags are down again before the opener is told, so that a Show from its callback meets a
    // popup at rest.
    _isDeactivating = false;
    _isInProcessOfHiding = false;
    InvokeCompletionCallback();
    // Whoever was told may have opened it again.
    if (!isShowing && !hasEnded() && _manager) _manager->Release(_id);
}

}  // namespace Marrowtap

namespace Crossloom {

ENGINE_DESCRIBE(BaseTopDownPopup) {
    FIELD(textToChange);
}
ENGINE_DESCRIBE(PopupHolder) {
    FIELD(popup);
}

void BaseTopDownPopup::enabled() {
    const auto* farms = Marrowtap::AM::Find<Kestrova::Tillwick::IVistasSwitchController>();
    const auto shovels = farms ? farms->ShovelsNeed() : std::nullopt;
    // With no controller, no count or a count below 1, the label keeps its text.
    if (shovels && *shovels >= 1) textToChange->setText(std::to_string(*shovels));
}

}  // namespace Crossloom
