/*
 * Turns a list of registrations into call sites grouped by identifier and resolves requests
 * against them. The constructor fills _callSites and _services, whose shape then stays fixed;
 * GetService and GetServices look up sites under the lock and hand them to Resolve, which serves a
 * stored instance or goes through Create. Factories receive the provider itself and may call back
 * into it on the same thread, which is why the lock is recursive. Objects made for keeping are
 * noted in _created, which Dispose and later the destructor work through from the back.
 */
#include "host/hosting/service_provider.h"

namespace Kestrova::DependencyInjection {

using engine::Error;
using engine::ErrorKind;

// For a type named T, the key "eu" gives "(eu, T)"; without a key the result is just "T".
std::string ServiceIdentifier::ToString() const {
    const std::string type = engine::fullTypeName(ServiceType);
    return ServiceKey ? "(" + *ServiceKey + ", " + type + ")" : type;
}

void IServiceProvider::ThrowMissing(const ServiceIdentifier& identifier) {
    throw Error::invalidOperation("No service of type " + identifier.ToString() + " has been registered.");
}

void IServiceProvider::ThrowIfTransient(const std::shared_ptr<engine::Object>& service,
                                        const ServiceIdentifier& identifier) {
    // A count of 1 means that the caller's pointer is the sole owner, so the container kept no
    // copy. A kept service has further owners in its call site and in _created. The pointer comes
    // in by reference, so the check itself adds none.
    if (service.use_count() == 1) {
        throw Error::invalidOperation("The service " + identifier.ToString() +
                                      " belongs to whoever asks for it: take it with Make.");
    }
}

std::string ServiceDescriptor::ToString() const {
    // Indexed by the number of the lifetime, so the names must stand in the order of the
    // ServiceLifetime values.
    static constexpr const char* lifetimes[] = {"Singleton", "Scoped", "Transient"};
    return Identifier.ToString() + " (" + lifetimes[static_cast<int>(Lifetime)] + ", " +
           (Instance  ? "instance"
            : Factory ? "factory"
                      : "no implementation") +
           ")";
}

engine::Object& detail::objectOrThrow(engine::Object* object, const std::type_info& type) {
    if (!object) throw Error::argument("service", engine::fullTypeName(type) + " is no engine::Object.");
    return *object;
}

std::unique_ptr<ServiceProvider> BuildServiceProvider(const IServiceCollection& services) {
    return std::make_unique<ServiceProvider>(services);
}

ServiceProvider::ServiceProvider(const IServiceCollection& services) {
    // The loop ends at the first null that At returns, which marks the end of the list. The order
    // of registration carries over into the lists in _services.
    for (std::size_t i = 0; const ServiceDescriptorPtr descriptor = services.At(i); ++i)
        AddService(*descriptor);

    const auto own = ServiceIdentifier::Of<IServiceProvider>();
    if (_services.contains(own)) {
        throw Error(ErrorKind::DuplicateKey, "The container itself answers for " + own.ToString() + ".");
    }
    // Registered as a finished instance, so Resolve returns it at once and does not enter it in
    // _created. Otherwise Dispose would come upon the container itself.
    AddService({own, ServiceLifetime::Singleton, detail::toObject(this), nullptr});
}

ServiceProvider::~ServiceProvider() {
    // The call sites let go first, so that of the container's own references only those in
    // _created remain. Popping from the back then releases the newest object first, while the
    // older ones it may depend on still exist.
    for (const auto& site : _callSites) site->instance = nullptr;
    while (!_created.empty()) _created.pop_back();
}

void ServiceProvider::AddService(const ServiceDescriptor& descriptor) {
    if (!descriptor.Instance && !descriptor.Factory) {
        throw Error(ErrorKind::NotSupported,
                    "Either ImplementationInstance or ImplementationFactory should be set for " +
                        descriptor.Identifier.ToString() + ".");
    }
    // An instance wins over a factory: when a descriptor has both, the factory is dropped.
    auto site = std::make_unique<CallSite>(CallSite{descriptor.Identifier, descriptor.Lifetime,
                                                    descriptor.Instance ? nullptr : descriptor.Factory,
                                                    descriptor.Instance});
    // The raw pointer stays valid while _callSites grows, because each site lives in its own
    // allocation and only the unique_ptr moves.
    _services[descriptor.Identifier].push_back(site.get());
    _callSites.push_back(std::move(site));
}

void ServiceProvider::ThrowIfDisposed() const {
    if (_disposed) throw Error::disposed("ServiceProvider");
}

std::shared_ptr<engine::Object> ServiceProvider::GetService(const ServiceIdentifier& identifier) {
    std::lock_guard lock(_lock);
    ThrowIfDisposed();
    auto found = _services.find(identifier);
    // An exact match comes first; only a request with a key falls back to the registration for
    // AnyKey.
    if (found == _services.end() && identifier.ServiceKey) {
        found = _services.find({identifier.ServiceType, AnyKey});
    }
    // The latest registration wins. If A and then B are registered under one identifier, this
    // gives B, while GetServices gives A and B in that order. A list that was found is never
    // empty, since AddService creates it by adding to it.
    return found == _services.end() ? nullptr : Resolve(*found->second.back());
}

std::vector<std::shared_ptr<engine::Object>> ServiceProvider::GetServices(
    const ServiceIdentifier& identifier) {
    std::lock_guard lock(_lock);
    ThrowIfDisposed();
    std::vector<std::shared_ptr<engine::Object>> services;
    const auto found = _services.find(identifier);
    if (found == _services.end()) return services;
    for (CallSite* site : found->second) {
        if (auto service = Resolve(*site)) services.push_back(std::move(service));
    }
    return services;
}

std::shared_ptr<engine::Object> ServiceProvider::Resolve(CallSite& site) {
    if (site.instance) return site.instance;
    if (!site.factory)
        throw Error::invalidOperation("The service " + site.identifier.ToString() + " is released.");
    // Nothing is stored for a transient, so each request calls the factory again and the caller
    // becomes the owner.
    if (site.lifetime == ServiceLifetime::Transient) return Create(site);

    std::shared_ptr<engine::Object> service = Create(site);
    // The factory may have resolved the same service through a provider of its own; the first one stays.
    if (site.instance) return site.instance;
    site.instance = service;
    if (site.lifetime == ServiceLifetime::Singleton) site.factory = nullptr;
    // The count is 0 for a null pointer and for one that points to an object without owning it.
    // Neither is the container's to dispose of.
    if (service.use_count() > 0) _created.push_back(service);
    return service;
}

std::shared_ptr<engine::Object> ServiceProvider::Create(CallSite& site) {
    return _resolveStack.During(site.identifier, [&] {
        return site.factory(*this, site.identifier.ServiceKey.value_or(std::string()));
    });
}

// The flag is set and the list copied under the lock, but the instances are disposed of outside
// it, so one that waits for another thread using the container doesn't block that thread. Later
// requests fail in ThrowIfDisposed, and a second call returns at once. _created keeps its
// references, so the objects stay in memory until the destructor runs.
void ServiceProvider::Dispose() {
    std::vector<std::shared_ptr<engine::Object>> created;
    {
        std::lock_guard lock(_lock);
        if (std::exchange(_disposed, true)) return;
        created = _created;
    }
    std::vector<Error> errors;
    while (!created.empty()) {
        try {
            // Taken off the list before its Dispose runs. If that throws, the loop goes on with
            // the next older instance instead of meeting the same one again.
            const auto last = std::move(created.back());
            created.pop_back();
            if (auto* disposable = dynamic_cast<IDisposable*>(last.get())) disposable->Dispose();
        } catch (...) {
            errors.push_back(Error::current());
        }
    }
    if (!errors.empty()) throw Error::aggregate(std::move(errors));
}

}  // namespace Kestrova::DependencyInjection
