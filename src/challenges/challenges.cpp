#include "challenges/api/challenges.h"

#include "app/api/am.h"
#include "challenges/bonus_words/bonus_words_plugin.h"
#include "challenges/bonus_words/bonus_words_views.h"
#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "level/api/puzzle_plugin_catalog.h"

namespace Kestrova::Tillwick {

using BonusWord::BonusWordsFeature;

void AddChallengeFeatures(IServiceCollection& services) {
    Features::AddFeature<BonusWordsFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<BonusWordsFeature>(provider.Get<Features::FeatureContext>());
    });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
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
                         return std::optional<BonusWord::BonusWordsState>();
                     },
                     [make](std::optional<BonusWord::BonusWordsState>) { return make(); })});
            return engine::doneTask();
        },
        "BonusWordsPlugin");
}

void AddChallengeRecords(Data::RecordCatalog& catalog) {
    catalog.Add<BonusWord::BonusWordsConfig>();
}

void registerChallengeTypes(engine::TypeRegistry& types) {
    types.add<BonusWordsButtonController>();
    types.add<BonusWordsPopup>();
}

}  // namespace Kestrova::Tillwick
