#pragma once

#include "engine/base/past_time.h"
#include "engine/base/task.h"
#include "host/api/service_provider.h"

namespace Kestrova::Data::Remote {
class RemoteZipArchiveDataProvider;
}

namespace Kestrova::Tillwick {

// The settings, the live features and the player's record know the day on which the game has begun. Whoever was away and
// comes back to his farm on another one begins anew, as on a phone that has ended the sleeping game meanwhile. So does
// whoever has begun with what ships, without a network, as soon as the dates of all events have come after all. A clock that was
// ahead and is put right takes him back at once: to what really runs today, and to his row of daily gifts.
class NewDay final {
public:
    // They outlive it.
    explicit NewDay(IServiceProvider& services);

    // Each frame.
    void Update();

private:
    // What ships with the game knows none.
    bool HasEvents() const;
    engine::Task<void> AskForEvents();
    // The player stands on his farm, and nothing there is under way or waits for him.
    bool IsFarmQuiet() const;

    IServiceProvider& _services;
    Data::Remote::RemoteZipArchiveDataProvider* _settings;
    engine::DateTime _begun, _lastTouch;
    engine::PastTime _lastAsked;
    bool _beganWithEvents, _hasAsked = false, _isDue = false;
};

}  // namespace Kestrova::Tillwick
