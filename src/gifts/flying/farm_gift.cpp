/*
 * Once a second, while nothing else goes on at the farm, asks for the larger video gift. When
 * there is one, it waits out the delay, waits for a quiet farm again and hands the window to the
 * placement collection. _active bars further attempts from then until the window's closing message
 * or disabling clears it.
 */
#include "gifts/flying/farm_gift.h"

#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "features/api/current_level.h"
#include "gifts/flying/gift_popups.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "story/api/tutorials.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

namespace {

// Nothing is under way on the farm.
bool IsFarmIdle() {
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const auto* placements = AM::Find<PlacementCollection>();
    const auto* farm = Vistas::VistasSwitchController::ActiveFarm();
    return IsOnFarm() && farm && !farm->IsScriptRunning() && popups && !popups->HasActivePopups() &&
           placements && !placements->IsBusy() && !IsStoryTold();
}

}  // namespace

ENGINE_DESCRIBE(VistasRvGiftController) {}

void VistasRvGiftController::created() {
    life().add(Messaging::Messenger::Default().Register<RvGiftX2PopupClosedMessage>(
        [this](const RvGiftX2PopupClosedMessage&) { _active = false; }));
}

void VistasRvGiftController::update() {
    if (_active) return;
    _timer += engine::Session::current().clock().deltaTime();
    if (_timer < 1) return;
    _timer = 0;
    auto* feature = AM::Find<InGameRVGiftFeature>();
    if (!feature || !IsFarmIdle()) return;
    if (!_rvController) _rvController = std::make_shared<InGameRvPopupController>(*feature);
    const auto setup = _rvController->TryGetSetup();
    if (!setup) return;
    _active = true;
    _timerCoroutine = startRoutine(OpenWhenIdle(*feature, setup->Delay));
}

engine::Routine VistasRvGiftController::OpenWhenIdle(InGameRVGiftFeature& feature, int delay) {
    co_await engine::waitSeconds(delay);
    // The player may have started something during the delay, so the farm has to be idle again at
    // this point.
    co_await engine::waitUntil(IsFarmIdle);
    AM::Get<PlacementCollection>().Invoke(
        std::make_shared<RvGiftX2PopupAction>(_rvController, feature.CreateFunnel("Vistas", "RVGift")));
}

void VistasRvGiftController::disabled() {
    // Drops a wait that hasn't opened its window yet. No closing message would follow it, so
    // _active must be cleared here, or update would stay blocked after the next enabling.
    stopRoutine(_timerCoroutine);
    _timerCoroutine = {};
    _active = false;
}

}  // namespace Kestrova::Tillwick::Presentation
