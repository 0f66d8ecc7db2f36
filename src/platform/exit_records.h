#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace platform {

// How an earlier run of the game has ended. The numbers are the platform's own.
struct ExitRecord {
    static constexpr int signaled = 2, notResponding = 6;
    static constexpr int foreground = 100;

    std::int64_t timestamp = 0;  // milliseconds since 1970
    int reason = 0, status = 0, importance = 0;
    std::int64_t pssKb = 0, rssKb = 0;
};

class IExitRecords {
public:
    virtual ~IExitRecords() = default;
    // Ten at most, the latest first.
    virtual std::vector<ExitRecord> latest() = 0;
};

// Knows of runs that didn't come to their end: each leaves a file behind that a good end takes away.
class DesktopExitRecords final : public IExitRecords {
public:
    explicit DesktopExitRecords(std::string file);
    ~DesktopExitRecords() override;
    std::vector<ExitRecord> latest() override { return records_; }

private:
    std::string file_;
    std::vector<ExitRecord> records_;
};

}  // namespace platform
