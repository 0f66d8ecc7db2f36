#pragma once

#include "core/api/log_files.h"
#include "core/logging/logger_factory.h"

namespace Kestrova::Logging::Targets::RollingFiles {

// Keeps the lines of this run in "current.log"; that of the last run becomes "previous.log" when the target is made, and so
// does the older part of a long run.
// Whoever logs only puts the line into a queue: a thread of its own writes them, and ends with `Dispose`, when all is
// written. A run without a line leaves no file.
class FileLoggerTarget final : public engine::Object,
                               public ILoggerTarget,
                               public ILoggerDataAccess,
                               public ILoggerSessionHistory {
public:
    FileLoggerTarget(std::string folder, LogLevel minLogLevel, ExceptionHandler exceptionHandler);
    ~FileLoggerTarget() override;

    bool IsEnabled(LogLevel level) const override { return level >= _minLogLevel; }
    void Log(const LoggerMessagePtr& message) override;
    std::string GetData(int logIndex, std::int64_t lastBytes) const override;
    void Dispose() override;

private:
    struct Loop;

    const LogLevel _minLogLevel;
    std::shared_ptr<Loop> _loop;
    std::thread _thread;
};

}  // namespace Kestrova::Logging::Targets::RollingFiles
