// Runs the benchmarks of one program and compares each with the limit that it states.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/log.h"

namespace {

// Takes the first unit in which the value is at least 1: 0.00025 s is 0.25 ms, which is too small,
// and then 250 us. The test for 1e9 accepts whatever is left as nanoseconds, so the text is filled
// even for 0.
std::string timeText(double seconds) {
    static constexpr struct {
        double factor;
        const char* unit;
    } units[] = {{1, "s"}, {1e3, "ms"}, {1e6, "us"}, {1e9, "ns"}};
    char text[32];
    for (const auto& [factor, unit] : units) {
        if (seconds * factor >= 1 || factor == 1e9) {
            std::snprintf(text, sizeof text, "%.3g %s", seconds * factor, unit);
            break;
        }
    }
    return text;
}

// Keeps the best of the repetitions: other programs on the machine only ever make a run slower.
class LimitReporter final : public benchmark::BenchmarkReporter {
public:
    // Without limits the figures are still printed, but no figure can count as missed.
    explicit LimitReporter(bool hasLimits) : hasLimits_(hasLimits) {}

    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            // Means, medians and the like arrive as runs too. Only measured runs may enter the
            // rows.
            if (run.run_type != Run::RT_Iteration) continue;
            if (run.error_occurred) {
                std::printf("%-60s failed: %s\n", run.benchmark_name().c_str(), run.error_message.c_str());
                // A failed benchmark counts as missed with or without limits, so --once still
                // finds what no longer works.
                missed_ = true;
                continue;
            }
            // The accumulated time covers all iterations of the run. It is wall clock time, not
            // processor time.
            const double seconds = run.real_accumulated_time / static_cast<double>(run.iterations);
            const auto counter = [&](const char* name) {
                const auto found = run.counters.find(name);
                return found == run.counters.end() ? 0 : found->second.value;
            };
            // Repetitions share a name and so meet in one row. A new row holds 0 seconds, which
            // stands for no time yet: runs of 3, 2 and 4 ms leave 2 ms. Memory goes the other way
            // and keeps the largest value. A counter that wasn't set reads as 0, which finish()
            // takes as no limit.
            Row& row = rows_[run.run_name.str()];
            if (row.seconds == 0 || seconds < row.seconds) row.seconds = seconds;
            row.limit = counter("limit");
            row.megabytes = std::max(row.megabytes, counter("megabytes"));
            row.memoryLimit = counter("memoryLimit");
        }
    }

    // Prints the rows sorted by name, as the map holds them, and tells whether everything kept its
    // limit. Call it after the runs, since it judges what ReportRuns has gathered.
    bool finish() {
        for (const auto& [name, row] : rows_) {
            const bool late = hasLimits_ && row.limit > 0 && row.seconds > row.limit;
            missed_ |= late;
            std::printf("%-60s %10s   limit %10s%s\n", name.c_str(), timeText(row.seconds).c_str(),
                        row.limit > 0 ? timeText(row.limit).c_str() : "none", late ? "   MISSED" : "");
            if (row.memoryLimit == 0) continue;
            const bool isLarge = hasLimits_ && row.megabytes > row.memoryLimit;
            missed_ |= isLarge;
            std::printf("%-60s %7.0f MB   limit %7.0f MB%s\n", (name + ", memory").c_str(), row.megabytes,
                        row.memoryLimit, isLarge ? "   MISSED" : "");
        }
        return !missed_;
    }

private:
    struct Row {
        double seconds = 0, limit = 0, megabytes = 0, memoryLimit = 0;
    };
    std::map<std::string, Row> rows_;
    const bool hasLimits_;
    bool missed_ = false;
};

}  // namespace

// With --once each runs one time, whatever it takes: for builds that are made for tests.
int main(int argc, char** argv) {
    // A copy, so that --once can be replaced by an option that the library knows. The string it
    // points to has to outlive Initialize. Next to other arguments --once isn't replaced, and the
    // program ends with 2.
    std::vector<char*> arguments(argv, argv + argc);
    const bool once = argc == 2 && std::string_view(argv[1]) == "--once";
    std::string shortest = "--benchmark_min_time=0";
    if (once) arguments[1] = shortest.data();
    benchmark::Initialize(&argc, arguments.data());
    if (benchmark::ReportUnrecognizedArguments(argc, arguments.data())) return 2;
    // What the game tells of its work would hide the figures.
    engine::setLogHandler([](engine::LogKind kind, std::string_view message, const engine::Error*) {
        // Plain log lines are dropped; the other kinds go to stderr and leave the table on stdout
        // whole.
        if (kind == engine::LogKind::Log) return;
        std::fprintf(stderr, "%.*s\n", static_cast<int>(message.size()), message.data());
    });
    LimitReporter reporter(!once);
    benchmark::RunSpecifiedBenchmarks(&reporter);
    return reporter.finish() ? 0 : 1;
}
