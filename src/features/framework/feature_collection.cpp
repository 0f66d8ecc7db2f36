/*
 * Starts features with the host, then updates and refetches them as a group. Each Update call
 * serves one feature in turn, and FetchAsync suspends those turns while it goes through the
 * features. Update also logs the enabled features once, after their initialization tasks are done.
 */
#include "features/api/feature_collection.h"

#include <algorithm>

#include "engine/base/async.h"
#include "host/api/hosting.h"

namespace Kestrova::Features {
namespace {

// A required feature makes the host initializer use the await mode; others are started without
// being awaited.
class FeatureInitializer final : public Hosting::HostInitializer {
public:
    explicit FeatureInitializer(IFeature& feature)
        : HostInitializer(feature.Tag(),
                          feature.IsRequired() ? Hosting::AwaitMode::Await : Hosting::AwaitMode::DoNotAwait),
          _feature(feature) {}
    engine::Task<void> InitializeAsync(Hosting::HostInitializerContext, engine::CancelToken token) override {
        return _feature.StartAsync(std::move(token));
    }

private:
    IFeature& _feature;
};

}  // namespace

void AddFeatureInitializer(IServiceCollection& services,
                           std::function<IFeature&(IServiceProvider&)> feature) {
    // The feature is looked up only when the host calls this factory, not at registration.
    Hosting::AddHostInitializer(services, [feature = std::move(feature)](IServiceProvider& provider) {
        return std::make_unique<FeatureInitializer>(feature(provider));
    });
}

ServiceProviderFeatureCollection::ServiceProviderFeatureCollection(IServiceProvider& services)
    : _features(services.GetAll<IFeature>()),
      _logger(services.Get<Logging::ILoggerFactory>().CreateLogger("Features")) {}

void ServiceProviderFeatureCollection::Update() {
    if (!_hasLogged) LogEnabledFeatures();
    if (!_canUpdate || _features.empty()) return;
    IFeature& feature = *_features[_updatableIndex];
    // The index moves on before the update, so a feature that throws does not hold up the others.
    // Three features are served as 0, 1, 2, 0.
    _updatableIndex = (_updatableIndex + 1) % _features.size();
    try {
        feature.Update();
    } catch (...) {
        Logging::UnhandledException(feature.Logger(), engine::Error::current(), "Update");
    }
}

engine::Task<void> ServiceProviderFeatureCollection::FetchAsync(engine::CancelToken token) {
    _canUpdate = false;
    std::vector<engine::Task<void>> fetches;
    for (IFeature* feature : _features) {
        co_await engine::nextFrame();
        try {
            // Only required features get the caller's token and are waited for. The others receive
            // a default token and their tasks are not collected.
            const bool isRequired = feature->IsRequired();
            const engine::Task<void> fetch =
                feature->RefetchAsync(isRequired ? token : engine::CancelToken());
            if (isRequired) fetches.push_back(fetch);
        } catch (...) {
            // An error thrown while starting a fetch becomes a failed task, so the loop still
            // reaches the remaining features.
            fetches.push_back(engine::Task<void>::fromError(engine::Error::current()));
        }
    }
    // The error is held back until updates are switched on again, then thrown to the caller.
    std::optional<engine::Error> failure;
    try {
        co_await engine::whenAll(std::move(fetches));
    } catch (...) {
        failure = engine::Error::current();
    }
    _updatableIndex = 0;
    _canUpdate = true;
    if (failure) throw *failure;
}

void ServiceProviderFeatureCollection::LogEnabledFeatures() {
    if (!_initializations) {
        _initializations.emplace();
        for (IFeature* feature : _features) _initializations->push_back(feature->WaitInitializedAsync());
    }
    // Polls instead of waiting: if a task is still running, the next Update call checks again.
    if (!std::ranges::all_of(*_initializations, &engine::Task<void>::isDone)) return;
    _hasLogged = true;
    _initializations.reset();
    std::string tags;
    for (const IFeature* feature : _features) {
        if (feature->IsInitializedAndEnabled()) tags += (tags.empty() ? "" : ", ") + feature->Tag();
    }
    Logging::Info(*_logger, "Enabled features: " + (tags.empty() ? "none" : tags));
}

}  // namespace Kestrova::Features
