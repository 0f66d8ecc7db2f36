/*
 * Keeps a tap that comes while placements are busy and carries it out once they are free. The
 * session holds one counter for all buttons, so a newer tap replaces the waiting one.
 */
#include "ui/api/early_tap.h"

#include <utility>

#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "host/api/window_pause.h"
#include "ui/api/popup.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

namespace {

// Only the last one counts.
struct EarlyTaps {
    int Count = 0;
    engine::RoutineHandle Last;
    static EarlyTaps& Current() { return engine::Session::current().get<EarlyTaps>(); }
};

bool IsBusy() {
    const auto* placements = AM::Find<PlacementCollection>();
    return placements && placements->IsBusy();
}

// What flies by leaves the button free.
bool IsCovered() {
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const auto* top = popups ? popups->ActivePopup() : nullptr;
    return (top && top->ID() != Marrowtap::PopupID::non_blocking_reward_popup) ||
           WindowPause::Current().IsOn();
}

engine::Routine Repeat(std::function<void()> tap) {
    const int& taps = EarlyTaps::Current().Count;
    // taps refers to the shared counter, own is a copy. After a second tap the first routine sees
    // 2 against its 1 and ends without tapping; so does one that finds the screen covered.
    for (const int own = taps; own == taps && !IsCovered(); co_await engine::waitFrame()) {
        if (!IsBusy()) co_return tap();
    }
}

}  // namespace

// False means that nothing was kept and the caller has to act itself.
bool IsTapEarly(engine::Component& button, std::function<void()> tap) {
    if (!IsBusy()) return false;
    EarlyTaps& taps = EarlyTaps::Current();
    ++taps.Count;
    taps.Last = button.startRoutine(Repeat(std::move(tap)));
    return true;
}

bool IsTapWaiting() {
    return EarlyTaps::Current().Last.isRunning();
}

void InvokeWhenFree(engine::Component& button, const std::string& placementId, const PlacementArgs& args) {
    // Id and arguments are captured by value, since this may run frames later.
    const auto invoke = [placementId, args] {
        if (auto* placements = AM::Find<PlacementCollection>()) placements->Invoke(placementId, args);
    };
    if (!IsTapEarly(button, invoke)) invoke();
}

}  // namespace Kestrova::Tillwick
