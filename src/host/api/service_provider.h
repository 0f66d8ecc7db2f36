#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <typeindex>
#include <vector>

#include "engine/base/error.h"
#include "engine/base/object.h"
#include "engine/base/type_name.h"

namespace Kestrova::DependencyInjection {

// What a service is looked up by: the type that it was registered as and, for some, a key.
struct ServiceIdentifier {
    std::type_index ServiceType;
    std::optional<std::string> ServiceKey;

    template <class T>
    static ServiceIdentifier Of(std::optional<std::string> key = {}) {
        return {typeid(T), std::move(key)};
    }
    bool operator==(const ServiceIdentifier&) const = default;
    // The type's full name, or "(key, type)".
    std::string ToString() const;
};

// A registration under this key answers every keyed request for its type whose own key has none.
inline const std::string AnyKey = "*";

// Hands out services by type. Services are engine::Objects and reached by cross-cast, so that one object can
// serve under any interface that it implements.
//
//     IMessenger& messenger = services.Get<IMessenger>();          // an error when it isn't registered
//     if (IConsentInfo* consent = services.Find<IConsentInfo>())   // none when it isn't
//     IAsyncActionQueue& queue = services.Get<IAsyncActionQueue>("Background");
//     for (IHostedService* service : services.GetAll<IHostedService>())
//
// References stay valid until the container goes. A transient service belongs to whoever asks: take it with
// `Make`.
class IServiceProvider {
public:
    virtual ~IServiceProvider() = default;

    virtual std::shared_ptr<engine::Object> GetService(const ServiceIdentifier& identifier) = 0;
    // All registrations of the type, in their order.
    virtual std::vector<std::shared_ptr<engine::Object>> GetServices(const ServiceIdentifier& identifier) = 0;

    template <class T>
    T* Find(std::optional<std::string> key = {}) {
        const auto identifier = ServiceIdentifier::Of<T>(std::move(key));
        const std::shared_ptr<engine::Object> service = GetService(identifier);
        ThrowIfTransient(service, identifier);
        return dynamic_cast<T*>(service.get());
    }
    template <class T>
    T& Get(std::optional<std::string> key = {}) {
        if (T* service = Find<T>(key)) return *service;
        ThrowMissing(ServiceIdentifier::Of<T>(std::move(key)));
    }
    template <class T>
    std::shared_ptr<T> Make(std::optional<std::string> key = {}) {
        const auto identifier = ServiceIdentifier::Of<T>(std::move(key));
        if (auto service = std::dynamic_pointer_cast<T>(GetService(identifier))) return service;
        ThrowMissing(identifier);
    }
    template <class T>
    std::vector<T*> GetAll(std::optional<std::string> key = {}) {
        const auto identifier = ServiceIdentifier::Of<T>(std::move(key));
        std::vector<T*> services;
        for (const std::shared_ptr<engine::Object>& service : GetServices(identifier)) {
            ThrowIfTransient(service, identifier);
            services.push_back(dynamic_cast<T*>(service.get()));
        }
        return services;
    }

protected:
    [[noreturn]] virtual void ThrowMissing(const ServiceIdentifier& identifier);

private:
    static void ThrowIfTransient(const std::shared_ptr<engine::Object>& service,
                                 const ServiceIdentifier& identifier);
};

}  // namespace Kestrova::DependencyInjection

namespace Kestrova {
using DependencyInjection::IServiceProvider;
}

template <>
struct std::hash<Kestrova::DependencyInjection::ServiceIdentifier> {
    std::size_t operator()(
        const Kestrova::DependencyInjection::ServiceIdentifier& identifier) const noexcept {
        const std::size_t type = identifier.ServiceType.hash_code();
        return identifier.ServiceKey ? std::hash<std::string>()(*identifier.ServiceKey) ^ (type * 397) : type;
    }
};
