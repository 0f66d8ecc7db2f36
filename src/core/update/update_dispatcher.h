#pragma once

#include <vector>

#include "core/api/disposable.h"
#include "core/api/update.h"
#include "engine/base/object.h"

namespace Kestrova::PlayerLoop {

// Calls the subscribers, one after another, when it is updated itself: once a frame, by the application root. New ones
// take part from the next update on. A subscription that has ended is not called again, also when it ended during the
// update: its owner may be gone.
class UpdateDispatcher final : public engine::Object,
                               public IUpdateProvider,
                               public IUpdatable,
                               public Disposable {
public:
    // The interval counts in whole milliseconds; minus one of them means never.
    engine::Subscription Subscribe(std::function<void()> update, engine::TimeSpan interval = {}) override;
    // The errors of subscribers don't stop it; they are raised together at the end.
    void Update() override;

private:
    struct Entry {
        bool active = true;
        std::function<void()> update;
        std::int32_t intervalMs = 0;
        std::int32_t lastUpdateTs = 0;
    };

    // Ends take the place of the last one, so that the order changes with them.
    std::vector<std::shared_ptr<Entry>> _subscriptions, _added;
};

}  // namespace Kestrova::PlayerLoop
