#include "promotions/api/promotions.h"

#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "promotions/multiple/multiple_promotion_screens.h"
#include "promotions/rolling/rolling_puzzle_screens.h"
#include "promotions/rolling/rolling_shop_view.h"
#include "promotions/three_parted/three_parted_promotion_screens.h"
#include "teams/api/teams_feature.h"

namespace Kestrova::Tillwick {

using Features::FeatureContext;

void AddPromotions(IServiceCollection& services) {
    Features::AddFeature<MultiplePromotionFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<MultiplePromotionFeature>(provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(),
                                                          provider.Get<IPaymentPages>(),
                                                          provider.Get<IPromoGlobalCooldownProvider>());
    });
    Features::AddFeature<ThreePartedPromotionFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<ThreePartedPromotionFeature>(
            provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(), provider.Get<IPaymentPages>(),
            provider.Get<IPromoGlobalCooldownProvider>(), provider.Get<Teams::TeamsFeature>());
    });
    Features::AddFeature<RollingPuzzleFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<RollingPuzzleFeature>(provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(),
                                                      provider.Get<IPaymentPages>(),
                                                      provider.Get<IPromoGlobalCooldownProvider>());
    });
    Features::AddFeature<RollingShopFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<RollingShopFeature>(provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(),
                                                    provider.Get<IPaymentPages>());
    });
    services.AddSingleton<IRollingShopFeature>(
        [](IServiceProvider& provider) -> RollingShopFeature& { return provider.Get<RollingShopFeature>(); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& placements = provider.Get<PlacementCollection>();
            const auto& purchasing = provider.Get<IPurchasingApi>();
            Presentation::MultiplePromotionAction::RegisterPlacements(
                placements, provider.Get<MultiplePromotionFeature>(), purchasing, provider.Get<Player>());
            Presentation::ThreePartedPromotionAction::RegisterPlacements(
                placements, provider.Get<ThreePartedPromotionFeature>(), purchasing);
            Presentation::RollingPuzzleAction::RegisterPlacements(placements, provider.Get<RollingPuzzleFeature>());
        },
        "PromotionPlacements");
}

void AddPromotionRecords(Data::RecordCatalog& catalog) {
    catalog.Add<MultiplePromotionConfig>(FaultsOf);
    catalog.Add<ThreePartedPromotionConfig>(FaultsOf);
    catalog.Add<RollingPuzzleOfferConfig>(FaultsOf);
    catalog.Add<RollingShopOfferConfig>(FaultsOf);
}

void registerPromotionTypes(engine::TypeRegistry& types) {
    using namespace Presentation;
    types.add<OfferPanelView>();
    types.add<MultiplePromotionPopup>();
    types.add<PuzzlePromotionPopup>();
    types.add<MultiplePromotionButtonController>();
    types.add<ThreePartedPromotionLayout>();
    types.add<ThreePartedPromotionPopup>();
    types.add<ThreePartedPromotionButtonController>();
    types.add<RollingPuzzlePopup>();
    types.add<RollingPuzzleButtonController>();
    types.add<RollingShopView>();
}

}  // namespace Kestrova::Tillwick
