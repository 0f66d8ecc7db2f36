#pragma once

#include "engine/base/completion.h"
#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/draw/camera.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/curve.h"
#include "engine/tween/tween.h"
#include "vistas/camera/camera_locations.h"

namespace Kestrova::Vistas {

ENGINE_ENUM(ZoomMovementMode, int,
            Auto,  // along a parabola on long ways
            Linear, Curve, Parabola)

// How far the player can look around in a farm.
class FarmCameraSettings final : public engine::DataAsset {
    ENGINE_TYPE(FarmCameraSettings, engine::DataAsset)

public:
    float MaxRightBorderPos = 6.8f, MaxLeftBorderPos = -6.8f, MaxTopBorderPos = 6.8f,
          MaxBottomBorderPos = -6.8f;
    float ZoomMinBound = 1, ZoomMaxBound = 10;
    float DegradedMaxZoom = 0;  // on small devices, when it is overridden
    bool IsDegradedZoomOverriden = false;
    float RechoiceCameraMoveTrashold = 0.2f;  // farther than that, a press is no tap on a thing
    bool IsCameraStatic = false;              // only the game moves it
};

// How gestures and rolls feel.
class PintchZoomCameraSettings final : public engine::DataAsset {
    ENGINE_TYPE(PintchZoomCameraSettings, engine::DataAsset)

public:
    float DistanceZoomDependency = 1;  // how much a roll zooms out for each unit of its way
    float MinDistForParabola = 0;
    float MinCameraMoveTime = 1;
    engine::Curve DistTimeDependencyCurve;  // a factor by the length of the way
    engine::Ease ZoomOutEasing = engine::Ease::OutSine, ZoomInEasing = engine::Ease::InOutSine;
    engine::Ease PanEasing = engine::Ease::InOutSine;
    float Speed = 1;
    float MouseZoomSpeed = 1, TouchZoomSpeed = 0.005f;
    float InertiaAttenuation = 0.5f;  // share of the speed that is lost in a second
    float InertiaTreshold = 0.001f;
};

// The farm's camera. The player drags and pinches, it glides on and stays within the farm's borders; stories, choices and
// tutorials roll it to where something happens. A zoom is half of the height that it shows: a larger one shows more.
class PinchZoom final : public engine::Component {
    ENGINE_TYPE(PinchZoom, engine::Component)

public:
    // What all cameras have in common.
    struct Shared {
        engine::Event<float> OnCamZoomChange;
        engine::Event<engine::Vec3> OnCamPanChange;
        float MAX_AVAILABLE_ZOOM = 10;  // less on small devices
    };
    static Shared& All() { return engine::Session::current().get<Shared>(); }

    // By a gesture, or by gliding on after it.
    engine::Event<> PlayerChangedCamera;

    void Init();
    void Reinit();
    bool IsInited() const { return _isInited; }
    // Whether the player can move it. The heads-up display comes and goes with it.
    bool IsPinchOn() const { return _isPinchOn; }
    void SetIsPinchOn(bool on);
    bool IsMoving() const { return _cameraChanged; }
    float CurrentZoom() const { return _camera ? _camera->halfHeight() : 0; }
    void SetCameraSettings(FarmCameraSettings* settings);
    FarmCameraSettings* CameraSettings() const { return _farmSettings.get(); }

    void SetCameraLocation(const CameraLocationObjectSettings& location);
    void SetCameraPosition(engine::Vec2 position);
    void SetCameraZoom(float zoom) { SetZoom(zoom, false); }
    // `completed` runs at the end, and also when another roll takes its place.
    void RollCamera(CameraLocationObjectSettings location, engine::Completion<> completed = {});
    void RollCamera(engine::Vec2 point, float zoom, engine::Completion<> completed = {});
    void CustomRollCamera(const CameraLocationObjectSettings& location, float seconds,
                          ZoomMovementMode mode = ZoomMovementMode::Auto,
                          engine::Ease panEasing = engine::Ease::Linear, engine::Completion<> completed = {});
    void MoveCameraByCurve(engine::Vec2 point, float seconds, engine::Ease ease,
                           engine::Completion<> completed = {});
    void StopCameraPan() { _panTween.kill(); }
    // Brings the zoom back inside the farm's bounds.
    void StabiliseZoom(engine::Completion<> completed = {});
    // Ends the player's gesture.
    void ReleaseInputData();
    void EnableCamera(bool on);
    void ForceCallUpdateCamEvent() { _cameraChanged = true; }

    void created() override;
    void update() override;
    void destroyed() override;

private:
    enum class CamState { UserInput, Inertia };
    struct Roll {
        engine::Vec2 point;
        float zoom, seconds;
        ZoomMovementMode mode;
        engine::Ease panEasing;
        float distance, lift, upperZoom;
    };

    bool IsBlockedByPopup() const;
    bool IsPointerOverUi() const;
    bool HasPlayerInput() const;
    void ZoomInput();
    void PanInput();
    void TouchPan();
    void MousePan();
    void EndPan();
    void InertiaStep();

    void MoveTo(engine::Vec2 point, bool byPlayer);
    void SetZoom(float zoom, bool byPlayer);
    // On screens wider than any phone held upright, no more than the farm's breadth is shown.
    void ApplyZoom(float zoom);
    void FollowScreen();
    void ClampZoom();
    void ClampPan();

    Roll RollTo(engine::Vec2 point, float zoom, float seconds, float factor) const;
    float RollSeconds(float distance) const;
    float MinMoveTime() const;
    void Start(const Roll& roll, engine::Completion<> completed);
    void ZoomSimply(float zoom, float seconds, engine::Ease ease, engine::Completion<> completed);
    void ZoomByParabola(float zoom, float extremum, float seconds);
    engine::Tween ZoomTween(float zoom, float seconds);

    engine::Ref<engine::Camera> _camera;
    engine::Ref<PintchZoomCameraSettings> _motionSettings;
    engine::Ref<FarmCameraSettings> _farmSettings;
    engine::Vec2 _panDelta;  // of the last frame; also the speed of the glide
    engine::Vec2 _panStart;  // the place that stays under the finger
    float _zoom = 0;         // as it was asked for
    float _aspect = 0;       // for which it was applied
    std::size_t _touchCount = 0;
    CamState _state = CamState::UserInput;
    bool _cameraChanged = false, _isPinchOn = true, _isPanning = false, _isInited = false;
    engine::Tween _panTween, _zoomTween, _hudShow;
};

}  // namespace Kestrova::Vistas
