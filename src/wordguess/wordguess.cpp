/*
 * Hooks the word game and its calendar into the application: the services with their start-up
 * work, the record types for the catalog, and the types for the engine's registry. Both features
 * are registered first; the host initializer later fetches them from the provider, hands them to
 * the placements and ties each play to a save. The three functions share no state.
 */
#include "wordguess/api/wordguess.h"

#include "data/api/record_catalog.h"
#include "engine/base/type_info.h"
#include "features/api/feature_collection.h"
#include "host/api/hosting.h"
#include "host/api/service_alias.h"
#include "player/api/save_manager.h"
#include "wordguess/screens/wordle_actions.h"
#include "wordguess/screens/wordle_calendar_popups.h"
#include "wordguess/screens/wordle_popup.h"

namespace Kestrova::Tillwick {
namespace {

// As long as the services live.
struct WordGuessHooks final : engine::Object {
    // Empty until the host initializer fills it.
    engine::Subscription played;
};

}  // namespace

void AddWordGuessFeatures(IServiceCollection& services) {
    using Features::FeatureContext;
    Features::AddFeature<WordleFeature>(services);
    // The calendar works on the word feature itself, so a factory passes it the provider's
    // instance along with the context.
    Features::AddFeature<WordleCalendarFeature>(services, [](IServiceProvider& provider) {
        return std::make_unique<WordleCalendarFeature>(provider.Get<FeatureContext>(),
                                                       provider.Get<WordleFeature>());
    });
    AddAlias<IWordleOffer, WordleFeature>(services);
    services.AddSingleton<WordGuessHooks>(
        [](IServiceProvider&) { return std::make_unique<WordGuessHooks>(); });
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) {
            auto& placements = provider.Get<PlacementCollection>();
            auto& feature = provider.Get<WordleFeature>();
            WordleAction::RegisterPlacements(placements, feature);
            WordleCalendarAction::RegisterPlacements(placements, provider.Get<WordleCalendarFeature>());
            // The callback holds the provider by reference, so its subscription is kept in a
            // service of that same provider and not in a local that ends with this initializer.
            provider.Get<WordGuessHooks>().played =
                feature.WordlePlayed.subscribe([&provider](const WordleItem&) {
                    // Looked up at each play and tested for null: without a registered save
                    // manager the play goes on and nothing is saved here.
                    if (auto* saves = provider.Find<Marrowtap::SaveManager>()) saves->SaveAndPushToFirebase();
                });
        },
        "WordGuessPlacements");
}

void AddWordGuessRecords(Data::RecordCatalog& catalog) {
    catalog.Add<WordleConfig>();
    catalog.Add<WordleCalendarConfig>();
}

void registerWordGuessTypes(engine::TypeRegistry& types) {
    types.add<WordleLocalizationAssetsSo>();
    types.add<Wordle::WordleWordCellView>();
    types.add<WordleWordKeyView>();
    types.add<WordlePopup>();
    types.add<WordlePopupController>();
    types.add<WordleButtonController>();
    types.add<WordleCalendarDayContainer>();
    types.add<WordleCalendarRowContainer>();
    types.add<WordleCalendarPopupView>();
    types.add<WordleCalendarPopup>();
    types.add<WordleTooltipRowView>();
    types.add<WordleTooltipPopup>();
    types.add<WordlePurchasePopup>();
    types.add<WordleCalendarInfoPopup>();
    types.add<WordleWhizPopup>();
}

}  // namespace Kestrova::Tillwick
