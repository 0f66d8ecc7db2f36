/*
 * Gives one run of a state its services, logger, resources and stop work, and takes them away when
 * the run is over. The accessors here go through `ServiceProvider()`, which throws once `Dispose`
 * has cleared the pointer. `StopTheStateAsync` is the regular end: it waits for the stop work,
 * then disposes the context.
 */
#include "host/states/state_context.h"

#include "core/api/logging.h"
#include "engine/base/async.h"

namespace Kestrova::States {

using engine::Error;

std::shared_ptr<StateContext> StateContext::Create(std::type_index stateType, IServiceProvider& services) {
    std::shared_ptr<StateContext> context(new StateContext());
    context->_serviceProvider = &services;
    // `_serviceProvider` is a plain pointer, so a parent context is also held by `_parent` to keep
    // it alive. With other services `_parent` stays null and the caller must keep them alive.
    if (auto* parent = dynamic_cast<IStateContext*>(&services))
        context->_parent = parent->weak_from_this().lock();
    context->_name = GetStateName(stateType);
    return context;
}

StateContext::~StateContext() = default;

IServiceProvider& StateContext::ServiceProvider() const {
    if (!_serviceProvider) {
        throw Error::invalidOperation("The state context has been disposed or wasn't initialized.");
    }
    return *_serviceProvider;
}

const std::string& StateContext::Name() const {
    ServiceProvider();
    return _name;
}

Logging::ILogger& StateContext::Logger() {
    IServiceProvider& services = ServiceProvider();
    if (!_logger) _logger = services.Get<Logging::ILoggerFactory>().CreateLogger(_name);
    return *_logger;
}

Assets::IDisposableRegistry& StateContext::Resources() {
    ServiceProvider();
    return _resources;
}

std::shared_ptr<engine::Object> StateContext::GetService(
    const DependencyInjection::ServiceIdentifier& identifier) {
    return ServiceProvider().GetService(identifier);
}

std::vector<std::shared_ptr<engine::Object>> StateContext::GetServices(
    const DependencyInjection::ServiceIdentifier& identifier) {
    return ServiceProvider().GetServices(identifier);
}

void StateContext::AddStopAwaitable(engine::Task<void> task) {
    if (!task) throw Error::argument("task");
    ServiceProvider();
    // A finished task leaves nothing to wait for, so only pending ones are combined.
    if (task.isDone()) return;
    if (_stopAwaitable.isDone()) {
        _stopAwaitable = std::move(task);
    } else {
        _stopAwaitable = engine::whenAll({_stopAwaitable, std::move(task)});
    }
}

void StateContext::Dispose() {
    // The exchange makes a second call do nothing, and code that runs while the resources are
    // disposed already gets errors from the accessors.
    if (!std::exchange(_serviceProvider, nullptr)) return;
    _stopAwaitable = {};
    _resources.Dispose();
}

void DisposeGuarded(StateContext& context) {
    engine::guarded("Resources of a state", [&] { context.Dispose(); });
}

engine::Task<void> StopTheStateAsync(std::shared_ptr<StateContext> context, engine::CancelToken token) {
    std::optional<Error> cancellation;
    try {
        if (const engine::Task<void> stop = context->StopAwaitable())
            co_await engine::withCancellation(stop, token);
    } catch (...) {
        const Error error = Error::current();
        if (error.isCancelled() && token.isCancelled()) {
            // Kept for later, since the context must be disposed before the cancellation is thrown
            // on.
            cancellation = error;
        } else {
            Logging::Error(context->Logger(), "Unhandled exception.", error);
        }
    }
    DisposeGuarded(*context);
    if (cancellation) throw *cancellation;
}

}  // namespace Kestrova::States
