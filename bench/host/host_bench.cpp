/*
 * Measures three paths of the host: finding one service among 200, replacing a running state
 * machine by another, and updating placements after their one invocation. Each benchmark states
 * its limit through setLimit, then builds its services or placements before the loop, so that only
 * the lookup, the push with its frame, or the update is timed.
 */
#include "budget.h"
#include "core/logging/logger_factory.h"
#include "engine/base/session.h"
#include "host/api/placement_collection.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/service_provider.h"
#include "host/states/app_state_machine.h"
#include "host/states/state_factory.h"

namespace {

using namespace Kestrova;

// Each number makes a type of its own, and the type is what a service is registered and found by.
template <int Number>
struct Service : engine::Object {};

// The fold over the comma registers the services in rising order. A sequence of 200 gives
// Service<0> to Service<199>, so the Service<150> asked for below exists.
template <int... Numbers>
void addServices(IServiceCollection& services, std::integer_sequence<int, Numbers...>) {
    (services.AddSingleton<Service<Numbers>>(
         [](IServiceProvider&) { return std::make_unique<Service<Numbers>>(); }),
     ...);
}

void serviceAmong200(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(1));
    Hosting::SynchronizedServiceCollection services;
    addServices(services, std::make_integer_sequence<int, 200>());
    DependencyInjection::ServiceProvider provider(services);
    for (auto _ : state) benchmark::DoNotOptimize(&provider.Get<Service<150>>());
}
BENCHMARK(serviceAmong200);

// Goes straight on to the idle state, which is why the factory needs that state besides this
// machine.
struct RootState final : States::StateMachine {
    struct Args {};
    RootState(States::IInitializeContext& context, Args)
        : StateMachine(context, {}, States::Commands::GoTo<Tillwick::AppStateMachineIdleState>()) {}
};

// As from the lobby to a level: the running machine ends, and the next one starts in the same frame.
void forcedPushToAnotherMachine(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(100));
    engine::Session session;
    Logging::LoggerFactory log(Logging::LogLevel::Warning, {}, [](const engine::Error&) {});
    States::StateFactory states;
    states.Add<Tillwick::AppStateMachine>();
    states.Add<Tillwick::AppStateMachineIdleState>();
    states.Add<RootState>();
    Hosting::SynchronizedServiceCollection services;
    services.AddSingleton<Logging::ILoggerFactory>(log);
    services.AddSingleton<States::IStateFactory>(states);
    DependencyInjection::ServiceProvider provider(services);
    States::AppStateMachineWrapper wrapper;
    wrapper.StartStateMachine(provider, {}).forget();
    for (auto _ : state) {
        wrapper.ForcePushState<RootState>();
        session.step();
    }
    // Ends the session while the wrapper and the provider still exist. Both are declared after it
    // and would otherwise be destroyed first.
    session.end();
}
BENCHMARK(forcedPushToAnotherMachine);

void frameWithIdlePlacements(benchmark::State& state) {
    setLimit(state, std::chrono::microseconds(1));
    engine::Session session;
    Tillwick::PlacementCollection placements;
    placements["AppLoaded"];
    placements.Invoke("AppLoaded");
    for (auto _ : state) placements.Update();
}
BENCHMARK(frameWithIdlePlacements);

}  // namespace
