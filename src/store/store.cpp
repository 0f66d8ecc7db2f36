/*
 * Registers the store's services: payment pages, purchasing and the offer features, with the
 * interfaces that others ask for them by. Registration stores factories, which fetch what they
 * need from the provider when they run. Two host initializers do the startup work: "Payments"
 * starts the purchase manager and loads the payment pages, and "StorePlacements" connects the
 * offers to the moments when they may appear. Purchases, store, offers and promotions work on the
 * same PaymentPageCollection.
 */
#include "store/api/store.h"

#include "data/api/configuration.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "host/api/service_alias.h"
#include "platform/services.h"
#include "player/api/player2.h"
#include "player/api/save_manager.h"
#include "store/features/boosters_purchasing_feature.h"
#include "store/features/bundles_feature.h"
#include "store/features/personal_offer_feature.h"
#include "store/features/piggy_bank_feature.h"
#include "store/features/promo_global_cooldown_feature.h"
#include "store/features/store_feature.h"
#include "store/features/store_offer_feature.h"
#include "store/features/store_promotion_feature.h"
#include "store/features/vip_benefits_feature.h"
#include "store/payments/payment_page_collection.h"
#include "store/purchasing/engine_purchase_manager.h"
#include "store/purchasing/purchase_follow_up.h"
#include "store/screens/personal_offer_screens.h"
#include "store/screens/piggy_bank_screens.h"
#include "store/screens/store_offer_popup.h"
#include "store/screens/store_popup.h"
#include "store/screens/vip_offer_popup.h"

namespace Kestrova::Tillwick {
namespace {

// Sets up what the features in AddOffers build on: the pages with their payment options, and the
// manager that buys them. Each is registered under its own type and then given aliases, so code
// that asks for IPaymentPages or IPurchasingApi gets the same object.
void AddPurchasing(IServiceCollection& services, engine::Task<void> playerReady) {
    services.AddSingleton<PaymentPageCollection>([](IServiceProvider& provider) {
        return std::make_unique<PaymentPageCollection>(
            provider.Get<IConfiguration>(), provider.Get<Data::IDataProvider>(), provider.Get<IPlayer>(),
            provider.Get<Segments::ISegmentQueryable>());
    });
    AddAlias<IPaymentPages, PaymentPageCollection>(services);

    // The task is captured by value, since the factory runs after AddPurchasing has returned.
    services.AddSingleton<EnginePurchaseManager>([playerReady](IServiceProvider& provider) {
        PurchaseOptions options = PurchaseOptions::Products();
        options.HasInternet = HasInternet;
        options.PlayerReady = playerReady;
        // The save manager is looked up at each call, not when the options are built. Without one
        // there is nothing to save, and that counts as success; otherwise the result of SaveNow is
        // passed on. The provider is held by reference and must outlive the purchase manager.
        options.Save = [&provider] {
            auto* saves = provider.Find<Marrowtap::SaveManager>();
            return !saves || saves->SaveNow();
        };
        // The platform's store is dereferenced here, so it must be set before the manager is first
        // asked for. Analytics comes through Find as a pointer and may be absent.
        return std::make_unique<EnginePurchaseManager>(
            provider.Get<IPlayer>(), provider.Get<PaymentPageCollection>(),
            *platform::Services::current().store, provider.Get<IAppInfo>(),
            provider.Find<Analytics::IAnalyticsProvider>(), std::move(options));
    });
    AddAlias<IPurchasingApi, EnginePurchaseManager>(services);
    AddAlias<Purchasing::IPurchaseManager, EnginePurchaseManager>(services);
    services.AddSingleton<PurchaseFollowUp>([](IServiceProvider& provider) {
        return std::make_unique<PurchaseFollowUp>(provider, provider.Get<IPurchasingApi>());
    });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken token) {
            // The result is dropped on purpose: the call makes sure that the follow-up exists
            // before the purchase manager starts to initialize.
            provider.Get<PurchaseFollowUp>();
            // The game doesn't wait for the platform's store.
            provider.Get<EnginePurchaseManager>().InitializeAsync({}).forget();
            // Only this task is handed back to the host, with the host's cancel token. The
            // purchase manager above got an empty token, so cancelling the startup doesn't reach
            // it.
            return provider.Get<PaymentPageCollection>().InitializeAsync(std::move(token));
        },
        "Payments");
}

// Each factory names the exact dependencies of its feature. Those fetched with Get are required,
// those with Find are passed as pointers that may be null. Features that others reach through an
// interface also get an alias.
void AddOffers(IServiceCollection& services) {
    using Features::FeatureContext;
    // Store offers and VIP benefits both take this feature through its interface, so they share
    // one cooldown.
    Features::AddFeature<PromoGlobalCooldownFeature>(services);
    AddAlias<IPromoGlobalCooldownProvider, PromoGlobalCooldownFeature>(services);
    Features::AddFeature<StoreFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<StoreFeature>(provider.Get<FeatureContext>(),
                                              provider.Get<PaymentPageCollection>(),
                                              provider.Get<IPurchasingApi>());
    });
    // The cooldown is read from the configuration once, when the feature is built; a later change
    // of the configuration doesn't reach this argument.
    Features::AddFeature<StoreOfferFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<StoreOfferFeature>(
            provider.Get<FeatureContext>(), provider.Get<PaymentPageCollection>(),
            provider.Get<IPurchasingApi>(), provider.Get<IPromoGlobalCooldownProvider>(),
            provider.Get<Player2>(), provider.Find<Analytics::IAnalyticsProvider>(),
            GetStoreOfferCooldown(provider.Get<IConfiguration>()), provider.Find<Assets::IImageLoader>());
    });
    Features::AddFeature<BundlesFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<BundlesFeature>(provider.Get<FeatureContext>(),
                                                provider.Get<Assets::IImageLoader>());
    });
    AddAlias<IBundlesFeature, BundlesFeature>(services);
    Features::AddFeature<BoostersPurchasingFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<BoostersPurchasingFeature>(provider.Get<FeatureContext>(),
                                                           provider.Get<PaymentPageCollection>());
    });
    AddAlias<IBoostersPurchasingFeature, BoostersPurchasingFeature>(services);
    Features::AddFeature<StorePromotionFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<StorePromotionFeature>(
            provider.Get<FeatureContext>(), provider.Get<PaymentPageCollection>(),
            provider.Get<IPurchasingApi>(), provider.Find<Analytics::IAnalyticsProvider>());
    });
    // The images folder is also read once, at creation, while the image loader may be missing.
    Features::AddFeature<PersonalOfferFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<PersonalOfferFeature>(
            provider.Get<FeatureContext>(), provider.Get<PaymentPageCollection>(),
            provider.Get<IPurchasingApi>(), provider.Find<Analytics::IAnalyticsProvider>(),
            provider.Find<Assets::IImageLoader>(), GetPoImagesFolder(provider.Get<IConfiguration>()));
    });
    Features::AddFeature<PiggyBankFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<PiggyBankFeature>(
            provider.Get<FeatureContext>(), provider.Get<PaymentPageCollection>(),
            provider.Get<IPurchasingApi>(), provider.Find<Analytics::IAnalyticsProvider>());
    });
    AddAlias<IPiggyBankFeature, PiggyBankFeature>(services);
    // Takes the shared cooldown, the player and, where there is one, the segment query manager.
    // The same object is later given to VipOfferPopupAction, which asks it for triggers.
    Features::AddFeature<VipBenefitsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<VipBenefitsFeature>(
            provider.Get<FeatureContext>(), provider.Get<PaymentPageCollection>(),
            provider.Get<IPurchasingApi>(), provider.Get<IPromoGlobalCooldownProvider>(),
            provider.Get<Player2>(), provider.Find<Segments::ISegmentQueryManager>(),
            provider.Find<Analytics::IAnalyticsProvider>());
    });
    AddAlias<IVipBenefitsFeature, VipBenefitsFeature>(services);
    // Runs when the host starts, because only then is there a provider to take the features from.
    // Asking for them here also builds them if nothing has before.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& placements = provider.Get<PlacementCollection>();
            Presentation::StoreOfferAction::RegisterPlacements(placements, provider.Get<StoreOfferFeature>(),
                                                               provider.Get<Player2>().Inventory());
            Presentation::PersonalOfferAction::RegisterPlacements(
                placements, provider.Get<PersonalOfferFeature>(), provider.Get<StoreFeature>(),
                provider.Get<PiggyBankFeature>(), provider.Get<IPurchasingApi>());
            // The VIP listeners keep references to this feature and to the placements, so both
            // have to stay alive as long as the listeners can be called. The inventory is where
            // they learn that an item was used.
            Presentation::VipOfferPopupAction::RegisterPlacements(
                placements, provider.Get<VipBenefitsFeature>(), provider.Get<Player2>().Inventory());
            Presentation::PiggyBank2PopupAction::RegisterPlacements(placements,
                                                                    provider.Get<PiggyBankFeature>());
            Presentation::StoreAction::RegisterPlacements(placements, provider.Get<StoreFeature>(),
                                                          provider.Get<IPurchasingApi>());
        },
        "StorePlacements");
}

}  // namespace

// The one entry point for the whole store. Purchasing goes first, which also registers the
// "Payments" initializer before "StorePlacements".
void AddStore(IServiceCollection& services, engine::Task<void> playerReady) {
    AddPurchasing(services, std::move(playerReady));
    AddOffers(services);
}

}  // namespace Kestrova::Tillwick
