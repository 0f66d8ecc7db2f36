#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/error.h"

namespace engine {

enum class LogKind { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

// The engine's plain log. The handler can be replaced; the earlier one, which `setLogHandler` returns, stays
// usable from any thread. Without a handler, lines go to standard error.
using LogHandler = std::function<void(LogKind kind, std::string_view message, const Error* error)>;

LogHandler setLogHandler(LogHandler handler);
void log(LogKind kind, std::string_view message, const Error* error = nullptr);

inline void logInfo(std::string_view message) {
    log(LogKind::Log, message);
}
inline void logWarning(std::string_view message) {
    log(LogKind::Warning, message);
}
inline void logError(std::string_view message) {
    log(LogKind::Error, message);
}
// `where` names what was running: it stands before the error's own text.
void logException(const Error& error, std::string_view where = {});

// Runs `call` and logs the error that it lets out: the guard of everything that the main loop calls.
template <class Call>
bool guarded(std::string_view where, Call&& call) {
    try {
        call();
        return true;
    } catch (...) {
        logException(Error::current(), where);
        return false;
    }
}

}  // namespace engine
