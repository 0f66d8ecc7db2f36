#pragma once

#include "engine/base/datetime.h"
#include "host/api/service_provider.h"

namespace Kestrova::Tillwick {

// The settings, the live features and the player's record know the day on which the game has begun. Whoever was away and
// comes back to his farm on another one begins anew, as on a phone that has ended the sleeping game meanwhile.
class NewDay final {
public:
    // They outlive it.
    explicit NewDay(IServiceProvider& services);

    // Each frame.
    void Update();

private:
    // The player stands on his farm, and nothing there is under way or waits for him.
    bool IsFarmQuiet() const;

    IServiceProvider& _services;
    engine::DateTime _begun, _lastTouch;
    bool _isDue = false;
};

}  // namespace Kestrova::Tillwick
