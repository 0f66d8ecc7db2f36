/*
 * Rolls the active farm's camera to the target, with the heads-up display hidden on the way, and
 * finishes the task on arrival.
 */
#include "vistas/camera/roll_camera_action.h"

#include "host/api/am.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Vistas {

using Tillwick::AM;

engine::Task<void> RollCameraAction::InvokeAsync(engine::CancelToken) {
    engine::CompletionSource<void> arrived;
    FarmController* farm = VistasSwitchController::ActiveFarm();
    const bool isRolling = farm && farm->RollCameraToTarget(_target, [arrived] {
        if (auto* hud = AM::Scene<UIVistasHUD>()) hud->ShowHUD();
        arrived.trySetResult();
    });
    auto* hud = AM::Scene<UIVistasHUD>();
    if (isRolling && hud) hud->HideHUD();
    // With no farm or no roll there is no arrival to wait for, so the task is finished here.
    if (!isRolling) arrived.trySetResult();
    return arrived.task();
}

}  // namespace Kestrova::Vistas
