#pragma once

#include <mutex>
#include <unordered_map>
#include <vector>

#include "core/api/disposable.h"
#include "host/api/service_collection.h"
#include "host/hosting/resolve_stack.h"

namespace Kestrova::DependencyInjection {

// The container: a look-up built once from a list of registrations. It creates nothing by itself but calls
// the factories, each singleton's once. It owns what they return: `Dispose` ends the use of its instances,
// the newest first; their memory goes with the container, in the same order. Services may be asked for from
// any thread; creating is done under one lock.
class ServiceProvider final : public engine::Object, public IServiceProvider, public IDisposable {
public:
    explicit ServiceProvider(const IServiceCollection& services);
    ~ServiceProvider() override;

    std::shared_ptr<engine::Object> GetService(const ServiceIdentifier& identifier) override;
    std::vector<std::shared_ptr<engine::Object>> GetServices(const ServiceIdentifier& identifier) override;
    // Raises the failures of single instances together, after all have had their turn.
    void Dispose() override;

private:
    struct CallSite {
        ServiceIdentifier identifier;
        ServiceLifetime lifetime;
        ServiceFactory factory;
        std::shared_ptr<engine::Object> instance;
    };

    void AddService(const ServiceDescriptor& descriptor);
    void ThrowIfDisposed() const;
    std::shared_ptr<engine::Object> Resolve(CallSite& site);
    std::shared_ptr<engine::Object> Create(CallSite& site);

    std::vector<std::unique_ptr<CallSite>> _callSites;
    std::unordered_map<ServiceIdentifier, std::vector<CallSite*>> _services;
    mutable std::recursive_mutex _lock;
    ResolveStack _resolveStack;
    std::vector<std::shared_ptr<engine::Object>> _created;
    bool _disposed = false;
};

std::unique_ptr<ServiceProvider> BuildServiceProvider(const IServiceCollection& services);

}  // namespace Kestrova::DependencyInjection
