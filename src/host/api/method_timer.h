/*
 * Brackets a scope with two log entries at the same level, one from the constructor and one with
 * the elapsed milliseconds from the destructor, so an early return or a caught exception is timed
 * as well.
 */
#pragma once

#include <string>

#include "core/api/logging.h"
#include "engine/base/session.h"

namespace Kestrova::Diagnostics {

// Logs how long a method takes, from the timer's making to its end:
//
//     const ScopedMethodTimer timer(&logger, __func__);
class ScopedMethodTimer {
public:
    // Nothing is logged without a logger.
    ScopedMethodTimer(Logging::ILogger* logger, Logging::LogLevel level, std::string memberName)
        : _logger(logger), _level(level), _memberName(std::move(memberName)), _start(Tick()) {
        if (_logger) Logging::Log(*_logger, _level, {}, "{MethodName}", _memberName);
    }
    ScopedMethodTimer(Logging::ILogger* logger, std::string memberName)
        : ScopedMethodTimer(logger, Logging::LogLevel::Trace, std::move(memberName)) {}
    // A copy would log the completion a second time.
    ScopedMethodTimer(const ScopedMethodTimer&) = delete;
    ~ScopedMethodTimer() {
        if (!_logger) return;
        Logging::Log(*_logger, _level, {}, "{MethodName} completed in {ElapsedTimeMs}ms", _memberName,
                     ElapsedTimeMs());
    }

    // Subtracts unsigned, so the result stays right when the tick wraps: from 2147483640 to
    // -2147483640 gives 16, where signed subtraction would overflow.
    int ElapsedTimeMs() const {
        return static_cast<std::int32_t>(static_cast<std::uint32_t>(Tick()) -
                                         static_cast<std::uint32_t>(_start));
    }

private:
    static std::int32_t Tick() { return engine::Session::current().clock().tick(); }

    Logging::ILogger* _logger;
    Logging::LogLevel _level;
    std::string _memberName;
    std::int32_t _start;
};

}  // namespace Kestrova::Diagnostics
