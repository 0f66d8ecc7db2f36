/*
 * Collects the config records of the reward features in the catalog: the boosters and the festival
 * directly, timed rewards and progress events through functions kept beside those features, which
 * is where their new configs belong.
 */
#include "rewards/api/reward_records.h"

#include "data/api/record_catalog.h"
#include "rewards/boosters/in_game_boosters_feature.h"
#include "rewards/boosters/pregame_boosters_feature.h"
#include "rewards/festival/playtime_festival_feature.h"
#include "rewards/points/progress_events.h"
#include "rewards/timed/timed_rewards.h"

namespace Kestrova::Tillwick {

void AddRewardRecords(Data::RecordCatalog& catalog) {
    catalog.Add<InGameBoostersConfig>();
    catalog.Add<PregameBoostersConfig>();
    catalog.Add<PlaytimeFestival::PlaytimeFestivalConfig>();
    AddTimedRewardRecords(catalog);
    AddProgressEventRecords(catalog);
}

}  // namespace Kestrova::Tillwick
