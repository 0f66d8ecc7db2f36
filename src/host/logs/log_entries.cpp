/*
 * Turns the raw log into numbered entries with display text and decides which of them a filter
 * lets through. GetLogs reads the data and builds each LogEntry, whose constructor composes the
 * text; LogFilter then works on that text and the level.
 */
#include "host/logs/log_entries.h"

#include "engine/base/format.h"
#include "engine/base/text.h"

namespace Kestrova::UI::Logs {

using Logging::LoggerMessage;

// The text and the level are taken before the message is moved from. Members are initialised in
// the order of their declaration, so Message has to stay declared after them.
LogEntry::LogEntry(int index, LoggerMessage message)
    : Index(index), Text(GetMessageText(message)), LogLevel(message.Level), Message(std::move(message)) {}

std::string LogEntry::GetMessageText(const LoggerMessage& message) {
    // Only the time of day is shown: 23:30 with an offset of two hours becomes 01:30.
    const engine::TimeSpan time = (message.Timestamp + message.LocalOffset).timeOfDay();
    std::string text = "[" + engine::toText(time) + "]";
    if (!message.Category.empty()) text += "[" + message.Category + "]";
    text += " " + message.Text;
    const std::string error = message.ExceptionText();
    return error.empty() ? text : text + ": " + error;
}

std::int64_t GetLogs(const Logging::ILoggerDataAccess& dataAccess,
                     const Logging::ILoggerMessageReader& reader, std::vector<LogEntry>& entries,
                     std::int64_t skipBytes) {
    entries.clear();
    const std::string data = dataAccess.GetData(0);
    std::string_view rest = data;
    // A negative skip counts as 0, and one beyond the end leaves nothing to read.
    rest.remove_prefix(std::min(rest.size(), static_cast<std::size_t>(std::max<std::int64_t>(skipBytes, 0))));
    for (LoggerMessage message; reader.TryRead(rest, message);) {
        entries.emplace_back(static_cast<int>(entries.size()), std::move(message));
    }
    // The full length, skipped bytes included: with 500 bytes and a skip of 200 it is still 500,
    // so it can serve as the next skip.
    return static_cast<std::int64_t>(data.size());
}

bool LogFilter::Accepts(const LogEntry& entry) const {
    if (!engine::containsIgnoreCase(entry.Text, Text)) return false;
    switch (entry.LogLevel) {
        case Logging::LogLevel::Trace:
        case Logging::LogLevel::Debug:
        case Logging::LogLevel::Information:
            return DebugTraceInfo;
        case Logging::LogLevel::Warning:
            return Warning;
        case Logging::LogLevel::Error:
        case Logging::LogLevel::Critical:
            return ErrorCritical;
        default:
            return false;
    }
}

}  // namespace Kestrova::UI::Logs
