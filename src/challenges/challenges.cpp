/*
 * Wires the challenge center, the collections and the bonus words into the application in three
 * separate passes: services into the container, configuration records into the catalog, and types
 * into the engine's registry. Most services are described by factories that take their
 * dependencies from the provider when they run. Host initializers do the work that can't wait for
 * a request: they fetch objects for the sake of having them, and add the puzzle plugins to the
 * current catalog. For both plugins one small `make` lambda serves new puzzles and restored ones
 * alike, so the two ways can't drift apart in how they build the plugin.
 */
#include "challenges/api/challenges.h"

#include "challenges/bonus_words/bonus_words_plugin.h"
#include "challenges/bonus_words/bonus_words_views.h"
#include "challenges/center/challenge_factory.h"
#include "challenges/center/challenge_notices.h"
#include "challenges/collections/albums_popup.h"
#include "challenges/collections/collection_event_reward.h"
#include "challenges/collections/collection_popup.h"
#include "challenges/collections/collections_helper.h"
#include "challenges/collections/collections_in_level.h"
#include "challenges/collections/collections_lobby.h"
#include "challenges/collections/collections_plugin.h"
#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/feature_collection.h"
#include "host/api/am.h"
#include "host/api/hosting.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "player/api/player2.h"

namespace Kestrova::Tillwick {

using BonusWord::BonusWordsFeature;

using ChallengeCenter::ChallengeCenterFeature;

namespace {

void AddChallengeCenter(IServiceCollection& services) {
    Features::AddFeature<ChallengeCenterFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<ChallengeCenterFeature>(provider.Get<Features::FeatureContext>(),
                                                        std::make_unique<ChallengeCenterFactory>(provider),
                                                        provider.Find<Analytics::IAnalyticsProvider>());
    });
    services.AddSingleton<Presentation::ChallengeNotices>([](IServiceProvider& provider) {
        return std::make_unique<Presentation::ChallengeNotices>(provider.Get<PlacementCollection>(),
                                                                provider.Get<Marrowtap::IPopupManager>());
    });
    // The notices are fetched and the result is dropped: the call is there so that the singleton
    // exists from the start of the host, without waiting for somebody to ask for it.
    Hosting::AddHostInitializer(
        services, [](IServiceProvider& provider) { provider.Get<Presentation::ChallengeNotices>(); },
        "ChallengeNotices");
}

// The dependencies run one way: the wild cards take the collections, the events take both, and the
// helper takes the events. Keep it so, because a factory that asks for something further down this
// chain would have the provider go in a circle.
void AddCollections(IServiceCollection& services) {
    using namespace Collectables;
    using Analytics::IAnalyticsProvider;
    using Features::FeatureContext;
    using Presentation::CollectionsHelper;
    Features::AddFeature<CollectionsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<CollectionsFeature>(provider.Get<FeatureContext>(),
                                                    provider.Find<IAnalyticsProvider>());
    });
    Features::AddFeature<CollectionsWildCardsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<CollectionsWildCardsFeature>(provider.Get<FeatureContext>(),
                                                             provider.Get<CollectionsFeature>(),
                                                             provider.Find<IAnalyticsProvider>());
    });
    Features::AddFeature<TlqCollectionEventsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<TlqCollectionEventsFeature>(
            provider.Get<FeatureContext>(), provider.Get<CollectionsFeature>(),
            provider.Get<CollectionsWildCardsFeature>(), provider.Find<IAnalyticsProvider>());
    });
    services.AddSingleton<CollectionsHelper>([](IServiceProvider& provider) {
        return std::make_unique<CollectionsHelper>(provider.Get<PlacementCollection>(),
                                                   provider.Get<Player2>().Inventory(),
                                                   provider.Get<TlqCollectionEventsFeature>());
    });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            provider.Get<CollectionsHelper>();
            using Plugin = WordPuzzleCollectionsPlugin;
            // The feature is held by reference, and copies of this lambda go into the catalog, so
            // the feature has to live as long as the catalog can call them. The state is empty for
            // a new puzzle and filled for one that is restored.
            const auto make =
                [&feature = provider.Get<TlqCollectionEventsFeature>()](std::optional<Plugin::State> state) {
                    return std::make_shared<Plugin>(feature, std::move(state));
                };
            PuzzlePluginCatalog::Current().Add(
                {PuzzlePluginCatalog::Place::Collections,
                 [make](const NewPuzzle& puzzle) {
                     // A null plugin means that a new daily chase goes without collections. The
                     // check stands in this lambda and not in `make`, so restoring from a state
                     // doesn't pass through it.
                     return puzzle.Type == LevelType::DailyChase ? nullptr : make({});
                 },
                 std::make_shared<WordPuzzleSpecificPluginSerializer<Plugin, Plugin::State>>(
                     "Collections",
                     [](const Plugin& plugin, const WordPuzzle::WordPuzzleGame& game) {
                         return plugin.GetState(game);
                     },
                     make)});
        },
        "Collections");
}

}  // namespace

// The plugin initializers below and in AddCollections ask the provider for features, so each
// feature is registered in the same call as the initializer that needs it.
void AddChallengeFeatures(IServiceCollection& services) {
    AddChallengeCenter(services);
    AddCollections(services);
    Features::AddFeature<BonusWordsFeature>(services);
    // This initializer has the form that takes a cancel token and returns a task. Its work is
    // finished by the time it returns, hence the completed task and the unused token.
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
            // Holds a pointer to the feature, not a copy, so the plugins of all puzzles share one
            // BonusWordsFeature, which must outlive them.
            const auto make = [feature = &provider.Get<BonusWordsFeature>()] {
                return std::make_shared<WordPuzzleBonusWordsPlugin>(*feature);
            };
            using Serializer =
                WordPuzzleSpecificPluginSerializer<WordPuzzleBonusWordsPlugin, BonusWord::BonusWordsState>;
            PuzzlePluginCatalog::Current().Add(
                {PuzzlePluginCatalog::Place::BonusWords, [make](const NewPuzzle&) { return make(); },
                 std::make_shared<Serializer>(
                     "BonusWords",
                     [](const WordPuzzleBonusWordsPlugin&, const WordPuzzle::WordPuzzleGame&) {
                         // The state is always empty, and the lambda for restoring ignores what it
                         // is given. A restored puzzle therefore gets a new plugin that knows only
                         // what the feature knows; anything kept in the plugin alone is lost.
                         return std::optional<BonusWord::BonusWordsState>();
                     },
                     [make](std::optional<BonusWord::BonusWordsState>) { return make(); })});
            return engine::doneTask();
        },
        "BonusWordsPlugin");
}

// Records are added by type alone, apart from the services: adding a feature to the container
// doesn't bring its configuration into the catalog.
void AddChallengeRecords(Data::RecordCatalog& catalog) {
    catalog.Add<BonusWord::BonusWordsConfig>();
    catalog.Add<ChallengeCenter::ChallengeCenterConfig>();
    catalog.Add<Collectables::CollectionsConfig>();
    catalog.Add<Collectables::CollectionsWildCardsConfig>();
    catalog.Add<Collectables::CollectionEventsConfig>();
}

// Views aren't constructed by the code that uses them: the album popup, for example, instantiates
// a row and takes the CollectionsAlbumItemView from it. That is why the engine has to be told of
// the types. The list isn't limited to components, as ChallengeDefaultIconsSO is a data asset.
void registerChallengeTypes(engine::TypeRegistry& types) {
    types.add<BonusWordsButtonController>();
    types.add<BonusWordsPopup>();
    types.add<Presentation::ChallengeDefaultIconsSO>();
    types.add<Presentation::ChallengeItemView>();
    types.add<Presentation::ChallengeProgressItemView>();
    types.add<Presentation::ChallengeProgressView>();
    types.add<Presentation::ChallengeMainPopup>();
    types.add<Presentation::ChallengeNotificationPopup>();
    types.add<Presentation::ChallengeTutorialPopup>();
    types.add<Presentation::ChallengeButtonController>();
    types.add<Presentation::CollectionCardView>();
    types.add<Presentation::CollectionsAlbumItemView>();
    types.add<Presentation::CollectionsAlbumDoubleCurrencyTutorialView>();
    types.add<Presentation::CollectionsWildCardReceiverView>();
    types.add<Presentation::ApplyWildCardToCollectionView>();
    types.add<Presentation::UseWildCardView>();
    types.add<Presentation::WildCardTutorialView>();
    types.add<Presentation::CollectionsInfoPopup>();
    types.add<Presentation::CollectionsAlbumPopup>();
    types.add<Presentation::CollectionPopup>();
    types.add<Presentation::CollectionRewardPopup>();
    types.add<Presentation::CollectionEventRewardPopup>();
    types.add<Presentation::CollectionEventItemsLossController>();
    types.add<Presentation::CollectionsButtonController>();
    types.add<Presentation::CollectionsDropdownIconController>();
    types.add<Presentation::CollectionEventButtonController>();
    types.add<Presentation::CollectionEventSkuIconController>();
    types.add<Presentation::CollectebleMessagePopup>();
}

}  // namespace Kestrova::Tillwick
