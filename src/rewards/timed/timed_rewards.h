#pragma once

#include "host/api/service_collection.h"

namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// The daily bonus with its chests, the hourly bonus, and the calendar for players who come back.
void AddTimedRewards(IServiceCollection& services);
void AddTimedRewardRecords(Data::RecordCatalog& catalog);

}  // namespace Kestrova::Tillwick
