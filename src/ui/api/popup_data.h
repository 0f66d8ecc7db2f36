#pragma once

#include "core/api/funnel.h"

namespace Kestrova::Tillwick::Presentation {

// The base of most in-data: the flow that the popup belongs to.
struct PopupData {
    Tracking::FunnelPtr Funnel;
};

// One value as the answer, such as whether the call to action was pressed.
template <class T>
struct PopupOutData {
    T Result{};
};

}  // namespace Kestrova::Tillwick::Presentation
