#pragma once

#include "engine/base/async.h"

namespace platform {

// The store's own form in which a player reviews the game. It never tells what he has written, or whether he has.
class IStoreReview {
public:
    virtual ~IStoreReview() = default;
    // Ends when the form is closed. Fails with the store's code when it can't be shown.
    virtual engine::Task<void> request(engine::CancelToken token) = 0;
};

// A desktop has no such form, so it is closed at once.
class DesktopStoreReview final : public IStoreReview {
public:
    engine::Task<void> request(engine::CancelToken) override { return engine::nextFrame(); }
};

}  // namespace platform
