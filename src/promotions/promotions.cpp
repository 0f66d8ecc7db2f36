/*
 * Wires the promotions into the application: services, placements, banner targets, configuration
 * records and view types. AddPromotions registers the features, many with factories that draw
 * their dependencies from the provider, then adds messages, banners and a host initializer. That
 * initializer needs the registered features, since it fetches them to hook up their placements and
 * to tell the banners when a target is there. AddPromotionRecords and registerPromotionTypes stand
 * apart: they fill the record catalog and the type registry, and share no state with the service
 * setup.
 */
#include "promotions/api/promotions.h"

#include <algorithm>

#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "host/api/placement_collection.h"
#include "host/api/service_alias.h"
#include "player/api/player.h"
#include "player/api/player2.h"
#include "promotions/banners/cashout_button.h"
#include "promotions/banners/end_level_promotions.h"
#include "promotions/banners/offerwall.h"
#include "promotions/messages/in_app_badge_states.h"
#include "promotions/messages/in_app_message_screens.h"
#include "promotions/messages/low_ecpm_feature.h"
#include "promotions/messages/rolling_challenge.h"
#include "promotions/multiple/multiple_promotion_screens.h"
#include "promotions/offers/arriving_picture.h"
#include "promotions/rolling/rolling_puzzle_screens.h"
#include "promotions/rolling/rolling_shop_view.h"
#include "promotions/three_parted/three_parted_promotion_screens.h"
#include "rewards/api/level_reward.h"
#include "store/features/personal_offer_feature.h"
#include "store/features/piggy_bank_feature.h"
#include "store/features/store_feature.h"
#include "teams/api/teams_feature.h"
#include "tournaments/api/tournament_links.h"
#include "wordguess/api/wordguess.h"

namespace Kestrova::Tillwick {

using Features::FeatureContext;

namespace {

// InAppBadgesFeature is built on InAppMessagesFeature itself, not on the IInAppMessages alias, so
// the messages have to be registered for the badges to be made. Features added without a factory
// are left to AddFeature's default way of building them.
void AddMessages(IServiceCollection& services) {
    Features::AddFeature<InAppMessagesFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<InAppMessagesFeature>(provider.Get<FeatureContext>(),
                                                      provider.Get<Assets::IImageLoader>(),
                                                      provider.Get<IPromoGlobalCooldownProvider>());
    });
    AddAlias<IInAppMessages, InAppMessagesFeature>(services);
    Features::AddFeature<InAppBadgesFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<InAppBadgesFeature>(provider.Get<FeatureContext>(),
                                                    provider.Get<InAppMessagesFeature>());
    });
    Features::AddFeature<RollingInappsChallengeFeature>(services);
    Features::AddFeature<LowEcpmRVFeature>(services);
    AddAlias<IVideoSubstitute, LowEcpmRVFeature>(services);
}

void AddBanners(IServiceCollection& services) {
    Features::AddFeature<RevUFeature>(services);
    // The feature takes a folder besides the context, worked out from IConfiguration, hence a
    // factory of its own.
    Features::AddFeature<RollingBannersFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<RollingBannersFeature>(
            provider.Get<FeatureContext>(), GetRollingBannersImagesFolder(provider.Get<IConfiguration>()));
    });
    AddAlias<IRollingBanners, RollingBannersFeature>(services);
}

// What banners may lead to, and when it's there.
void RegisterBannerTargets(IServiceProvider& provider) {
    using Type = RollingBannersCTAType;
    // The checks below hold the provider by reference and fetch their feature at each call, so the
    // answer follows its present state. The provider must outlive the banners that keep them.
    // Where the parameter has no name, the id plays no part and the answer is for the feature as a
    // whole.
    auto& banners = provider.Get<RollingBannersFeature>();
    banners.RegisterCtaOffer(Type::Mp, [&provider](std::int32_t) {
        const auto& promotions = provider.Get<MultiplePromotionFeature>();
        return promotions.TryGetPromotion() && !promotions.IsCompleted();
    });
    banners.RegisterCtaOffer(Type::ThreePo, [&provider](std::int32_t id) {
        // The id picks one offer, so the answer can be no for one banner and yes for another.
        return provider.Get<ThreePartedPromotionFeature>().IsOfferAvailable(id);
    });
    banners.RegisterCtaOffer(Type::Inapp, [&provider](std::int32_t id) {
        return provider.Get<InAppMessagesFeature>().HasActiveInApp(id);
    });
    banners.RegisterCtaOffer(Type::Po, [&provider](std::int32_t id) {
        return provider.Get<PersonalOfferFeature>().TryGetOffer(id) != nullptr;
    });
    banners.RegisterCtaOffer(Type::PiggyBank, [&provider](std::int32_t) {
        return provider.Get<PiggyBankFeature>().TryGetPiggy() != nullptr;
    });
    banners.RegisterCtaOffer(Type::Store, [&provider](std::int32_t) {
        return provider.Get<StoreFeature>().IsInitializedAndEnabled();
    });
    banners.RegisterCtaOffer(Type::Tournament, [&provider](std::int32_t) {
        // Makes the action that would open the tournament only to see whether there is one, and
        // drops it without running it. OpenTournament must therefore accept null for both
        // arguments.
        return provider.Get<ITournamentLinks>().OpenTournament(nullptr, nullptr) != nullptr;
    });
    banners.RegisterCtaOffer(Type::TeamsTournament, [&provider](std::int32_t) {
        return provider.Get<ITournamentLinks>().OpenTeamTournament(nullptr, nullptr) != nullptr;
    });
    banners.RegisterCtaOffer(Type::LevelReward, [&provider](std::int32_t id) {
        return provider.Get<ILevelRewardFeature>().IsOfferAvailable(id);
    });
    banners.RegisterCtaOffer(Type::SeasonalQuest, [&provider](std::int32_t) {
        // Offline it only rests for those who see ads.
        const auto& inventory = provider.Get<Player2>().Inventory();
        // Either of the two SKUs is enough for a player to count as free of ads.
        const bool isFree = inventory.Contains(SkuId::NoAds) || inventory.Contains(SkuId::NoInterstitials);
        // The feature is looked for by its tag among all registered ones, so this code needs no
        // type of it; if the tag were changed there, the answer would turn to no without an error.
        // A paused feature counts only for players without ads: paused with NoAds owned gives
        // true, paused with neither SKU gives false.
        return std::ranges::any_of(
            provider.GetAll<Features::IFeature>(), [isFree](const Features::IFeature* feature) {
                return feature->Tag() == "SeasonalQuest" && feature->IsInitializedAndEnabled() &&
                       (!feature->IsPaused() || isFree);
            });
    });
    banners.RegisterCtaOffer(
        Type::Wordle, [&provider](std::int32_t) { return provider.Get<IWordleOffer>().IsOfferAvailable(); });
}

}  // namespace

// The rolling shop is the one of these four that gets no cooldown provider, and the initializer
// below registers no placements for it.
void AddPromotions(IServiceCollection& services) {
    Features::AddFeature<MultiplePromotionFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<MultiplePromotionFeature>(
            provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(), provider.Get<IPaymentPages>(),
            provider.Get<IPromoGlobalCooldownProvider>());
    });
    Features::AddFeature<ThreePartedPromotionFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<ThreePartedPromotionFeature>(
            provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(), provider.Get<IPaymentPages>(),
            provider.Get<IPromoGlobalCooldownProvider>(), provider.Get<Teams::TeamsFeature>());
    });
    Features::AddFeature<RollingPuzzleFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<RollingPuzzleFeature>(
            provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(), provider.Get<IPaymentPages>(),
            provider.Get<IPromoGlobalCooldownProvider>());
    });
    Features::AddFeature<RollingShopFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<RollingShopFeature>(
            provider.Get<FeatureContext>(), provider.Get<IPurchasingApi>(), provider.Get<IPaymentPages>());
    });
    AddAlias<IRollingShopFeature, RollingShopFeature>(services);
    AddMessages(services);
    AddBanners(services);
    // Placements can't be hooked up while services are still being added, as the features have to
    // be fetched from a provider; so the work is handed to the host as a named step.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& placements = provider.Get<PlacementCollection>();
            const auto& purchasing = provider.Get<IPurchasingApi>();
            Presentation::MultiplePromotionAction::RegisterPlacements(
                placements, provider.Get<MultiplePromotionFeature>(), purchasing, provider.Get<Player>());
            Presentation::ThreePartedPromotionAction::RegisterPlacements(
                placements, provider.Get<ThreePartedPromotionFeature>(), purchasing);
            Presentation::RollingPuzzleAction::RegisterPlacements(placements,
                                                                  provider.Get<RollingPuzzleFeature>());
            Presentation::InAppMessageAction::RegisterPlacements(placements,
                                                                 provider.Get<InAppMessagesFeature>());
            RollingInappsChallengeFeature::RegisterPlacements(
                placements, provider.Get<RollingInappsChallengeFeature>(), provider.Get<Player>());
            RegisterBannerTargets(provider);
        },
        "PromotionPlacements");
}

// FaultsOf is a set of overloads, and the record type given to Add picks the one that fits, so a
// checked record needs an overload of its own. The one for RollingPuzzleOfferConfig returns a list
// of texts, empty when nothing is wrong.
void AddPromotionRecords(Data::RecordCatalog& catalog) {
    catalog.Add<MultiplePromotionConfig>(FaultsOf);
    catalog.Add<ThreePartedPromotionConfig>(FaultsOf);
    catalog.Add<RollingPuzzleOfferConfig>(FaultsOf);
    catalog.Add<RollingShopOfferConfig>(FaultsOf);
    catalog.Add<InAppConfig>(FaultsOf);
    catalog.Add<InAppBadgeConfig>(FaultsOf);
    catalog.Add<RollingInappsChallengeConfig>(FaultsOf);
    catalog.Add<RollingBannersConfig>(FaultsOf);
    // This record and the next are added without a check, so they need no FaultsOf overload.
    catalog.Add<RevUConfig>();
    catalog.Add<LowEcpmRVConfig>();
}

// Entries are by C++ type, one call each, so a new view, popup or button controller that is to be
// found through the registry needs its own line here.
void registerPromotionTypes(engine::TypeRegistry& types) {
    using namespace Presentation;
    types.add<OfferPanelView>();
    types.add<ArrivingPicture>();
    types.add<MultiplePromotionPopup>();
    types.add<PuzzlePromotionPopup>();
    types.add<MultiplePromotionButtonController>();
    types.add<ThreePartedPromotionLayout>();
    types.add<ThreePartedPromotionPopup>();
    types.add<ThreePartedPromotionButtonController>();
    types.add<RollingPuzzlePopup>();
    types.add<RollingPuzzleButtonController>();
    types.add<RollingShopView>();
    types.add<InAppMessagePopup>();
    types.add<InAppBadgeView>();
    types.add<EndLevelPromoSimpleBannerView>();
    types.add<EndLevelPromotionContainerView>();
    types.add<RevUBundleView>();
    types.add<Incent::CashoutButtonController>();
}

}  // namespace Kestrova::Tillwick
