#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// Events that come and go with the calendar.
void AddSeasonalFeatures(IServiceCollection& services);
void AddSeasonalRecords(Data::RecordCatalog& catalog);
void registerSeasonalTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
