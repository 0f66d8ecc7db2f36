/*
 * Runs subscribed callbacks on each update, or at most once per interval. Subscribe puts an entry
 * in a waiting list; Update first drops ended entries, then takes in the waiting ones, then calls
 * those that are due. Callbacks may therefore subscribe during an update without changing the list
 * being walked.
 */
#include "core/update/update_dispatcher.h"

#include "engine/base/session.h"

namespace Kestrova::PlayerLoop {

using engine::Error;
using engine::TimeSpan;

engine::Subscription UpdateDispatcher::Subscribe(std::function<void()> update, TimeSpan interval) {
    if (!update) throw Error::argumentNull("action");
    ThrowIfDisposed();
    if (interval.ticks() == -TimeSpan::ticksPerMillisecond) return {};
    // Fractions are cut off: half a millisecond becomes 0, which means every update.
    const std::int64_t milliseconds = interval.ticks() / TimeSpan::ticksPerMillisecond;
    if (milliseconds < 0 || milliseconds > INT32_MAX) throw Error::outOfRange("interval");

    const auto entry =
        std::make_shared<Entry>(Entry{true, std::move(update), static_cast<std::int32_t>(milliseconds),
                                      engine::Session::current().clock().tick()});
    _added.push_back(entry);
    // The flag shares ownership of the whole entry, so it stays valid after the dispatcher lets
    // go.
    return engine::Subscription(std::shared_ptr<bool>(entry, &entry->active));
}

void UpdateDispatcher::Update() {
    for (std::size_t i = 0; i < _subscriptions.size();) {
        if (_subscriptions[i]->active) {
            ++i;
        } else {
            // The index stays, because the entry moved here is still unchecked.
            _subscriptions[i] = std::move(_subscriptions.back());
            _subscriptions.pop_back();
        }
    }
    for (auto& entry : std::exchange(_added, {})) {
        if (entry->active) _subscriptions.push_back(std::move(entry));
    }
    if (IsDisposed()) _subscriptions.clear();

    const std::int32_t now = engine::Session::current().clock().tick();
    std::vector<Error> errors;
    for (std::size_t i = 0; i < _subscriptions.size(); ++i) {
        const std::shared_ptr<Entry> entry = _subscriptions[i];
        if (!entry->active) continue;
        if (entry->intervalMs > 0) {
            // Unsigned subtraction survives a wrapping clock: from 2147483647 to -2147483648 is 1
            // ms.
            const auto passed =
                static_cast<std::uint32_t>(now) - static_cast<std::uint32_t>(entry->lastUpdateTs);
            if (static_cast<std::int32_t>(passed) < entry->intervalMs) continue;
            // Set before the call, so a callback that throws also waits its full interval. Late
            // runs aren't made up: with 100 ms, a run at 1130 is next due at 1230.
            entry->lastUpdateTs = now;
        }
        try {
            entry->update();
        } catch (...) {
            errors.push_back(Error::current());
        }
    }
    if (!errors.empty()) throw Error::aggregate(std::move(errors));
}

}  // namespace Kestrova::PlayerLoop
