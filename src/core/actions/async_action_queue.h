#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/api/async_action_queue.h"
#include "core/api/disposable.h"
#include "core/api/logging.h"
#include "engine/base/object.h"

namespace Kestrova::Actions {

// Actions wait until `Start`, then run in their order, at most `ConcurrencyLevel` at a time; the first ones begin in a
// later pass of the main queue, never inside the adding call. A waiting action ends when its token is cancelled, a
// running one only sees it. 200 may wait, cancelled ones included.
class AsyncActionQueue final : public engine::Object, public IAsyncActionQueue, public Disposable {
public:
    static constexpr std::size_t Capacity = 200;

    AsyncActionQueue(Logging::ILoggerFactory& loggerFactory, std::string tag);
    ~AsyncActionQueue() override;

    void SetConcurrencyLevel(int level);
    void Start();
    // Cancels all that wait or run. New actions don't wait for the old ones to wind down.
    void Reset();
    engine::Task<void> InvokeAsync(std::shared_ptr<IAsyncAction> action, engine::CancelToken token) override;
    // Those that wait come first.
    std::shared_ptr<IAsyncAction> Find(const std::function<bool(const IAsyncAction&)>& predicate) const;

private:
    struct Proxy;
    using ProxyPtr = std::shared_ptr<Proxy>;

    static engine::Task<void> Run(std::weak_ptr<AsyncActionQueue*> queue,
                                  std::shared_ptr<Logging::ILogger> logger, ProxyPtr proxy,
                                  engine::CancelToken stop);
    void OnDispose() override;
    void ScheduleUpdate();
    void Update();
    void CancelAll();

    std::shared_ptr<Logging::ILogger> _logger;
    int _concurrencyLevel = 1;
    std::deque<ProxyPtr> _queue;
    std::vector<ProxyPtr> _pendingActions;
    engine::CancelSource _stopCts;
    bool _started = false, _updateScheduled = false, _updating = false;
    // What posted updates and ended actions find the queue by, as long as it lives.
    std::shared_ptr<AsyncActionQueue*> _self = std::make_shared<AsyncActionQueue*>(this);
};

}  // namespace Kestrova::Actions
