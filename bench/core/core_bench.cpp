/*
 * Times two services of the core: sending a message to a hundred recipients, and handing a log
 * line to a logger with a file target. Each benchmark creates a session first and sets up its
 * recipients or its logger before the loop, so that only the calls are timed.
 */
#include "budget.h"
#include "core/api/messenger.h"
#include "core/logging/file_target.h"
#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

namespace {

using namespace Kestrova;

void messageTo100Recipients(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(10));
    struct Ping final : Messaging::Message {};
    engine::Session session;
    int heard = 0;
    // Holds the subscriptions until the loop is over.
    std::vector<engine::Subscription> recipients;
    for (int i = 0; i < 100; ++i) {
        recipients.push_back(Messaging::Messenger::Default().Register<Ping>([&](const Ping&) { ++heard; }));
    }
    for (auto _ : state) Messaging::Messenger::Send(Ping());
    benchmark::DoNotOptimize(heard);
}
BENCHMARK(messageTo100Recipients);

// What the caller waits for; the file is written meanwhile.
void logLineFromCallToQueue(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(10));
    engine::Session session;
    const std::string folder = engine::inBuild("log_bench");
    {
        // The inner block lets go of logger, factory and target before the folder is removed;
        // otherwise a file in it could still be in use.
        const auto target = std::make_shared<Logging::Targets::RollingFiles::FileLoggerTarget>(
            folder, Logging::LogLevel::Trace, [](const engine::Error&) {});
        Logging::LoggerFactory factory(Logging::LogLevel::Information, {target}, [](const engine::Error&) {});
        const auto logger = factory.CreateLogger("Bench");
        for (auto _ : state) {
            Logging::Log(*logger, Logging::LogLevel::Information, {}, "Loaded {Name} in {Time}ms", "chunk",
                         12);
        }
    }
    engine::files::removeFolder(folder);
}
// The count is fixed, so a run writes 200,000 lines and not as many as the library would choose
// for a fast call.
BENCHMARK(logLineFromCallToQueue)->Iterations(200'000);

}  // namespace
