#pragma once

#include "engine/base/task.h"
#include "host/api/service_collection.h"

namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// The purchasing service with the payment pages, and the features that sell. Purchases of an earlier run are handed out
// once `playerReady` has ended: from then on the player's record can be saved.
void AddStore(IServiceCollection& services, engine::Task<void> playerReady);

// The sections of the configuration that the store reads.
void AddStoreRecords(Data::RecordCatalog& catalog);

}  // namespace Kestrova::Tillwick
