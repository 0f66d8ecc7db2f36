/*
 * Answers service requests straight from the registration list until Reset names a container, and
 * from then on forwards them. Before that, a request scans the list for matching identifiers,
 * skips scoped registrations and lets Resolve return the instance or run the factory. One
 * recursive lock covers the scan, the factory call and the switch in Reset, so a factory may ask
 * for further services on the same thread.
 */
#include "host/hosting/startup_service_provider.h"

namespace Kestrova::Hosting {

using DependencyInjection::ServiceDescriptor;
using DependencyInjection::ServiceDescriptorPtr;
using DependencyInjection::ServiceIdentifier;
using DependencyInjection::ServiceLifetime;

std::shared_ptr<engine::Object> StartupServiceProvider::GetService(const ServiceIdentifier& identifier) {
    std::lock_guard lock(_servicesLock);
    if (_serviceProvider) return _serviceProvider->GetService(identifier);
    // Runs from the end so that the latest registration wins, as in the container. With three
    // entries the index takes the values 2, 1 and 0; the test comes before the decrement, so the
    // unsigned value isn't used after it wraps.
    for (std::size_t i = _services->Count(); i-- > 0;) {
        const ServiceDescriptorPtr descriptor = _services->At(i);
        if (descriptor->Identifier != identifier || descriptor->Lifetime == ServiceLifetime::Scoped) continue;
        return Resolve(i, descriptor);
    }
    return nullptr;
}

std::vector<std::shared_ptr<engine::Object>> StartupServiceProvider::GetServices(
    const ServiceIdentifier& identifier) {
    std::lock_guard lock(_servicesLock);
    if (_serviceProvider) return _serviceProvider->GetServices(identifier);
    std::vector<std::shared_ptr<engine::Object>> services;
    // The list is read anew on each turn, so a registration that a factory appends meanwhile is
    // reached too.
    for (std::size_t i = 0; const ServiceDescriptorPtr descriptor = _services->At(i); ++i) {
        if (descriptor->Identifier != identifier || descriptor->Lifetime == ServiceLifetime::Scoped) continue;
        if (auto service = Resolve(i, descriptor)) services.push_back(std::move(service));
    }
    return services;
}

std::shared_ptr<engine::Object> StartupServiceProvider::Resolve(std::size_t index,
                                                                const ServiceDescriptorPtr& descriptor) {
    if (descriptor->Instance) return descriptor->Instance;
    if (!descriptor->Factory) return nullptr;
    std::shared_ptr<engine::Object> service = _resolveStack.During(descriptor->Identifier, [&] {
        return descriptor->Factory(*this, descriptor->Identifier.ServiceKey.value_or(std::string()));
    });
    // Neither a transient nor a null result is stored, so the next request runs the factory again.
    if (descriptor->Lifetime == ServiceLifetime::Transient || !service) return service;
    // The factory may have changed the collection, or made the service by a roundabout way.
    const ServiceDescriptorPtr present = _services->At(index);
    if (present != descriptor) return present ? present->Instance : nullptr;
    // The new descriptor carries the object as its instance and no factory. A container built from
    // the list therefore doesn't count it among its own creations, which is why it is noted in
    // _created here.
    _services->Replace(index, std::make_shared<ServiceDescriptor>(ServiceDescriptor{
                                  descriptor->Identifier, descriptor->Lifetime, service, nullptr}));
    if (service.use_count() > 0) _created.push_back(service);
    return service;
}

// The container is held by a plain pointer and must outlive later requests. The collection isn't
// touched any more after this.
void StartupServiceProvider::Reset(IServiceProvider& container) {
    std::lock_guard lock(_servicesLock);
    _serviceProvider = &container;
    _services = nullptr;
}

std::vector<std::shared_ptr<engine::Object>> StartupServiceProvider::TakeCreated() {
    std::lock_guard lock(_servicesLock);
    // Leaves the list empty, so a second call returns only what was made in between.
    return std::exchange(_created, {});
}

}  // namespace Kestrova::Hosting
