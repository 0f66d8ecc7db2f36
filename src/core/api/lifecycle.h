#pragma once

#include "engine/base/cancel.h"
#include "engine/base/event.h"
#include "engine/base/task.h"

namespace Kestrova {

// Something that is ready for use only after an operation that takes time.
class IAsyncInitializable {
public:
    virtual ~IAsyncInitializable() = default;
    virtual engine::Task<void> InitializeAsync(engine::CancelToken token) = 0;
};

class INotifyChanged {
public:
    virtual ~INotifyChanged() = default;
    virtual engine::Event<>& Changed() = 0;
};

}  // namespace Kestrova
