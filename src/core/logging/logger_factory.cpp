/*
 * Brings log entries, activities and the engine's own log together and hands them to the targets.
 * Writer does the work: it makes a LoggerMessage, Send stamps it with time and thread, and each
 * target gets the same shared object. Loggers and listeners hold the Writer, not the factory, so
 * they can outlive it; after Dispose the Writer drops what they send. LoggerFactoryBuilder
 * collects the settings and connects activities and the engine log once the factory stands. A
 * console target has to be made before the engine log is redirected, since it keeps the handler it
 * finds.
 */
#include "core/logging/logger_factory.h"

#include <unistd.h>

#include "core/api/activity.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/session.h"

namespace Kestrova::Logging {

using engine::LogKind;

namespace {

// Gives the id of the calling thread, so it must run where the message is logged, not on a thread
// of a target.
int currentThreadId() {
    return engine::Session::isMainThread() ? 0 : static_cast<int>(::gettid());
}

// "[Ads] Loaded banner" without a category belongs to the category "Ads".
void takeCategoryFromText(LoggerMessage& message) {
    if (!message.Category.empty() || message.Text.size() <= 3 || message.Text[0] != '[') return;
    const std::size_t end = message.Text.find(']', 1);
    // With "[]" at the start, end is 1 and the text stays whole. In "[Ads] Loaded banner" end is
    // 4: characters 1 to 3 become the category, and the text goes on from 6.
    if (end == std::string::npos || end < 2) return;
    message.Category = message.Text.substr(1, end - 1);
    // Nothing but blanks behind the bracket leaves an empty text.
    const std::size_t rest = message.Text.find_first_not_of(" \t\r\n", end + 1);
    message.Text = rest == std::string::npos ? std::string() : message.Text.substr(rest);
}

}  // namespace

// What the factory and its loggers share.
class LoggerFactory::Writer {
public:
    Writer(LogLevel minLogLevel, std::vector<std::shared_ptr<ILoggerTarget>> targets,
           ExceptionHandler handler)
        : _minLogLevel(minLogLevel), _targets(std::move(targets)), _exceptionHandler(std::move(handler)) {}

    // True if the level reaches the shared minimum and at least one target wants it.
    bool IsEnabled(LogLevel level) const {
        if (_disposed || level < _minLogLevel) return false;
        for (const auto& target : _targets) {
            if (target->IsEnabled(level)) return true;
        }
        return false;
    }

    // Tests the shared minimum but not the IsEnabled of the targets: a target with a higher
    // minimum has to filter in its own Log, as FileLoggerTarget does.
    void Write(const std::string& category, LogEntry entry) {
        if (_disposed || entry.Level < _minLogLevel) return;
        auto message = std::make_shared<LoggerMessage>();
        message->Level = entry.Level;
        message->Event = entry.Event;
        message->Category = category;
        message->Text = std::move(entry.Text);
        message->Template = entry.Template;
        message->Properties = std::move(entry.Properties);
        message->Error = std::move(entry.Error);
        // Messages from other threads carry no trace or span.
        if (engine::Session::isMainThread()) {
            if (const auto activity = Diagnostics::Activity::Current()) SetActivity(*message, *activity);
        }
        // Has to come before Send, which shares the message as const.
        takeCategoryFromText(*message);
        Send(std::move(message));
    }

    // Makes a line of an activity's start or end without asking the shared minimum. The level
    // stays at LoggerMessage's default, Trace, so a target's own minimum can still leave it out.
    // IsActivityTrace lets the engine console pass over it.
    void WriteActivity(const Diagnostics::Activity& activity, bool stopped) {
        if (_disposed) return;
        auto message = std::make_shared<LoggerMessage>();
        message->Event = {0, stopped ? "ActivityStopped" : "ActivityStarted"};
        message->Category = activity.SourceName();
        message->Text = activity.OperationName() + (stopped ? " completed" : "");
        message->IsActivityTrace = true;
        SetActivity(*message, activity);
        auto& properties = message->Properties;
        properties.emplace_back("@op", activity.OperationName());
        // Start time, duration and status are written at the end only, and an Unset status adds
        // neither @ss nor @sd.
        if (stopped) {
            properties.emplace_back("@st", activity.StartTimeUtc().ticks());
            properties.emplace_back("@d", activity.Duration().ticks());
            if (activity.Status() != Diagnostics::ActivityStatus::Unset) {
                properties.emplace_back(
                    "@ss", activity.Status() == Diagnostics::ActivityStatus::Ok ? "Ok" : "Error");
                properties.emplace_back("@sd", activity.StatusDescription());
            }
        }
        if (!activity.ParentSpanId().empty()) properties.emplace_back("@ps", activity.ParentSpanId());
        Send(std::move(message));
    }

    void Dispose() {
        // The exchange lets one call through, even if two threads come at once, and closes Write
        // before the first target ends.
        if (_disposed.exchange(true)) return;
        for (auto target = _targets.rbegin(); target != _targets.rend(); ++target) {
            // Guarded one by one, so that a target that throws doesn't keep the others from
            // ending.
            Guarded([&] { (*target)->Dispose(); });
        }
    }

private:
    static void SetActivity(LoggerMessage& message, const Diagnostics::Activity& activity) {
        message.TraceId = activity.TraceId();
        message.SpanId = activity.SpanId();
    }

    // Stamps and delivers on the thread that logs. Without a session there is no clock to ask, and
    // the time and offset keep their defaults.
    void Send(std::shared_ptr<LoggerMessage> message) {
        if (engine::Session::exists()) {
            const engine::Clock& clock = engine::Session::current().clock();
            message->Timestamp = clock.utcNow();
            message->LocalOffset = clock.localOffset();
        }
        message->ThreadId = currentThreadId();
        // From here on the message is const, so a target can keep it and read it later on another
        // thread.
        const LoggerMessagePtr shared = std::move(message);
        for (const auto& target : _targets) {
            Guarded([&] { target->Log(shared); });
        }
    }

    template <class Call>
    void Guarded(Call&& call) {
        try {
            call();
        } catch (...) {
            // The handler may throw as well, and that must not reach the caller who only wanted to
            // log.
            try {
                _exceptionHandler(engine::Error::current());
            } catch (...) {
                // There is nobody left to tell.
            }
        }
    }

    const LogLevel _minLogLevel;
    // Fixed after construction, so threads can go through it without a lock.
    const std::vector<std::shared_ptr<ILoggerTarget>> _targets;
    const ExceptionHandler _exceptionHandler;
    // Atomic, as loggers on other threads read it during Dispose. A Write that passed the test
    // just before can still reach a target that has ended, so targets must bear a late Log.
    std::atomic<bool> _disposed = false;
};

LoggerFactory::LoggerFactory(LogLevel minLogLevel, std::vector<std::shared_ptr<ILoggerTarget>> targets,
                             ExceptionHandler handler)
    : _writer(std::make_shared<Writer>(minLogLevel, std::move(targets), std::move(handler))) {}

LoggerFactory::~LoggerFactory() {
    Dispose();
}

std::unique_ptr<ILogger> LoggerFactory::CreateLogger(std::string category) {
    // Shares the Writer, so it stays usable after the factory is gone: IsEnabled then gives false
    // and Write returns at once.
    struct Logger final : engine::Object, ILogger {
        Logger(std::shared_ptr<Writer> writer, std::string category)
            : writer(std::move(writer)), category(std::move(category)) {}
        bool IsEnabled(LogLevel level) const override { return writer->IsEnabled(level); }
        void Write(LogEntry entry) override { writer->Write(category, std::move(entry)); }
        const std::shared_ptr<Writer> writer;
        const std::string category;
    };
    return std::make_unique<Logger>(_writer, std::move(category));
}

void LoggerFactory::ListenToActivities(std::set<std::string> sources) {
    _listens = true;
    // The callbacks capture the Writer rather than this, so they never touch a destroyed factory.
    Diagnostics::SetActivityListener(
        {[sources = std::move(sources)](const std::string& source) { return sources.contains(source); },
         [writer = _writer](const Diagnostics::Activity& activity) {
             writer->WriteActivity(activity, false);
         },
         [writer = _writer](const Diagnostics::Activity& activity) {
             writer->WriteActivity(activity, true);
         }});
}

void LoggerFactory::RedirectEngineLog() {
    // The category is empty so that takeCategoryFromText can find one in the engine's text.
    const std::shared_ptr<ILogger> logger = CreateLogger({});
    // setLogHandler returns the handler it replaces, which Dispose puts back.
    const engine::LogHandler earlier =
        engine::setLogHandler([logger](LogKind kind, std::string_view message, const engine::Error* error) {
            LogEntry entry{LogLevel::Information, {}, std::string(message), {}, {}, {}};
            switch (kind) {
                case LogKind::Error:
                    entry.Level = LogLevel::Error;
                    break;
                case LogKind::Assert:
                    entry.Level = LogLevel::Critical;
                    break;
                case LogKind::Warning:
                    entry.Level = LogLevel::Warning;
                    break;
                case LogKind::Log:
                    // Lines may say themselves that they are less than information: "Debug [Ads] ...".
                    for (const auto& [word, level] :
                         {std::pair("Debug [", LogLevel::Debug), {"Trace [", LogLevel::Trace}}) {
                        // Either word takes 6 characters with its space: "Debug [Ads] Loaded"
                        // becomes "[Ads] Loaded" at level Debug, and the Writer then finds the
                        // category Ads. Messages of 10 characters or fewer stay as they are.
                        if (message.size() <= 10 || !message.starts_with(word)) continue;
                        entry.Level = level;
                        entry.Text.erase(0, 6);
                    }
                    break;
                case LogKind::Exception:
                    entry.Level = LogLevel::Error;
                    if (error) {
                        // The error's own text stands in the line anyway.
                        entry.Error = *error;
                        // For the message "Load: no file" and the error text "no file", where is 4
                        // and the text becomes "Load". A message that doesn't contain the error's
                        // text is replaced by "Unhandled exception".
                        const std::size_t where = message.rfind(": " + error->text());
                        entry.Text = where == std::string_view::npos ? "Unhandled exception"
                                                                     : message.substr(0, where);
                    }
                    break;
            }
            logger->Write(std::move(entry));
        });
    _restoreEngineLog = [earlier] { engine::setLogHandler(earlier); };
}

void LoggerFactory::Dispose() {
    // The engine log and the activities are cut off before the targets end. Both marks are cleared
    // as they are read, so a second call, such as the destructor's, does neither again.
    if (const auto restore = std::exchange(_restoreEngineLog, nullptr)) restore();
    if (std::exchange(_listens, false) && engine::Session::exists()) Diagnostics::SetActivityListener({});
    _writer->Dispose();
}

LoggerFactoryBuilder::LoggerFactoryBuilder(ExceptionHandler exceptionHandler)
    : _exceptionHandler(std::move(exceptionHandler)) {
    // Guarded calls the handler without testing it, so an empty one is refused here.
    if (!_exceptionHandler) throw engine::Error::argumentNull("exceptionHandler");
}

void LoggerFactoryBuilder::AddActivitySource(std::string name) {
    if (name.empty()) throw engine::Error::argument("sourceName");
    // A source named twice counts once.
    _activitySources.insert(std::move(name));
}

void LoggerFactoryBuilder::AddTarget(std::shared_ptr<ILoggerTarget> target) {
    if (!target) throw engine::Error::argumentNull("target");
    _targets.push_back(std::move(target));
}

std::unique_ptr<LoggerFactory> LoggerFactoryBuilder::Build(bool redirectEngineLog) {
    if (_readOnly) throw engine::Error::invalidOperation("The instance is read-only.");
    // Tested before _readOnly is set, so Build can be called again once a target is added.
    if (_targets.empty()) throw engine::Error::invalidOperation("At least one target should be added.");
    _readOnly = true;
    // The factory gets copies of the lists: a target added to the builder later doesn't reach it.
    auto factory = std::make_unique<LoggerFactory>(_minLogLevel, _targets, _exceptionHandler);
    if (!_activitySources.empty()) factory->ListenToActivities(_activitySources);
    if (redirectEngineLog) factory->RedirectEngineLog();
    return factory;
}

std::shared_ptr<ILoggerTarget> MakeEngineConsole(bool appendTimestamp) {
    struct EngineConsole final : ILoggerTarget {
        // The current handler can be read here only by replacing it, so an empty one is set for a
        // moment and the old one put back. Log calls the kept handler directly; if it was taken
        // before RedirectEngineLog, the console's lines don't come back into the factory.
        explicit EngineConsole(bool timestamp)
            : appendTimestamp(timestamp), handler(engine::setLogHandler({})) {
            engine::setLogHandler(handler);
        }
        bool IsEnabled(LogLevel level) const override { return level < LogLevel::None; }
        void Log(const LoggerMessagePtr& message) override {
            // None must be turned away here, or the comparison with Error below would show it as
            // an error.
            if (disposed || message->Level == LogLevel::None || message->IsActivityTrace) return;
            std::string text;
            if (appendTimestamp) {
                // 10:15 UTC with an offset of two hours shows as 12:15.
                text = "[" + engine::toText(message->Timestamp + message->LocalOffset, "HH:mm:ss.ffff") + "]";
            }
            if (!message->Category.empty()) text += "[" + message->Category + "]";
            if (!message->Text.empty()) text += " " + message->Text;
            // The text "Load" and the error "no file" give "Load: no file".
            if (message->Error) text += (message->Text.empty() ? " " : ": ") + message->Error->text();
            const LogKind kind = message->Level >= LogLevel::Error     ? LogKind::Error
                                 : message->Level == LogLevel::Warning ? LogKind::Warning
                                                                       : LogKind::Log;
            // The error already stands in the text, so none is passed along.
            handler(kind, text, nullptr);
        }
        void Dispose() override { disposed = true; }

        const bool appendTimestamp;
        const engine::LogHandler handler;
        std::atomic<bool> disposed = false;
    };
    return std::make_shared<EngineConsole>(appendTimestamp);
}

}  // namespace Kestrova::Logging
