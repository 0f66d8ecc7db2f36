/*
 * Registers the puzzle's features with the service collection, first as concrete types and then
 * under the interfaces by which others ask for them. TileFeature and WordGameFeature are built by
 * factories, which fetch what they need from the provider, while the address of the assets is read
 * from the configuration during registration.
 */
#include "puzzle/api/puzzle.h"

#include "data/api/http_client.h"
#include "data/images/image_loader.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "host/api/service_alias.h"
#include "player/api/player.h"
#include "puzzle/features/excellent_word_feature.h"
#include "puzzle/features/tile_feature.h"
#include "puzzle/features/word_game_feature.h"

namespace Kestrova::Tillwick {
namespace {

// Early saves keep the looks of the letters beside the player's farms.
std::optional<TileFeatureState> TilesOfEarlySave(const PlayerInfo& info) {
    // A single tile with ID 0 counts as nothing to carry over, and the seen count is dropped with
    // it. One tile with ID 3, or two tiles with ID 0, still give a state.
    const bool hasOnlyTheFirst = info.availableTiles.size() < 2 && info.currentTileID == 0;
    if (hasOnlyTheFirst) return std::nullopt;
    return TileFeatureState{info.currentTileID, info.lastSeenTilesCount, info.availableTiles};
}

}  // namespace

void AddPuzzleFeatures(IServiceCollection& services, const IConfiguration& configuration) {
    using Features::AddFeature;
    using Features::FeatureContext;

    AddFeature<TileFeature>(services, [](IServiceProvider& provider) {
        // The player is read when the callback is called, not when the feature is built. It holds
        // a reference, so the player has to outlive it.
        return std::make_unique<TileFeature>(
            provider.Get<FeatureContext>(), provider.Get<Assets::IImageLoader>(),
            [&player = provider.Get<Player>()] { return TilesOfEarlySave(player.Info()); });
    });
    AddAlias<ITileFeature, TileFeature>(services);
    AddFeature<ExcellentWordFeature>(services);
    AddAlias<IExcellentWordFeature, ExcellentWordFeature>(services);
    const std::string assetsUrl = Configuration::GetAssetsUrl(configuration);
    // The factory keeps its own copy of the address, because the local string ends with this
    // function.
    AddFeature<WordGameFeature>(services, [assetsUrl](IServiceProvider& provider) {
        return std::make_unique<WordGameFeature>(
            provider.Get<FeatureContext>(), provider.Get<Assets::IImageLoader>(),
            LevelBank::CreateShippedLevelBank("banks/main.json", assetsUrl,
                                              provider.Get<Logging::ILoggerFactory>(),
                                              provider.Get<Http::IHttpClientFactory>()));
    });
    AddAlias<IWordGameFeature, WordGameFeature>(services);
}

}  // namespace Kestrova::Tillwick
