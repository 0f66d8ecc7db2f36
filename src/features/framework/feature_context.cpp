/*
 * Gathers the services a feature works with into one context, so that they are looked up once, at
 * construction, and read from fields afterwards. The purchase manager and the trigger factory are
 * optional and get a default when the provider has none. The two URL resolvers come from the
 * caller and must not be null.
 */
#include "data/api/assets.h"
#include "data/api/configuration.h"
#include "data/api/data_provider.h"
#include "data/api/url_resolver.h"
#include "features/api/app_info.h"
#include "features/api/feature.h"
#include "host/api/service_provider.h"
#include "player/api/payments.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::Features {
namespace {

// Makes triggers that wait to be asked.
class DefaultTriggerFactory final : public IFeatureTriggerFactory {
public:
    std::unique_ptr<FeatureTrigger> CreateTrigger(const FeatureTriggerDto& config) override {
        return std::make_unique<FeatureTrigger>(config);
    }
};

Purchasing::IPurchaseManager& PurchaseManagerOf(IServiceProvider& services) {
    auto* manager = services.Find<Purchasing::IPurchaseManager>();
    // The null manager keeps the field a plain reference, bound whether or not purchases are on
    // offer.
    return manager ? *manager : Purchasing::NullPurchaseManager::Instance();
}

IFeatureTriggerFactory& TriggerFactoryOf(IServiceProvider& services) {
    // Static, because the context keeps a reference to it after this call returns. It has no
    // state, so contexts can share it.
    static DefaultTriggerFactory plain;
    auto* factory = services.Find<IFeatureTriggerFactory>();
    return factory ? *factory : plain;
}

}  // namespace

FeatureContext::FeatureContext(IServiceProvider& services, std::shared_ptr<IUrlResolver> contentUrlResolver,
                               std::shared_ptr<IUrlResolver> serviceUrlResolver)
    : ServiceProvider(services),
      LoggerFactory(services.Get<Logging::ILoggerFactory>()),
      Config(services.Get<IConfiguration>()),
      ConfigProvider(services.Get<Data::IDataProvider>()),
      SegmentQueryable(services.Get<Segments::ISegmentQueryable>()),
      Player(services.Get<IPlayer>()),
      AppInfo(services.Get<Tillwick::IAppInfo>()),
      PurchaseManager(PurchaseManagerOf(services)),
      TriggerFactory(TriggerFactoryOf(services)),
      ContentUrlResolver(std::move(contentUrlResolver)),
      ServiceUrlResolver(std::move(serviceUrlResolver)) {
    // The members are tested, as the parameters have been moved from and would be null here even
    // for good input.
    if (!ContentUrlResolver) throw engine::Error::argument("contentUrlResolver");
    if (!ServiceUrlResolver) throw engine::Error::argument("serviceUrlResolver");
}

FeatureContext::~FeatureContext() = default;

engine::Task<void> FeatureContext::LoadContentAsync(std::string key, engine::CancelToken token) {
    auto* assets = ServiceProvider.Find<Assets::IAssetProvider>();
    // With no asset provider the task is simply done, so a caller can't take its end as proof of a
    // download.
    return assets ? assets->DownloadAsync(std::move(key), std::move(token)) : engine::doneTask();
}

}  // namespace Kestrova::Features
