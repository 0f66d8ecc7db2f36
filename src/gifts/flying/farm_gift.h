#pragma once

#include "gifts/flying/flying_gifts.h"

namespace Kestrova::Tillwick::Presentation {

// Offers the larger gift for a video on the farm, too, when the player pauses there.
class VistasRvGiftController final : public engine::Component {
    ENGINE_TYPE(VistasRvGiftController, engine::Component)

public:
    void created() override;
    void update() override;
    void disabled() override;

private:
    engine::Routine OpenWhenIdle(InGameRVGiftFeature& feature, int delay);

    FlyingGiftPtr _rvController;
    engine::RoutineHandle _timerCoroutine;
    float _timer = 0;
    bool _active = false;  // a gift is on its way
};

}  // namespace Kestrova::Tillwick::Presentation
