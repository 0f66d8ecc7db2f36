#pragma once

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdint>

// States the time that one iteration of a benchmark may take. `bench/run` prints it beside the measured time and ends
// with status 1 when a limit is missed. Call it once in the benchmark's function.
inline void setLimit(benchmark::State& state, std::chrono::duration<double> limit) {
    state.counters["limit"] = limit.count();
}

// The same for the memory that it took.
inline void setMemory(benchmark::State& state, std::int64_t megabytes, std::int64_t limit) {
    state.counters["megabytes"] = static_cast<double>(megabytes);
    state.counters["memoryLimit"] = static_cast<double>(limit);
}
