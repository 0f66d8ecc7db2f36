/*
 * Logs a method's name when the object is made and again, with the time taken, when it is
 * destroyed. Without a logger it only measures. The logger isn't owned and must outlive the timer,
 * whose destructor still uses it.
 */
#include "core/api/method_timer.h"

#include "engine/base/session.h"

namespace Kestrova::Diagnostics {

ScopedMethodTimer::ScopedMethodTimer(Logging::ILogger* logger, Logging::LogLevel level,
                                     std::string methodName)
    : _logger(logger),
      _level(level),
      _methodName(std::move(methodName)),
      _start(engine::Session::current().clock().tick()) {
    if (_logger) Logging::Log(*_logger, _level, {}, "{MethodName}", _methodName);
}

ScopedMethodTimer::~ScopedMethodTimer() {
    if (_logger)
        Logging::Log(*_logger, _level, {}, "{MethodName} completed in {ElapsedTimeMs}ms", _methodName,
                     ElapsedTimeMs());
}

// Unsigned subtraction goes round the wrap: from 4294967290 to 10 it gives 16. The result holds
// for spans of up to 2147483647.
std::int32_t ScopedMethodTimer::ElapsedTimeMs() const {
    // The counter wraps.
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(engine::Session::current().clock().tick()) -
                                     static_cast<std::uint32_t>(_start));
}

}  // namespace Kestrova::Diagnostics
