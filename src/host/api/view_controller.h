#pragma once

#include <functional>

#include "host/api/mvc.h"

namespace Kestrova::Tillwick {

// For the small controllers of screen pieces: without a need for services, and with a view that they refresh themselves.
//
//     class GiftController : public ViewController<GiftView> {
//         ENGINE_TYPE(GiftController, engine::Component)
//         void OnViewLoaded() override { View()->Show(); }
//     };
template <class TView>
class ViewController : public Mvc::ViewController<TView> {
protected:
    void OnInitialize(IServiceProvider&) override {}
    void OnUpdateState() override {}
    // Calls after the seconds of game time, unless the controller's node is switched off or destroyed first. Never for
    // 0 seconds or less.
    engine::RoutineHandle CallAfter(float seconds, std::function<void()> action) {
        return seconds > 0 && action ? this->delayedCall(seconds, std::move(action))
                                     : engine::RoutineHandle();
    }
};

}  // namespace Kestrova::Tillwick
