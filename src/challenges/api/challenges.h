#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// Features that set the player goals beside the levels.
void AddChallengeFeatures(IServiceCollection& services);
void AddChallengeRecords(Data::RecordCatalog& catalog);
void registerChallengeTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
