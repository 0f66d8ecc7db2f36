#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "core/api/disposable.h"
#include "core/api/logging.h"
#include "engine/base/object.h"

namespace Kestrova::Logging {

// One line as the targets get it. It never changes, so that many can keep it.
struct LoggerMessage {
    engine::DateTime Timestamp;  // UTC
    engine::TimeSpan LocalOffset;
    LogLevel Level = LogLevel::Trace;
    EventId Event;
    int ThreadId = 0;  // 0 is the main thread
    std::string Category, Text, Template;
    std::vector<LogProperty> Properties;
    std::optional<engine::Error> Error;
    std::string TraceId, SpanId;  // of the activity that it belongs to
    bool IsActivityTrace = false;
    // Of a message that was read back from a log file, in place of the error.
    std::string StoredExceptionText;

    std::string ExceptionText() const { return Error ? Error->text() : StoredExceptionText; }
};
using LoggerMessagePtr = std::shared_ptr<const LoggerMessage>;

// Somewhere that lines go. Called on the thread that logs, so it must not take long.
class ILoggerTarget : public IDisposable {
public:
    virtual bool IsEnabled(LogLevel level) const = 0;
    virtual void Log(const LoggerMessagePtr& message) = 0;
};

using ExceptionHandler = std::function<void(const engine::Error& error)>;

// Hands every line to all targets. Nobody who logs ever sees an error: those of targets go to the handler that the
// factory was built with. Loggers stay valid after its end and then drop everything.
class LoggerFactory final : public engine::Object, public ILoggerFactory, public IDisposable {
public:
    LoggerFactory(LogLevel minLogLevel, std::vector<std::shared_ptr<ILoggerTarget>> targets,
                  ExceptionHandler handler);
    ~LoggerFactory() override;

    std::unique_ptr<ILogger> CreateLogger(std::string category) override;
    // Activities of these sources are lines too, whatever the lowest level is.
    void ListenToActivities(std::set<std::string> sources);
    // The engine's plain log comes here until the factory ends.
    void RedirectEngineLog();
    // Ends the targets, the last one first.
    void Dispose() override;

private:
    class Writer;
    std::shared_ptr<Writer> _writer;
    bool _listens = false;
    std::function<void()> _restoreEngineLog;
};

// What the hooks of the application may add.
class ILoggerFactoryBuilder {
public:
    virtual ~ILoggerFactoryBuilder() = default;
    virtual const ExceptionHandler& GetExceptionHandler() const = 0;
    virtual void AddActivitySource(std::string name) = 0;
    virtual void AddTarget(std::shared_ptr<ILoggerTarget> target) = 0;
};

class LoggerFactoryBuilder final : public ILoggerFactoryBuilder {
public:
    explicit LoggerFactoryBuilder(ExceptionHandler exceptionHandler);

    const ExceptionHandler& GetExceptionHandler() const override { return _exceptionHandler; }
    void SetMinLogLevel(LogLevel level) { _minLogLevel = level; }
    void AddActivitySource(std::string name) override;
    void AddTarget(std::shared_ptr<ILoggerTarget> target) override;
    // Once, with at least one target.
    std::unique_ptr<LoggerFactory> Build(bool redirectEngineLog = false);

private:
    ExceptionHandler _exceptionHandler;
    LogLevel _minLogLevel = LogLevel::Information;
    std::vector<std::shared_ptr<ILoggerTarget>> _targets;
    std::set<std::string> _activitySources;
    bool _readOnly = false;
};

// Shows lines in the engine's own log, as it is at this moment.
std::shared_ptr<ILoggerTarget> MakeEngineConsole(bool appendTimestamp);

}  // namespace Kestrova::Logging
