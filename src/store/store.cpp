#include "store/api/store.h"

#include "data/api/configuration.h"
#include "host/api/hosting.h"
#include "platform/services.h"
#include "player/api/player_interfaces.h"
#include "store/payments/payment_page_collection.h"
#include "store/purchasing/engine_purchase_manager.h"
#include "store/purchasing/purchase_follow_up.h"

namespace Kestrova::Tillwick {
namespace {

void AddPurchasing(IServiceCollection& services, engine::Task<void> playerReady) {
    services.AddSingleton<PaymentPageCollection>([](IServiceProvider& provider) {
        return std::make_unique<PaymentPageCollection>(
            provider.Get<IConfiguration>(), provider.Get<Data::IDataProvider>(), provider.Get<IPlayer>(),
            provider.Get<Segments::ISegmentQueryable>());
    });
    services.AddSingleton<IPaymentPages>([](IServiceProvider& provider) -> PaymentPageCollection& {
        return provider.Get<PaymentPageCollection>();
    });

    services.AddSingleton<EnginePurchaseManager>([playerReady](IServiceProvider& provider) {
        PurchaseOptions options = PurchaseOptions::Products();
        options.HasInternet = HasInternet;
        options.PlayerReady = playerReady;
        return std::make_unique<EnginePurchaseManager>(
            provider.Get<IPlayer>(), provider.Get<PaymentPageCollection>(),
            *platform::Services::current().store, provider.Get<IAppInfo>(),
            provider.Find<Analytics::IAnalyticsProvider>(), std::move(options));
    });
    const auto manager = [](IServiceProvider& provider) -> EnginePurchaseManager& {
        return provider.Get<EnginePurchaseManager>();
    };
    services.AddSingleton<IPurchasingApi>(manager);
    services.AddSingleton<Purchasing::IPurchaseManager>(manager);
    services.AddSingleton<Purchasing::IPurchaseProvider>(manager);
    services.AddSingleton<PurchaseFollowUp>([](IServiceProvider& provider) {
        return std::make_unique<PurchaseFollowUp>(provider, provider.Get<IPurchasingApi>());
    });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken token) {
            provider.Get<PurchaseFollowUp>();
            // The game doesn't wait for the platform's store.
            provider.Get<EnginePurchaseManager>().InitializeAsync({}).forget();
            return provider.Get<PaymentPageCollection>().InitializeAsync(std::move(token));
        },
        "Payments");
}

}  // namespace

void AddStore(IServiceCollection& services, engine::Task<void> playerReady) {
    AddPurchasing(services, std::move(playerReady));
}

}  // namespace Kestrova::Tillwick
