/*
 * Messages go to the one handler kept in sink(), or to standard error when there is none. The
 * mutex guards the pointer to the handler, not the handler's run.
 */
#include "engine/base/log.h"

#include <cstdio>
#include <memory>
#include <mutex>
#include <utility>

namespace engine {
namespace {

// The log outlives every session: worker threads and destructors write to it until the process ends.
struct Sink {
    std::mutex mutex;
    std::shared_ptr<LogHandler> handler;
};

Sink& sink() {
    static Sink* instance = new Sink;
    return *instance;
}

void writeToStandardError(LogKind kind, std::string_view message, const Error*) {
    // In the order of LogKind, whose value is the index.
    static constexpr const char* names[] = {"error", "assert", "warning", "log", "exception"};
    std::fprintf(stderr, "[%s] %.*s\n", names[static_cast<int>(kind)], static_cast<int>(message.size()),
                 message.data());
}

}  // namespace

LogHandler setLogHandler(LogHandler handler) {
    auto next = handler ? std::make_shared<LogHandler>(std::move(handler)) : nullptr;
    std::lock_guard lock(sink().mutex);
    std::shared_ptr<LogHandler> earlier = std::exchange(sink().handler, std::move(next));
    // The first caller gets the standard error writer, so handing the result back later restores
    // what was there.
    return earlier ? *earlier : LogHandler(writeToStandardError);
}

void log(LogKind kind, std::string_view message, const Error* error) {
    std::shared_ptr<LogHandler> handler;
    {
        std::lock_guard lock(sink().mutex);
        // This copy keeps the handler alive during the call if another thread replaces it. As the
        // lock is open by then, a handler may log too.
        handler = sink().handler;
    }
    if (handler) {
        (*handler)(kind, message, error);
    } else {
        writeToStandardError(kind, message, error);
    }
}

void logException(const Error& error, std::string_view where) {
    const std::string text = where.empty() ? error.text() : std::string(where) + ": " + error.text();
    log(LogKind::Exception, text, &error);
}

}  // namespace engine
