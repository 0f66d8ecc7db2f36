#pragma once

#include <memory>
#include <string>
#include <typeindex>

#include "core/api/disposable.h"
#include "engine/base/async.h"
#include "engine/base/type_name.h"
#include "engine/scene/node.h"
#include "host/api/service_collection.h"

namespace Kestrova::Assets {

// The copy of a view's template; disposing destroys it.
class IViewInstance : public IDisposable {
public:
    virtual engine::Node& Node() const = 0;
};

// The key that a view's type names with MARK("viewKey", "InAppBadgeView"), its bases included; an error
// without one.
std::string GetAssetKey(const engine::TypeInfo& viewType);

// Makes views from templates that are loaded by key. A template is loaded once for all views of a type, and
// given back with the last of them. Main thread only.
//
//     CashOutButton* button = co_await loader.GetView<CashOutButton>(resources, "GCO_Button", parent, token);
//
// The view goes when `resources` is disposed.
class IViewAssetLoader {
public:
    virtual ~IViewAssetLoader() = default;

    template <class T>
    engine::Task<T*> GetView(IDisposableRegistry& registry, std::string key, engine::Node* parent,
                             engine::CancelToken token = {}) {
        const ViewType type = {typeid(T), [](const engine::Node& node) { return node.get<T>() != nullptr; }};
        return Registered<T>(GetInstance(type, std::move(key), parent, std::move(token)), registry);
    }
    template <class T>
    engine::Task<T*> GetView(IDisposableRegistry& registry, engine::Node* parent,
                             engine::CancelToken token = {}) {
        return GetView<T>(registry, GetAssetKey(T::staticType()), parent, std::move(token));
    }

protected:
    struct ViewType {
        std::type_index Type;
        bool (*IsOn)(const engine::Node& node);
    };
    // Under the parent, or at the scene's root when there is none or it has gone.
    virtual engine::Task<std::shared_ptr<IViewInstance>> GetInstance(ViewType type, std::string key,
                                                                     engine::Ref<engine::Node> parent,
                                                                     engine::CancelToken token) = 0;

private:
    template <class T>
    static engine::Task<T*> Registered(engine::Task<std::shared_ptr<IViewInstance>> loading,
                                       IDisposableRegistry& registry) {
        const std::shared_ptr<IViewInstance> instance = co_await loading;
        registry.Add(instance);
        co_return instance->Node().template get<T>();
    }
};

// The place through which services reach a view that comes and goes: the lobby's, the level's. It holds one
// at most, and doesn't own it.
template <class T>
class SharedView final : public engine::Object {
public:
    bool HasView() const { return static_cast<bool>(*_view); }
    // For states that begin before what they work with is loaded.
    engine::Task<T*> WaitForView(engine::CancelToken token) const { return Wait(_view, std::move(token)); }
    T& View() const {
        if (*_view) return **_view;
        throw engine::Error::invalidOperation("The view " + engine::simpleTypeName<T>() +
                                              " is not assigned.");
    }
    // Replaces the present one. Disposing the registry takes it out, unless another has replaced it.
    void SetView(T* view, IDisposableRegistry& registry) {
        if (!view) throw engine::Error::argumentNull("view");
        *_view = view;
        registry.Add([place = _view, view = *_view] {
            if (*place == view) *place = nullptr;
        });
    }

private:
    using Place = std::shared_ptr<engine::Ref<T>>;
    static engine::Task<T*> Wait(Place place, engine::CancelToken token) {
        while (!*place) {
            co_await engine::nextFrame();
            token.throwIfCancelled();
        }
        co_return place->get();
    }

    Place _view = std::make_shared<engine::Ref<T>>();
};

// Registers the place, and the view itself as what the place holds at the moment.
template <class T>
IServiceCollection& AddSharedView(IServiceCollection& services) {
    services.AddSingleton<SharedView<T>>([](IServiceProvider&) { return std::make_unique<SharedView<T>>(); });
    return services.AddTransient<T>(
        [](IServiceProvider& provider) -> T& { return provider.Get<SharedView<T>>().View(); });
}

}  // namespace Kestrova::Assets
