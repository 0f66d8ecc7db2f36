/*
 * Times coroutine tasks in which nothing has to wait.
 */
#include "budget.h"
#include "engine/base/session.h"
#include "engine/base/task.h"

namespace {

engine::Task<int> addOne(int value) {
    co_return value + 1;
}
engine::Task<int> addTwo(int value) {
    co_return co_await addOne(co_await addOne(value));
}

void operationsThatEndAtOnce(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(2));
    engine::Session session;
    int value = 0;
    // Three tasks a turn, one addTwo and two addOne, starting from the last result: 0, 2, 4.
    for (auto _ : state) benchmark::DoNotOptimize(value = addTwo(value).result());
}
BENCHMARK(operationsThatEndAtOnce);

}  // namespace
