/*
 * Ends a scope: subscriptions go first, then the token is cancelled, then the undo calls run.
 */
#include "engine/base/scope.h"

#include "engine/base/log.h"

namespace engine {

void Scope::end() {
    subscriptions_.clear();
    // Moved out before anything is called, so what those calls bind belongs to the next stretch.
    const std::optional<CancelSource> ended = std::exchange(source_, std::nullopt);
    std::vector<std::function<void()>> undos = std::exchange(undos_, {});
    if (ended) ended->cancel();
    while (!undos.empty()) {
        guarded("End of scope", undos.back());
        undos.pop_back();
    }
}

}  // namespace engine
