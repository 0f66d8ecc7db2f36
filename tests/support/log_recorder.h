/*
 * Makes loggers that all write into one list, in the order in which their lines arrive. Each
 * refers back to the recorder for the level, the lock and the list, so the recorder must outlive
 * them.
 */
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "core/api/logging.h"
#include "engine/base/object.h"

namespace Kestrova::Testing {

// Keeps every line as "Category: text", with "!" before warnings and "!!" before errors. From any thread.
class LogRecorder : public engine::Object, public Logging::ILoggerFactory {
public:
    std::unique_ptr<Logging::ILogger> CreateLogger(std::string category) override {
        return std::make_unique<Recorder>(*this, std::move(category));
    }
    // Leaves an empty list behind, so the next call gives only what came since.
    std::vector<std::string> take() { return std::exchange(lines, {}); }

    std::vector<std::string> lines;
    // Asked anew each time, so a change also holds for loggers made earlier.
    Logging::LogLevel level = Logging::LogLevel::Information;

private:
    struct Recorder final : engine::Object, Logging::ILogger {
        Recorder(LogRecorder& owner, std::string category) : owner(owner), category(std::move(category)) {}
        bool IsEnabled(Logging::LogLevel level) const override { return level >= owner.level; }
        // Doesn't look at the level itself. A warning "late" of the category "Net" becomes "!Net:
        // late".
        void Write(Logging::LogEntry entry) override {
            const char* mark = entry.Level >= Logging::LogLevel::Error     ? "!!"
                               : entry.Level == Logging::LogLevel::Warning ? "!"
                                                                           : "";
            std::lock_guard lock(owner.mutex);
            owner.lines.push_back(mark + category + ": " + entry.Text);
        }
        LogRecorder& owner;
        std::string category;
    };
    std::mutex mutex;
};

}  // namespace Kestrova::Testing
