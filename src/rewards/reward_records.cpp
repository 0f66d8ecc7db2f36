#include "rewards/api/reward_records.h"

#include "data/api/record_catalog.h"
#include "rewards/boosters/in_game_boosters_feature.h"

namespace Kestrova::Tillwick {

void AddRewardRecords(Data::RecordCatalog& catalog) {
    catalog.Add<InGameBoostersConfig>();
}

}  // namespace Kestrova::Tillwick
