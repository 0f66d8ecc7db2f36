#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/base/error.h"
#include "engine/base/task.h"
#include "features/api/feature.h"
#include "features/api/product_feature.h"
#include "host/api/service_collection.h"

namespace Kestrova::Features {

// Starts a feature's initialization with the host, which waits for required ones.
void AddFeatureInitializer(IServiceCollection& services, std::function<IFeature&(IServiceProvider&)> feature);

// Registers a feature under its own type and among all features, and has the host initialize it, in the order of the
// registrations.
//
//     AddFeature<TileFeature>(services);  // needs nothing but the context
//     AddFeature<GiftsFeature>(services, [](IServiceProvider& services) {
//         return std::make_unique<GiftsFeature>(services.Get<FeatureContext>(), services.Get<ISignInApi>());
//     });
template <class TFeature, class Factory>
void AddFeature(IServiceCollection& services, Factory factory) {
    services.AddSingleton<TFeature>(std::move(factory));
    const auto resolve = [](IServiceProvider& provider) -> TFeature& { return provider.Get<TFeature>(); };
    services.AddSingleton<IFeature>(resolve);
    AddFeatureInitializer(services, resolve);
}

template <class TFeature>
void AddFeature(IServiceCollection& services) {
    AddFeature<TFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<TFeature>(provider.Get<FeatureContext>());
    });
}

// All features of the application. Each call of `Update` gives one of them its turn. Once all have been initialized, a
// line in the log names those that are there for the player.
class ServiceProviderFeatureCollection final : public engine::Object {
public:
    explicit ServiceProviderFeatureCollection(IServiceProvider& services);

    void Update();
    // Makes all features fetch their saved state again, after another player record has taken the place of the old one.
    // Updates stand still meanwhile. Required features are waited for; the first failure of a call comes back at the end.
    engine::Task<void> FetchAsync(engine::CancelToken token);

    int Count() const { return static_cast<int>(_features.size()); }
    auto begin() const { return _features.begin(); }
    auto end() const { return _features.end(); }

private:
    void LogEnabledFeatures();

    std::vector<IFeature*> _features;
    std::unique_ptr<Logging::ILogger> _logger;
    std::optional<std::vector<engine::Task<void>>> _initializations;
    bool _hasLogged = false;
    std::size_t _updatableIndex = 0;
    bool _canUpdate = true;
};

}  // namespace Kestrova::Features

namespace Kestrova::Tillwick {

// What a feature of the product is known by, from the list of all of them. For the constructor of its class:
// AbstractFeature(context, ProductFeatureAttribute("TileFeature")).
FeatureAttribute ProductFeatureAttribute(std::string_view className);

}  // namespace Kestrova::Tillwick
