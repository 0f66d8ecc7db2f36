#pragma once

#include <functional>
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

// A plain function as an action; on a worker thread if asked.
class DelegateAction final : public IAsyncAction {
public:
    explicit DelegateAction(std::function<void()> action, std::string tag = {}, bool runOnThreadPool = false);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    std::string ToString() const override;

private:
    std::function<void()> _action;
    std::string _tag;
    bool _runOnThreadPool;
};

}  // namespace Kestrova::Actions
