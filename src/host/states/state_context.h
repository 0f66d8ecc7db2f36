#pragma once

#include <mutex>
#include <optional>

#include "host/api/states.h"

namespace Kestrova::States {

// What one run of a state works with. Services come from the context of the machine that runs the state, up to the
// container. `Dispose` ends its use when the state has ended; code that still holds it then gets errors instead of the
// surroundings of another state.
class StateContext final : public IStateContext, public IDisposable {
public:
    static std::shared_ptr<StateContext> Create(std::type_index stateType, IServiceProvider& services);
    ~StateContext() override;

    // The state's name, which is also the category of its log.
    const std::string& Name() const;
    Logging::ILogger& Logger() override;
    Assets::IDisposableRegistry& Resources() override;
    std::shared_ptr<engine::Object> GetService(
        const DependencyInjection::ServiceIdentifier& identifier) override;
    std::vector<std::shared_ptr<engine::Object>> GetServices(
        const DependencyInjection::ServiceIdentifier& identifier) override;

    void AddStopAwaitable(engine::Task<void> task) override;
    // All that must end after the state; absent when there is nothing.
    const engine::Task<void>& StopAwaitable() const { return _stopAwaitable; }

    void Dispose() override;

private:
    StateContext() = default;
    IServiceProvider& ServiceProvider() const;

    IServiceProvider* _serviceProvider = nullptr;
    std::shared_ptr<IStateContext> _parent;
    std::unique_ptr<Logging::ILogger> _logger;
    Assets::DisposableCollection _resources;
    std::string _name;
    engine::Task<void> _stopAwaitable;
};

// Ends the use of a state's context once its stop work is over, or at once when the token is cancelled.
engine::Task<void> StopTheStateAsync(std::shared_ptr<StateContext> context, engine::CancelToken token);

// Ends the use of a context whose resources may fail, which is logged.
void DisposeGuarded(StateContext& context);

}  // namespace Kestrova::States
