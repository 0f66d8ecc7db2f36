#pragma once

#include <functional>
#include <map>
#include <set>

#include "core/api/disposable.h"
#include "engine/base/error.h"
#include "engine/base/object.h"
#include "features/api/segments.h"

namespace Kestrova::Segments::Collections {

// All segments, and the player's among them. They are evaluated at the first query after a change, and once a second,
// since some depend on the time; all of it on the main thread, where the player lives. A query that stays the same
// stays the same object.
class AsyncSegmentCollection final : public engine::Object,
                                     public ISegmentCollection,
                                     public ISegmentQueryable,
                                     public ISegmentQueryManager,
                                     public IDisposable {
public:
    using ErrorHandler = std::function<void(const engine::Error&)>;

    AsyncSegmentCollection();
    ~AsyncSegmentCollection() override { Dispose(); }

    bool TryAdd(SegmentPtr segment) override;
    void Set(SegmentPtr segment) override;
    SegmentPtr TryGetValue(std::int32_t id) const override;
    std::vector<SegmentPtr> Segments() const override;
    SegmentQueryPtr Query() override;
    void Invalidate() override;

    // Begins the regular evaluation; the first query does so too.
    void Start();
    void Dispose() override;
    // Hears of a segment that fails; it counts as left out until it is replaced.
    void SetUnhandledExceptionHandler(ErrorHandler handler) { _handler = std::move(handler); }

private:
    enum class State { New, Running, Disposed };

    void Check(const SegmentPtr& segment) const;
    void ThrowIfDisposed() const;
    void WaitForNextTurn();
    void Update();

    std::map<std::int32_t, SegmentPtr> _segments;
    std::set<std::int32_t> _faulted;
    SegmentQueryPtr _query;
    ErrorHandler _handler;
    State _state = State::New;
    bool _needsUpdate = false;
    std::uint64_t _timer = 0;
};

}  // namespace Kestrova::Segments::Collections
