#pragma once

#include <string>

#include "engine/base/cancel.h"
#include "engine/base/task.h"
#include "engine/base/type_name.h"

namespace Kestrova::Actions {

// One piece of asynchronous work: a download, a pop-up, an ad. The task ends when the work has ended. Whoever
// runs the action keeps it until then.
class IAsyncAction {
public:
    virtual ~IAsyncAction() = default;
    virtual engine::Task<void> InvokeAsync(engine::CancelToken token) = 0;
    // How log lines call it.
    virtual std::string ToString() const { return engine::classNameOf(*this); }
};

}  // namespace Kestrova::Actions
