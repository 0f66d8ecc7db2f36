#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/base/datetime.h"
#include "engine/base/task.h"

// Tracing: named stretches of work with their times and outcome. They form trees, since each knows the
// activity that its flow of calls ran in when it started. Nothing is made while nobody listens. Main thread
// only.

namespace Kestrova::Diagnostics {

enum class ActivityStatus { Unset, Ok, Error };

class Activity {
public:
    Activity(const Activity&) = delete;
    ~Activity() { Dispose(); }

    const std::string& SourceName() const { return _source; }
    const std::string& OperationName() const { return _operation; }
    const std::string& TraceId() const { return _traceId; }  // 32 hex digits, shared by a tree
    const std::string& SpanId() const { return _spanId; }    // 16 hex digits
    const std::string& ParentSpanId() const { return _parentSpanId; }
    engine::DateTime StartTimeUtc() const { return _start; }
    // Known once it has ended.
    engine::TimeSpan Duration() const { return _duration; }
    ActivityStatus Status() const { return _status; }
    const std::string& StatusDescription() const { return _description; }

    void SetStatus(ActivityStatus status, std::string description = {});
    void SetStartTime(engine::DateTime start) { _start = start; }
    void SetEndTime(engine::DateTime end) { _end = end; }
    // The flow goes on in the activity that it was in before.
    void Dispose();

    // Of the running flow of calls, also after its waits; none outside of any.
    static std::shared_ptr<Activity> Current();

private:
    friend class ActivitySource;
    Activity(std::string source, std::string operation, engine::DateTime start);

    std::string _source, _operation, _traceId, _spanId, _parentSpanId, _description;
    engine::DateTime _start;
    std::optional<engine::DateTime> _end;
    engine::TimeSpan _duration;
    ActivityStatus _status = ActivityStatus::Unset;
    std::shared_ptr<const engine::AmbientContext> _outer;
    bool _disposed = false;
};

class ActivitySource {
public:
    explicit ActivitySource(std::string name) : _name(std::move(name)) {}
    const std::string& Name() const { return _name; }
    // Becomes the current activity of the calling flow. None when nobody listens to the source.
    std::shared_ptr<Activity> StartActivity(std::string operation,
                                            std::optional<engine::DateTime> start = {}) const;

private:
    std::string _name;
};

// Who is told of activities, on the thread that starts and ends them. There is one for the session, the log;
// an empty one ends the listening.
struct ActivityListener {
    std::function<bool(const std::string& source)> ShouldListenTo;
    std::function<void(const Activity&)> Started, Stopped;
};
void SetActivityListener(ActivityListener listener);

}  // namespace Kestrova::Diagnostics
