#pragma once

#include "engine/base/datetime.h"
#include "host/api/service_provider.h"

namespace Kestrova::Tillwick {

// The settings, the live features and the player's record know the day on which the game has begun. Whoever was away and
// comes back to his farm on another one begins anew, as on a phone that has ended the sleeping game meanwhile. So does
// whoever has begun with what ships, without a network, and could have the dates of all events by now. A clock that was
// ahead and is put right takes him back at once: to what really runs today, and to his row of daily gifts.
class NewDay final {
public:
    // They outlive it.
    explicit NewDay(IServiceProvider& services);

    // Each frame.
    void Update();

private:
    // The game does without events, and needn't.
    bool CanHaveEvents() const;
    // The player stands on his farm, and nothing there is under way or waits for him.
    bool IsFarmQuiet() const;

    IServiceProvider& _services;
    engine::DateTime _begun, _lastTouch;
    bool _hasEvents = true, _isDue = false;
};

}  // namespace Kestrova::Tillwick
