#pragma once

#include <benchmark/benchmark.h>

#include <chrono>

// States the time that one iteration of a benchmark may take. `bench/run` prints it beside the measured time and ends
// with status 1 when a limit is missed. Call it once in the benchmark's function.
inline void setLimit(benchmark::State& state, std::chrono::duration<double> limit) {
    state.counters["limit"] = limit.count();
}
