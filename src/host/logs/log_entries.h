#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/api/log_files.h"
#include "core/logging/csv_reader.h"

namespace Kestrova::UI::Logs {

// One message of the log as the viewer shows it.
struct LogEntry {
    LogEntry(int index, Logging::LoggerMessage message);
    // "[14:03:07][Ads] Loaded banner", with the error behind it.
    static std::string GetMessageText(const Logging::LoggerMessage& message);

    int Index;  // among all that were read
    std::string Text;
    Logging::LogLevel LogLevel;
    Logging::LoggerMessage Message;
};

// Replaces the entries by those of the running program, without the first bytes of the log. Answers how long it is.
std::int64_t GetLogs(const Logging::ILoggerDataAccess& dataAccess,
                     const Logging::ILoggerMessageReader& reader, std::vector<LogEntry>& entries,
                     std::int64_t skipBytes);

// What the viewer's switches and its text field let through. The text counts in any letter case.
struct LogFilter {
    std::string Text;
    bool DebugTraceInfo = true, Warning = true, ErrorCritical = true;

    bool Accepts(const LogEntry& entry) const;
};

}  // namespace Kestrova::UI::Logs
