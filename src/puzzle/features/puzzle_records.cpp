/*
 * Puts the config records of the praise, tile and word game features into the catalog the caller
 * hands over.
 */
#include "puzzle/api/puzzle_records.h"

#include "data/api/record_catalog.h"
#include "puzzle/features/excellent_word_feature.h"
#include "puzzle/features/tile_feature.h"
#include "puzzle/features/word_game_feature.h"

namespace Kestrova::Tillwick {

void AddPuzzleRecords(Data::RecordCatalog& catalog) {
    catalog.Add<ExcellentWordConfig>();
    catalog.Add<TileConfig>();
    catalog.Add<WordGameConfig>();
}

}  // namespace Kestrova::Tillwick
