#pragma once

#include <cstdint>
#include <string>

#include "core/api/logging.h"

namespace Kestrova::Diagnostics {

// Logs that a method begins and, at the end of its scope, how long it took.
class ScopedMethodTimer {
public:
    // Without a logger it only measures.
    ScopedMethodTimer(Logging::ILogger* logger, std::string methodName)
        : ScopedMethodTimer(logger, Logging::LogLevel::Trace, std::move(methodName)) {}
    ScopedMethodTimer(Logging::ILogger* logger, Logging::LogLevel level, std::string methodName);
    ScopedMethodTimer(const ScopedMethodTimer&) = delete;
    ~ScopedMethodTimer();

    std::int32_t ElapsedTimeMs() const;

private:
    Logging::ILogger* _logger;
    Logging::LogLevel _level;
    std::string _methodName;
    std::int32_t _start;
};

}  // namespace Kestrova::Diagnostics
