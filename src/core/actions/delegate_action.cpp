/*
 * Wraps a plain function as an action that runs on the thread pool or directly inside the call.
 */
#include "core/api/async_action.h"
#include "engine/base/async.h"

namespace Kestrova::Actions {

DelegateAction::DelegateAction(std::function<void()> action, std::string tag, bool runOnThreadPool)
    : _action(std::move(action)), _tag(std::move(tag)), _runOnThreadPool(runOnThreadPool) {
    if (!_action) throw engine::Error::argumentNull("action");
}

engine::Task<void> DelegateAction::InvokeAsync(engine::CancelToken token) {
    if (_runOnThreadPool) return engine::runOnPool(_action, std::move(token));
    // Checked just once, before the start: a function called directly isn't interrupted by the
    // token.
    if (token.isCancelled()) return engine::Task<void>::fromCancelled(token);
    _action();
    return engine::doneTask();
}

std::string DelegateAction::ToString() const {
    return _tag.empty() ? "DelegateAction" : "DelegateAction(" + _tag + ")";
}

}  // namespace Kestrova::Actions
