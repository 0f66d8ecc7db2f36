#pragma once

#include <typeindex>
#include <unordered_map>

#include "engine/base/ref.h"
#include "engine/base/session.h"
#include "engine/scene/component.h"
#include "host/api/service_provider.h"

namespace Kestrova::Tillwick {

// The way to the game's long-lived objects from anywhere in its scenes. Three kinds are handed out: services that must
// be there (`Get`, an error when they aren't), services and features that may be missing (`Find`), and components that
// have registered themselves when their scene woke (`Scene`). Before the application has started there is nothing.
class AM {
public:
    template <class T>
    static T* Find() {
        IServiceProvider* services = State().services;
        return services ? services->Find<T>() : nullptr;
    }
    template <class T>
    static T& Get() {
        IServiceProvider* services = State().services;
        if (!services) throw engine::Error::invalidOperation("The application hasn't started.");
        return services->Get<T>();
    }
    template <class T>
    static T* Scene() {
        const auto& components = State().components;
        const auto found = components.find(std::type_index(typeid(T)));
        return found == components.end() ? nullptr : dynamic_cast<T*>(found->second.get());
    }

    static IServiceProvider* Services() { return State().services; }
    // The application root sets its container here, and takes it back before the container goes.
    static void SetServices(IServiceProvider* services) { State().services = services; }
    // The latest one counts; it is forgotten when it is destroyed.
    template <class T>
    static void Register(engine::Component& component) {
        State().components[std::type_index(typeid(T))] = &component;
    }

private:
    struct Registry {
        IServiceProvider* services = nullptr;
        std::unordered_map<std::type_index, engine::Ref<engine::Component>> components;
    };
    static Registry& State() { return engine::Session::current().get<Registry>(); }
};

}  // namespace Kestrova::Tillwick
