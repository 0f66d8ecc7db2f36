/*
 * Moves and zooms the farm camera, by the player's hand or by rolls to a given place. In each
 * frame, update turns fingers, mouse and wheel into a zoom step and a pan, lets a finished pan
 * glide on, and then brings the view back within the farm's borders. A roll runs as two tweens
 * side by side, one for the place and one for the zoom, and the place is clamped at each step
 * because the limits depend on the zoom. The player can move the camera only while there are farm
 * settings and SetIsPinchOn has allowed it.
 */
#include "vistas/camera/pinch_zoom.h"

#include <algorithm>
#include <cmath>

#include "engine/base/finish_later.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/input/input_module.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "story/api/tutorials.h"
#include "ui/api/popup.h"
#include "ui/api/popup_id.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {
namespace {

constexpr float unitTime = 1.41f, defaultMoveTime = 0.5f, defaultZoomDependency = 0.17f;

bool IsZero(float value) {
    return std::abs(value) < 1e-37f;
}

}  // namespace

ENGINE_DESCRIBE(FarmCameraSettings) {
    FIELD(MaxRightBorderPos);
    FIELD(MaxLeftBorderPos);
    FIELD(MaxTopBorderPos);
    FIELD(MaxBottomBorderPos);
    FIELD(ZoomMinBound);
    FIELD(ZoomMaxBound);
    FIELD(DegradedMaxZoom);
    FIELD(IsDegradedZoomOverriden);
    FIELD(RechoiceCameraMoveTrashold);
    FIELD(IsCameraStatic);
}

ENGINE_DESCRIBE(PintchZoomCameraSettings) {
    FIELD(DistanceZoomDependency);
    FIELD(MinDistForParabola);
    FIELD(MinCameraMoveTime);
    FIELD(DistTimeDependencyCurve);
    FIELD(ZoomOutEasing);
    FIELD(ZoomInEasing);
    FIELD(PanEasing);
    FIELD(Speed);
    FIELD(MouseZoomSpeed);
    FIELD(TouchZoomSpeed);
    FIELD(InertiaAttenuation);
    FIELD(InertiaTreshold);
}

ENGINE_DESCRIBE(PinchZoom) {
    OPTIONAL(_camera);
    FIELD(_motionSettings);
    OPTIONAL(_farmSettings);
}

// A camera given by the data wins; otherwise the one on this node is taken.
void PinchZoom::created() {
    Tillwick::AM::Register<PinchZoom>(*this);
    if (!_camera) _camera = node().get<engine::Camera>();
    Init();
}

// The pan and zoom tweens call back through a bare pointer to this object, so they must not
// outlive it.
void PinchZoom::destroyed() {
    _hudShow.kill();
    _panTween.kill();
    _zoomTween.kill();
}

void PinchZoom::Init() {
    if (_isInited) return;
    _isInited = true;
    // MoveTo marks the camera as changed, so it has to come before the flags are cleared.
    MoveTo({}, false);
    _panDelta = _panStart = {};
    _cameraChanged = false;
    _touchCount = 0;
    _state = CamState::UserInput;
    _isPinchOn = _isPanning = false;
}

// Takes the camera back to the origin and switches pinching off until SetIsPinchOn is called
// again. The farm settings stay.
void PinchZoom::Reinit() {
    _isInited = false;
    Init();
}

void PinchZoom::SetIsPinchOn(bool on) {
    _isPinchOn = on;
    _isPanning = false;
    _panDelta = {};
    auto* hud = Tillwick::AM::Scene<UIVistasHUD>();
    if (!hud) return;
    // A delayed ShowHUD may still be waiting from an earlier call. Unless it is stopped first, it
    // would bring the HUD back after it was hidden.
    _hudShow.kill();
    if (!on) return hud->HideHUD();
    constexpr float untilCurtainsAreOpen = 0.7f;
    if (Tillwick::IsStoryTold()) {
        _hudShow = engine::glide::call(*hud, untilCurtainsAreOpen, [hud] { hud->ShowHUD(); });
    } else {
        hud->ShowHUD();
    }
}

// Null is logged and leaves the former settings in force.
void PinchZoom::SetCameraSettings(FarmCameraSettings* settings) {
    if (!settings) {
        engine::logError("Trying to set empty camera settings");
        return;
    }
    _farmSettings = settings;
    const auto* session = Tillwick::AM::Find<Tillwick::IGameSession>();
    const bool isOverridden = settings->IsDegradedZoomOverriden && session && session->IsDegraded();
    const float highest = isOverridden ? settings->DegradedMaxZoom : All().MAX_AVAILABLE_ZOOM;
    // This lowers the bound in the settings object itself and never raises it: 6 with a highest
    // zoom of 4.5 becomes 4.5, and stays so when the same object is set again. The inner max keeps
    // the upper limit from falling below the lower one, which std::clamp doesn't allow.
    settings->ZoomMaxBound = std::clamp(settings->ZoomMaxBound, 0.0f, std::max(0.0f, highest));
    // No screen has this ratio, so the next FollowScreen applies the zoom again, now with the new
    // borders.
    _aspect = 0;
    ClampZoom();
    ClampPan();
}

// The player

void PinchZoom::update() {
    if (!_farmSettings || !_camera) return;
    // Comes before the check for a static camera, which must fit a changed screen too.
    FollowScreen();
    if (_farmSettings->IsCameraStatic) return;
    _cameraChanged = false;
    if (!_isPinchOn) return;
    if (!IsBlockedByPopup()) {
        // Without input this also runs when nothing glides; the delta is zero then, and the camera
        // stays where it is.
        if (_state == CamState::Inertia || !HasPlayerInput()) {
            // A pan that began on the farm goes on when the finger slides over a button; only a
            // new one is refused there.
            InertiaStep();
        } else if (_isPanning || !IsPointerOverUi()) {
            ZoomInput();
            PanInput();
        }
    }
    // The zoom is clamped first, because ClampPan derives its limits from the height that the
    // camera shows.
    if (_cameraChanged) {
        ClampZoom();
        ClampPan();
    }
}

// Without a popup manager the player's input counts as blocked. With one, only an active popup
// outside the list blocks it.
bool PinchZoom::IsBlockedByPopup() const {
    const auto* popups = Tillwick::AM::Find<Marrowtap::IPopupManager>();
    if (!popups) return true;
    const Marrowtap::APopup* top = popups->ActivePopup();
    if (!top) return false;
    static constexpr PopupID harmless[] = {PopupID::task_complete, PopupID::ingame_notification,
                                           PopupID::non_blocking_reward_popup, PopupID::choose_tasks_popup,
                                           PopupID::seasonal_room_tasks_popup};
    return std::ranges::find(harmless, top->ID()) == std::end(harmless);
}

bool PinchZoom::HasPlayerInput() const {
    const auto& input = engine::Input::current();
    // The release of a button counts as input, so that MousePan still runs in that frame and can
    // end the pan.
    return !input.touches().empty() || input.wasButtonReleased() || !IsZero(input.wheel());
}

bool PinchZoom::IsPointerOverUi() const {
    const auto& input = engine::Input::current();
    if (input.touches().empty()) return !engine::uiHits(input.pointerPosition()).empty();
    return std::ranges::any_of(
        input.touches(), [](const engine::Touch& touch) { return !engine::uiHits(touch.position).empty(); });
}

void PinchZoom::ZoomInput() {
    const auto& input = engine::Input::current();
    float step = 0;
    if (input.touches().size() == 2) {
        const engine::Touch &a = input.touches()[0], &b = input.touches()[1];
        const float before = ((a.position - a.delta) - (b.position - b.delta)).length();
        // Spreading the fingers brings the camera closer: from 200 to 260 pixels apart the step is
        // -60 times the speed, and a smaller zoom shows less land.
        step = (before - (a.position - b.position).length()) * _motionSettings->TouchZoomSpeed;
    } else if (!IsZero(input.wheel())) {
        step = -input.wheel() * _motionSettings->MouseZoomSpeed;
    }
    if (step != 0) SetZoom(CurrentZoom() + step, true);
}

void PinchZoom::PanInput() {
    const auto& touches = engine::Input::current().touches();
    // TouchPan divides by the number of touches, so a frame without any has to go to MousePan.
    const bool isMouse = touches.empty() || (touches.size() == 1 && touches.front().isMouse);
    isMouse ? MousePan() : TouchPan();
}

void PinchZoom::TouchPan() {
    const auto& touches = engine::Input::current().touches();
    engine::Vec2 middle;
    for (const engine::Touch& touch : touches) middle += touch.position;
    middle = middle / static_cast<float>(touches.size());
    const auto worldPoint = [&](engine::Vec2 point) {
        return _camera->screenToWorld({point.x, point.y, 0}).xy();
    };
    // A finger that is added or lifted makes the middle jump. Taking a new start point keeps the
    // camera from jumping along with it.
    if (touches.size() != _touchCount) {
        _touchCount = touches.size();
        _panStart = worldPoint(middle);
    }
    _isPanning = true;
    // The start is a point of the land that should stay under the fingers. If it is at x = 5 and
    // the fingers are now over x = 3, the camera moves by 2, and 5 lies under them again. The
    // start therefore needs no update while the pan lasts.
    _panDelta = _panStart - worldPoint(middle);
    MoveTo(node().position().xy() + _panDelta, true);
    const bool hasEnded = std::ranges::all_of(touches, [](const engine::Touch& touch) {
        return touch.phase == engine::TouchPhase::Ended || touch.phase == engine::TouchPhase::Cancelled;
    });
    if (hasEnded) EndPan();
}

void PinchZoom::MousePan() {
    const auto& input = engine::Input::current();
    const engine::Vec2 pointer = input.pointerPosition();
    const auto worldPoint = [&] { return _camera->screenToWorld({pointer.x, pointer.y, 0}).xy(); };
    if (!_isPanning || input.wasButtonPressed()) _panStart = worldPoint();
    _isPanning = true;
    if (input.isButtonHeld()) {
        _panDelta = _panStart - worldPoint();
        MoveTo(node().position().xy() + _panDelta, true);
    }
    // A turn of the wheel is no pan.
    if (input.wasButtonReleased() || !input.isButtonHeld()) EndPan();
}

// The last delta is kept on purpose: it is the speed, per frame, with which InertiaStep glides on.
// A touch count of 0 makes the next touch choose a new start.
void PinchZoom::EndPan() {
    _isPanning = false;
    _touchCount = 0;
    _state = CamState::Inertia;
}

void PinchZoom::ReleaseInputData() {
    EndPan();
    // With no delta left, the camera stops at once and doesn't glide.
    _panDelta = {};
}

void PinchZoom::InertiaStep() {
    // A new touch catches the gliding camera: the old delta is dropped, and the input already
    // counts in this frame.
    if (HasPlayerInput()) {
        _panDelta = _panStart = {};
        _state = CamState::UserInput;
        ZoomInput();
        PanInput();
        return;
    }
    const float attenuation = _motionSettings->InertiaAttenuation;
    const float threshold = _motionSettings->InertiaTreshold;
    _panDelta =
        _panDelta * std::clamp(1 - attenuation * engine::Session::current().clock().deltaTime(), 0.0f, 1.0f);
    MoveTo(node().position().xy() + _panDelta, true);
    if (_panDelta.length() < threshold) {
        _panDelta = {};
        _state = CamState::UserInput;
    } else {
        _cameraChanged = true;
    }
}

// Moves

void PinchZoom::MoveTo(engine::Vec2 point, bool byPlayer) {
    const engine::Vec3 now = node().position();
    // Keeps ClampPan silent when the camera is within the borders already: no event is raised and
    // nothing is marked as changed.
    if ((point - now.xy()).length() == 0) return;
    node().setPosition({point.x, point.y, now.z});
    _cameraChanged = true;
    All().OnCamPanChange.raise(node().position());
    if (byPlayer) PlayerChangedCamera.raise();
}

void PinchZoom::SetZoom(float zoom, bool byPlayer) {
    if (!_camera) return;
    ApplyZoom(zoom);
    _cameraChanged = true;
    // Listeners get the zoom that was asked for, before the limits of ApplyZoom.
    All().OnCamZoomChange.raise(zoom);
    if (byPlayer) PlayerChangedCamera.raise();
}

void PinchZoom::ApplyZoom(float zoom) {
    constexpr float widestPhone = 0.75f;
    // The wish is kept without the limits below, so that FollowScreen can start from it again when
    // another screen shape allows more.
    _zoom = zoom;
    _aspect = _camera->aspect();
    // On a long way the camera rises, but never so high that it sees the end of the land.
    if (_farmSettings) {
        const float height = _farmSettings->MaxTopBorderPos - _farmSettings->MaxBottomBorderPos;
        // Land that is 12 high with a bound of 5 lets the camera rise to 6, where the view is as
        // high as the land. ClampZoom is stricter and keeps to the bound.
        zoom = std::min(zoom, std::max(height / 2, _farmSettings->ZoomMaxBound));
    }
    if (_farmSettings && _aspect > widestPhone) {
        const float breadth = _farmSettings->MaxRightBorderPos - _farmSettings->MaxLeftBorderPos;
        // On wide screens the breadth runs out first. At a ratio of 1.5, land 12 wide allows a
        // zoom of 4, as 4 * 1.5 is half of 12.
        zoom = std::min(zoom, breadth / 2 / _aspect);
    }
    _camera->setHalfHeight(zoom);
}

void PinchZoom::FollowScreen() {
    if (_camera->aspect() == _aspect) return;
    // A zoom of 0 means that none has been applied yet, so the camera's present one is taken.
    ApplyZoom(_zoom == 0 ? CurrentZoom() : _zoom);
    ClampPan();
}

void PinchZoom::ClampZoom() {
    if (!_farmSettings || !_camera) return;
    const float zoom = CurrentZoom(), lowest = _farmSettings->ZoomMinBound;
    // If the bounds contradict each other, the lower one wins: 3 and 2 give 3.
    const float clamped = std::clamp(zoom, lowest, std::max(lowest, _farmSettings->ZoomMaxBound));
    if (clamped != zoom) SetZoom(clamped, false);
}

void PinchZoom::ClampPan() {
    if (!_farmSettings || !_camera) return;
    const float halfHeight = _camera->halfHeight(), halfWidth = halfHeight * _camera->aspect();
    // When the view is larger than the farm, the limits change places: all of the farm stays in view.
    const auto within = [](float value, float a, float b) {
        return std::clamp(value, std::min(a, b), std::max(a, b));
    };
    const engine::Vec3 now = node().position();
    // Between borders at -10 and 10, a half width of 4 lets the middle go from -6 to 6. With a
    // half width of 12 the limits come out as 2 and -2, and the middle stays between -2 and 2.
    MoveTo({within(now.x, _farmSettings->MaxLeftBorderPos + halfWidth,
                   _farmSettings->MaxRightBorderPos - halfWidth),
            within(now.y, _farmSettings->MaxBottomBorderPos + halfHeight,
                   _farmSettings->MaxTopBorderPos - halfHeight)},
           false);
}

void PinchZoom::SetCameraLocation(const CameraLocationObjectSettings& location) {
    MoveTo(location.Position(), false);
    SetZoom(location.Zoom(), false);
    // Nobody sees beyond the farm's borders.
    ClampZoom();
    ClampPan();
}

// Unlike SetCameraLocation, this doesn't hold the position to the farm's borders.
void PinchZoom::SetCameraPosition(engine::Vec2 position) {
    MoveTo(position, false);
    _cameraChanged = true;
}

void PinchZoom::EnableCamera(bool on) {
    if (_camera) _camera->setEnabled(on);
}

// Rolls

void PinchZoom::RollCamera(CameraLocationObjectSettings location, engine::Completion<> completed) {
    if (location.MinZoom == 0 || location.MaxZoom == 0) {
        engine::logWarning(location.ID + " zoom is set to 0 which is not allowed");
        // A zoom of 0 would show nothing, so both screen shapes get the default of 1.5.
        location = location.CopyWithNewZoom(CameraLocationObjectSettings::DEFAULT_MIN_ZOOM);
    }
    RollCamera(location.Position(), location.Zoom(), std::move(completed));
}

void PinchZoom::RollCamera(engine::Vec2 point, float zoom, engine::Completion<> completed) {
    const float distance = (point - node().position().xy()).length();
    Roll roll = _motionSettings
                    ? RollTo(point, zoom, RollSeconds(distance), _motionSettings->DistanceZoomDependency)
                    : RollTo(point, zoom, defaultMoveTime, defaultZoomDependency);
    roll.panEasing = _motionSettings->PanEasing;
    Start(roll, std::move(completed));
}

void PinchZoom::CustomRollCamera(const CameraLocationObjectSettings& location, float seconds,
                                 ZoomMovementMode mode, engine::Ease panEasing,
                                 engine::Completion<> completed) {
    if (location.MinZoom == 0 || location.MaxZoom == 0) {
        engine::logWarning(location.ID + " zoom is set to 0 which is not allowed");
    }
    Roll roll = RollTo(location.Position(), location.Zoom(), seconds, defaultZoomDependency);
    roll.mode = mode;
    roll.panEasing = panEasing;
    Start(roll, std::move(completed));
}

PinchZoom::Roll PinchZoom::RollTo(engine::Vec2 point, float zoom, float seconds, float factor) const {
    const float distance = (point - node().position().xy()).length();
    const float highest =
        _farmSettings ? std::max(0.0f, _farmSettings->ZoomMaxBound) : All().MAX_AVAILABLE_ZOOM;
    // The lift is what a long way adds to the zoom, less the change that happens anyway. With a
    // factor of 0.17, a way of 20 and a zoom from 2 to 3, it is 3.4 - 1 = 2.4. Start adds it to
    // the larger zoom, so the roll peaks at 5.4.
    const float lift = std::clamp(factor * distance - std::abs(CurrentZoom() - zoom), 0.0f, highest);
    // The values follow the order of Roll's fields. Mode and easing are only defaults, which the
    // callers may replace.
    return {point,
            zoom,
            seconds,
            ZoomMovementMode::Auto,
            engine::Ease::InOutSine,
            distance,
            lift,
            std::max(CurrentZoom(), zoom)};
}

float PinchZoom::RollSeconds(float distance) const {
    // Only the zoom changes here, and a time taken from the distance would be 0 before the
    // minimum.
    if (distance == 0) return defaultMoveTime;
    const engine::Curve& curve = _motionSettings->DistTimeDependencyCurve;
    const float factor = curve.isEmpty() ? 1 : curve.at(distance);
    // With an empty curve and a speed of 5, a way of 14.1 takes 14.1 / 1.41 / 5 = 2 seconds.
    return std::max(distance * factor / unitTime / _motionSettings->Speed,
                    _motionSettings->MinCameraMoveTime);
}

float PinchZoom::MinMoveTime() const {
    return _motionSettings->MinCameraMoveTime;
}

void PinchZoom::Start(const Roll& roll, engine::Completion<> completed) {
    // The completion goes with the pan alone, so that it is called once for both tweens.
    MoveCameraByCurve(roll.point, roll.seconds, roll.panEasing, std::move(completed));
    const float longest = _motionSettings->MinDistForParabola;
    switch (roll.mode) {
        case ZoomMovementMode::Auto:
            // On a short way, or without any lift, the camera goes straight to the new zoom. The
            // parabola mode skips this test; with no lift it peaks at the larger of both zooms.
            if (roll.distance >= longest && roll.lift != 0) {
                return ZoomByParabola(roll.zoom, roll.lift + roll.upperZoom, roll.seconds);
            }
            return ZoomSimply(roll.zoom, roll.seconds, roll.panEasing, {});
        case ZoomMovementMode::Linear:
            return ZoomSimply(roll.zoom, roll.seconds, engine::Ease::Linear, {});
        case ZoomMovementMode::Curve:
            return ZoomSimply(roll.zoom, roll.seconds, engine::Ease::InOutSine, {});
        case ZoomMovementMode::Parabola:
            return ZoomByParabola(roll.zoom, roll.lift + roll.upperZoom, roll.seconds);
    }
}

void PinchZoom::MoveCameraByCurve(engine::Vec2 point, float seconds, engine::Ease ease,
                                  engine::Completion<> completed) {
    _panTween.kill();
    constexpr float untilZoomIsThere = 0.1f;
    _panTween =
        engine::glide::move(node(), {point.x, point.y, node().position().z}, seconds + untilZoomIsThere)
            .ease(ease)
            .onUpdate([this] {
                // The target may lie too near a border for the present zoom; the camera is then
                // held at the limit.
                ClampPan();
                All().OnCamPanChange.raise(node().position());
            })
            .onComplete([completed] { completed(); })
            .onInterrupt([completed] { engine::finishLater(completed); });
}

engine::Tween PinchZoom::ZoomTween(float zoom, float seconds) {
    return engine::glide::value<float>(
               *this, [this] { return CurrentZoom(); },
               [this](float value) {
                   if (_camera) ApplyZoom(value);
               },
               zoom, seconds)
        .onUpdate([this] {
            // A growing view near a border would show what lies beyond it, so the place is
            // corrected along with the zoom.
            ClampPan();
            All().OnCamZoomChange.raise(CurrentZoom());
        });
}

void PinchZoom::ZoomSimply(float zoom, float seconds, engine::Ease ease, engine::Completion<> completed) {
    _zoomTween.kill();
    _zoomTween = ZoomTween(zoom, std::max(seconds, MinMoveTime()))
                     .ease(ease)
                     .onComplete([completed] { completed(); })
                     .onInterrupt([completed] { engine::finishLater(completed); });
}

void PinchZoom::ZoomByParabola(float zoom, float extremum, float seconds) {
    _zoomTween.kill();
    const float half = std::max(seconds, MinMoveTime()) / 2;
    const engine::Ease out = _motionSettings->ZoomOutEasing;
    const engine::Ease in = _motionSettings->ZoomInEasing;
    // The way back starts when the peak is reached, and takes the first tween's place in
    // _zoomTween, so that a later kill reaches it. The reference is checked because the object may
    // be gone by then.
    _zoomTween = ZoomTween(extremum, half).ease(out).onComplete([self = engine::Ref(this), zoom, half, in] {
        if (self) self->_zoomTween = self->ZoomTween(zoom, half).ease(in);
    });
}

void PinchZoom::StabiliseZoom(engine::Completion<> completed) {
    const float zoom = CurrentZoom();
    const float bounded = _farmSettings
                              ? std::clamp(zoom, _farmSettings->ZoomMinBound,
                                           std::max(_farmSettings->ZoomMinBound, _farmSettings->ZoomMaxBound))
                              : zoom;
    // A zoom within the bounds completes at once, before the call returns. Otherwise the camera
    // glides to the nearer bound, where ClampZoom would jump.
    if (bounded == zoom) return completed();
    ZoomSimply(bounded, defaultMoveTime, engine::Ease::InOutSine, std::move(completed));
}

}  // namespace Kestrova::Vistas
