#pragma once

#include <mutex>
#include <vector>

#include "host/api/service_collection.h"
#include "host/hosting/resolve_stack.h"

namespace Kestrova::Hosting {

// Hands out services while the collection is still being filled. A singleton that it makes takes its registration's
// place, so that the container serves the same object later. Once the container is built it answers for everything;
// start-up jobs that still run then don't notice the change.
class StartupServiceProvider final : public IServiceProvider {
public:
    explicit StartupServiceProvider(IServiceCollection& services) : _services(&services) {}

    std::shared_ptr<engine::Object> GetService(
        const DependencyInjection::ServiceIdentifier& identifier) override;
    std::vector<std::shared_ptr<engine::Object>> GetServices(
        const DependencyInjection::ServiceIdentifier& identifier) override;

    void Reset(IServiceProvider& container);
    // What it made, in the order of creation: the container doesn't own them.
    std::vector<std::shared_ptr<engine::Object>> TakeCreated();

private:
    // None for registrations that don't count before the container exists.
    std::shared_ptr<engine::Object> Resolve(std::size_t index,
                                            const DependencyInjection::ServiceDescriptorPtr& descriptor);

    std::recursive_mutex _servicesLock;
    IServiceCollection* _services;
    IServiceProvider* _serviceProvider = nullptr;
    DependencyInjection::ResolveStack _resolveStack;
    std::vector<std::shared_ptr<engine::Object>> _created;
};

}  // namespace Kestrova::Hosting
