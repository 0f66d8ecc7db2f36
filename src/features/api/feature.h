#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/api/funnel.h"
#include "core/api/key_value.h"
#include "core/api/logging.h"
#include "core/api/messenger.h"
#include "engine/base/event.h"
#include "engine/base/object.h"
#include "engine/base/task.h"
#include "features/api/feature_triggers.h"
#include "features/api/segments.h"

namespace Kestrova {
class IPlayer;
class IUrlResolver;
class SkuBundle;
namespace Configuration {
class IConfiguration;
}
namespace Data {
class IDataProvider;
}
namespace DependencyInjection {
class IServiceProvider;
}
namespace Purchasing {
class IPurchaseManager;
}
namespace Tillwick {
class IAppInfo;
}
}  // namespace Kestrova

namespace Kestrova::Features {

// The services that every feature works with. One context serves all features, and lives as long as they do.
class FeatureContext : public engine::Object {
public:
    // Resolves what it hands out; a missing service is an error, but for the purchase manager and the trigger factory.
    FeatureContext(DependencyInjection::IServiceProvider& services,
                   std::shared_ptr<IUrlResolver> contentUrlResolver,
                   std::shared_ptr<IUrlResolver> serviceUrlResolver);
    ~FeatureContext() override;

    // Downloads what a feature shows.
    virtual engine::Task<void> LoadContentAsync(std::string key, engine::CancelToken token);

    DependencyInjection::IServiceProvider& ServiceProvider;
    Logging::ILoggerFactory& LoggerFactory;
    const Configuration::IConfiguration& Config;
    Data::IDataProvider& ConfigProvider;
    Segments::ISegmentQueryable& SegmentQueryable;
    IPlayer& Player;
    const Tillwick::IAppInfo& AppInfo;
    Purchasing::IPurchaseManager& PurchaseManager;
    IFeatureTriggerFactory& TriggerFactory;
    const std::shared_ptr<IUrlResolver> ContentUrlResolver, ServiceUrlResolver;
};

// Any live feature, as the host, the feature collection and the screens see it. The host initializes it once. From then
// on it gets its turn to update, about once in as many frames as there are features, and is made to fetch its saved
// state again when the player record has been replaced.
class IFeature {
public:
    virtual ~IFeature() = default;

    // Its name in logs, and as a rule the key of its saved state.
    virtual const std::string& Tag() const = 0;
    // Start-up waits for it.
    virtual bool IsRequired() const = 0;
    virtual bool IsInitialized() const = 0;
    // Whether it's there for the player right now.
    virtual bool IsInitializedAndEnabled() const = 0;
    virtual bool IsPaused() const = 0;
    virtual void SetPaused(bool paused) = 0;

    // Extra settings of its configuration.
    virtual KeyValue::DictionaryKeyValueStorage& Data() = 0;
    virtual Logging::ILogger& Logger() = 0;
    virtual Messaging::IMessenger& Messenger() = 0;
    // A new flow that begins in this feature. Without a source it begins in the current mode of the game.
    virtual Tracking::FunnelPtr CreateFunnel(std::optional<std::string> source, std::string trigger) = 0;

    // Reads configuration and saved state. The host calls it.
    virtual engine::Task<void> StartAsync(engine::CancelToken token) = 0;
    // Reads the saved state again.
    virtual engine::Task<void> RefetchAsync(engine::CancelToken token) = 0;
    // Ends with the initialization or fetch that is running; at once when there is none.
    virtual engine::Task<void> WaitInitializedAsync() = 0;
    virtual void Update() = 0;

    engine::Event<> Initialized;
    // Something that screens show is different: its state, or whether it's enabled.
    engine::Event<> Changed;
};

// What a campaign may ask of the feature that runs it.
class IFeatureCampaignContext : public IFeatureTriggerContext {
public:
    virtual Logging::ILogger& Logger() = 0;
    virtual const IUrlResolver& ContentUrlResolver() const = 0;
    virtual IFeatureTriggerFactory& TriggerFactory() = 0;
};

// Changes a reward before it's granted.
class IFeatureRewardModifier {
public:
    virtual ~IFeatureRewardModifier() = default;
    virtual void Apply(SkuBundle& reward, const Tracking::FunnelPtr& funnel) = 0;
};

}  // namespace Kestrova::Features
