/*
 * Keeps segments by id and works out which of them hold at present. TryAdd, Set and Invalidate
 * only mark the result as out of date; Query or the next timer turn does the evaluation. Update
 * asks each segment, sets failing ones aside and publishes a new query only when the members
 * differ. There is no locking, so calls and timer turns must share one thread.
 */
#include "features/segments/segment_collection.h"

#include <algorithm>
#include <utility>

#include "engine/base/session.h"

namespace Kestrova::Segments::Collections {
namespace {

const engine::TimeSpan UpdateInterval = engine::TimeSpan::fromSeconds(1);

}  // namespace

// The first query already holds All, which is what an evaluation of these two would give, so
// _query is never null and no update is due yet.
AsyncSegmentCollection::AsyncSegmentCollection()
    : _segments{{Segment::AllId, Segment::All()}, {Segment::NoneId, Segment::None()}},
      _query(std::make_shared<SegmentQuery>(std::vector{Segment::All()})) {}

void AsyncSegmentCollection::ThrowIfDisposed() const {
    if (_state == State::Disposed) throw engine::Error::disposed("AsyncSegmentCollection");
}

void AsyncSegmentCollection::Check(const SegmentPtr& segment) const {
    if (!segment) throw engine::Error::argumentNull("segment");
    if (segment->Id() < 1) throw engine::Error::outOfRange("segmentId");
    ThrowIfDisposed();
}

bool AsyncSegmentCollection::TryAdd(SegmentPtr segment) {
    Check(segment);
    const std::int32_t id = segment->Id();
    // A known id keeps its old segment, and any failure recorded for it stays.
    if (!_segments.emplace(id, std::move(segment)).second) return false;
    _needsUpdate = true;
    return true;
}

void AsyncSegmentCollection::Set(SegmentPtr segment) {
    Check(segment);
    // Taken before the move empties segment, since erasing the fault below still needs it.
    const std::int32_t id = segment->Id();
    _segments[id] = std::move(segment);
    _faulted.erase(id);
    _needsUpdate = true;
}

SegmentPtr AsyncSegmentCollection::TryGetValue(std::int32_t id) const {
    const auto found = _segments.find(id);
    return found == _segments.end() ? nullptr : found->second;
}

std::vector<SegmentPtr> AsyncSegmentCollection::Segments() const {
    std::vector<SegmentPtr> segments;
    for (const auto& [id, segment] : _segments) segments.push_back(segment);
    return segments;
}

SegmentQueryPtr AsyncSegmentCollection::Query() {
    ThrowIfDisposed();
    // Evaluates here only after a change. Otherwise the answer is that of the last turn, even if
    // time has moved on since.
    if (_needsUpdate) Update();
    Start();
    return _query;
}

void AsyncSegmentCollection::Invalidate() {
    ThrowIfDisposed();
    _needsUpdate = true;
    Start();
}

void AsyncSegmentCollection::Start() {
    ThrowIfDisposed();
    // A second start would add another timer, while _timer can remember only one for removal.
    if (_state != State::New) return;
    _state = State::Running;
    WaitForNextTurn();
}

void AsyncSegmentCollection::Dispose() {
    // The exchange makes a repeated call harmless. The timer holds this, so it has to go before
    // the object does, unless the session itself is already gone.
    if (std::exchange(_state, State::Disposed) == State::Running && engine::Session::exists()) {
        engine::Session::current().timers().remove(_timer);
    }
}

void AsyncSegmentCollection::WaitForNextTurn() {
    _timer = engine::Session::current().timers().add(UpdateInterval, engine::ClockKind::Real, [this] {
        // Set up again before Update, so an error handler that throws does not end the turns, and
        // one that disposes of the collection removes the new timer too.
        WaitForNextTurn();
        Update();
    });
}

void AsyncSegmentCollection::Update() {
    // Cleared before the evaluation, so a change made during it asks for another pass.
    _needsUpdate = false;
    std::vector<SegmentPtr> members;
    members.reserve(_query->Members().size());
    for (const auto& [id, segment] : _segments) {
        // A segment that failed is not tried again, so its error is reported once and not at each
        // turn.
        if (_faulted.contains(id)) continue;
        try {
            if (segment->Evaluate()) members.push_back(segment);
        } catch (...) {
            const engine::Error cause = engine::Error::current();
            _faulted.insert(id);
            if (_handler) {
                _handler(engine::Error::invalidOperation("Error while evaluating segment " +
                                                         std::to_string(id) + ".")
                             .withInner(cause));
            }
        }
    }
    // Compares the object, not just the id, so a replacement under the same id leads to a new
    // query.
    const auto isCurrent = [this](const SegmentPtr& member) {
        return _query->Find(member->Id()) == member.get();
    };
    // Ids are distinct here, so equal counts with each member found mean equal sets.
    if (static_cast<int>(members.size()) == _query->Count() && std::ranges::all_of(members, isCurrent))
        return;
    _query = std::make_shared<SegmentQuery>(std::move(members));
}

}  // namespace Kestrova::Segments::Collections
