#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>

#include "engine/base/error.h"
#include "host/api/service_provider.h"

namespace Kestrova::DependencyInjection {

enum class ServiceLifetime {
    Singleton = 0,  // one for the container, made at its first use
    Scoped = 1,     // one for each scope; the container has one scope
    Transient = 2,  // a new one for each request, owned by whoever asked
};

// Makes a service. What it returns as a smart pointer belongs to the container.
using ServiceFactory =
    std::function<std::shared_ptr<engine::Object>(IServiceProvider& services, const std::string& key)>;

// One registration: a ready instance or a factory. Values that never change; compared by identity.
struct ServiceDescriptor {
    ServiceIdentifier Identifier;
    ServiceLifetime Lifetime = ServiceLifetime::Singleton;
    std::shared_ptr<engine::Object> Instance;
    ServiceFactory Factory;

    // "type (lifetime, instance or factory)"
    std::string ToString() const;
};
using ServiceDescriptorPtr = std::shared_ptr<const ServiceDescriptor>;

namespace detail {

// The object behind an interface; an error when it isn't one.
engine::Object& objectOrThrow(engine::Object* object, const std::type_info& type);

template <class T>
std::shared_ptr<engine::Object> toObject(std::shared_ptr<T> service) {
    if (!service) return nullptr;
    engine::Object* object = &objectOrThrow(dynamic_cast<engine::Object*>(service.get()), typeid(T));
    return std::shared_ptr<engine::Object>(std::move(service), object);
}
template <class T, class Deleter>
std::shared_ptr<engine::Object> toObject(std::unique_ptr<T, Deleter> service) {
    return toObject(std::shared_ptr<T>(std::move(service)));
}
// Stays with its owner.
template <class T>
std::shared_ptr<engine::Object> toObject(T* service) {
    return toObject(std::shared_ptr<T>(std::shared_ptr<void>(), service));
}

template <class Result>
struct Pointee {
    using Type = std::remove_pointer_t<std::remove_reference_t<Result>>;
};
template <class Result>
requires requires {
    typename Result::element_type;
}
struct Pointee<Result> {
    using Type = typename Result::element_type;
};

}  // namespace detail

// The ordered list of registrations that the container is built from. For one type the last registration
// answers; `GetAll` gives them all.
//
//     services.AddSingleton<IThing>(thing);                   // stays with its owner
//     services.AddSingleton<IThing, IOther>(sharedThing);     // one object under two types
//     services.AddSingleton<IThing>([](IServiceProvider& services) {
//         return std::make_unique<Thing>(services.Get<IOther>());     // made at its first use
//     });
//     services.AddKeyedSingleton<IQueue>("Background", queue);
//
// A factory that returns a reference or a plain pointer leaves the object with its owner.
class IServiceCollection {
public:
    virtual ~IServiceCollection() = default;

    virtual void Add(ServiceDescriptorPtr descriptor) = 0;
    virtual std::size_t Count() const = 0;
    // None behind the end.
    virtual ServiceDescriptorPtr At(std::size_t index) const = 0;
    virtual void Insert(std::size_t index, ServiceDescriptorPtr descriptor) = 0;
    virtual void Replace(std::size_t index, ServiceDescriptorPtr descriptor) = 0;
    virtual void RemoveAt(std::size_t index) = 0;
    virtual bool IsReadOnly() const = 0;

    template <class... Services, class Source>
    IServiceCollection& AddSingleton(Source&& source) {
        return AddKeyed<Services...>(ServiceLifetime::Singleton, std::nullopt, std::forward<Source>(source));
    }
    template <class... Services, class Source>
    IServiceCollection& AddKeyedSingleton(std::string key, Source&& source) {
        return AddKeyed<Services...>(ServiceLifetime::Singleton, std::move(key),
                                     std::forward<Source>(source));
    }
    template <class Service, class Factory>
    IServiceCollection& AddScoped(Factory factory) {
        return AddKeyed<Service>(ServiceLifetime::Scoped, std::nullopt, std::move(factory));
    }
    template <class Service, class Factory>
    IServiceCollection& AddTransient(Factory factory) {
        return AddKeyed<Service>(ServiceLifetime::Transient, std::nullopt, std::move(factory));
    }

private:
    template <class... Services, class Source>
    IServiceCollection& AddKeyed(ServiceLifetime lifetime, std::optional<std::string> key, Source&& source) {
        using Plain = std::remove_cvref_t<Source>;
        static_assert(sizeof...(Services) > 0, "Name the type that the service is asked for by.");
        constexpr bool isFactory = std::is_invocable_v<Plain&, IServiceProvider&> ||
                                   std::is_invocable_v<Plain&, IServiceProvider&, const std::string&>;
        static_assert(
            !isFactory || sizeof...(Services) == 1,
            "A factory serves one type; the other types' factories return what the first one gives.");
        if constexpr (std::is_invocable_v<Plain&, IServiceProvider&>) {
            AddFactory<Services...>(
                lifetime, std::move(key),
                [make = std::forward<Source>(source)](IServiceProvider& services, const std::string&) mutable
                -> decltype(auto) { return make(services); });
        } else if constexpr (std::is_invocable_v<Plain&, IServiceProvider&, const std::string&>) {
            AddFactory<Services...>(lifetime, std::move(key), std::forward<Source>(source));
        } else {
            std::shared_ptr<engine::Object> instance;
            if constexpr (requires { typename Plain::element_type; }) {
                static_assert((std::is_convertible_v<typename Plain::element_type*, Services*> && ...));
                instance = detail::toObject(std::forward<Source>(source));
            } else {
                static_assert(std::is_lvalue_reference_v<Source>, "A given instance stays with its owner.");
                static_assert((std::is_convertible_v<Plain*, Services*> && ...));
                instance = detail::toObject(&source);
            }
            if (!instance) throw engine::Error::argumentNull("instance");
            (Add(std::make_shared<ServiceDescriptor>(
                 ServiceDescriptor{ServiceIdentifier::Of<Services>(key), lifetime, instance, nullptr})),
             ...);
        }
        return *this;
    }
    template <class Service, class Factory>
    void AddFactory(ServiceLifetime lifetime, std::optional<std::string> key, Factory factory) {
        using Result = std::invoke_result_t<Factory&, IServiceProvider&, const std::string&>;
        static_assert(std::is_convertible_v<typename detail::Pointee<Result>::Type*, Service*>);
        ServiceFactory erased = [factory = std::move(factory)](IServiceProvider& services,
                                                               const std::string& key) mutable {
            if constexpr (std::is_reference_v<Result>) {
                return detail::toObject(&factory(services, key));
            } else {
                return detail::toObject(factory(services, key));
            }
        };
        Add(std::make_shared<ServiceDescriptor>(ServiceDescriptor{
            ServiceIdentifier::Of<Service>(std::move(key)), lifetime, nullptr, std::move(erased)}));
    }
};

}  // namespace Kestrova::DependencyInjection

namespace Kestrova {
using DependencyInjection::IServiceCollection;
}
