#pragma once

#include "engine/base/enum.h"

namespace engine {

// How a change runs over its time. Unset means the default, OutQuad. `parseEnum<Ease>` reads the names.
ENGINE_ENUM(Ease, int, Unset, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic,
            OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo,
            OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InElastic, OutElastic, InOutElastic, InBack,
            OutBack, InOutBack, InBounce, OutBounce, InOutBounce, Flash, InFlash, OutFlash, InOutFlash)

ENGINE_ENUM(LoopType, int,
            Restart,      // from the start value again
            Yoyo,         // back and forth
            Incremental)  // on from where the last pass ended

// The overshoot of the Back and Elastic forms unless one is given. For the Flash forms it is the number of
// flashes.
constexpr float defaultOvershoot = 1.70158f;

// The share of the change at `progress` from 0 to 1: exactly 0 and 1 at its ends, beyond them in between
// for some.
float easeAt(Ease ease, float progress, float overshoot = defaultOvershoot);

}  // namespace engine
