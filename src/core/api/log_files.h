#pragma once

#include <cstdint>
#include <string>

namespace Kestrova::Logging {

// The log files of this run and of the one before.
class ILoggerDataAccess {
public:
    virtual ~ILoggerDataAccess() = default;
    // 0: this run, as far as it is on the disk; 1: the run before, "n/a" when there is none. Cut lines are possible at
    // the end, and at the beginning when only the last bytes are asked for.
    virtual std::string GetData(int logIndex, std::int64_t lastBytes = INT64_MAX) const = 0;
};

// The name under which the log files are registered.
class ILoggerSessionHistory {
public:
    virtual ~ILoggerSessionHistory() = default;
};

}  // namespace Kestrova::Logging
