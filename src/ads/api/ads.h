#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// Advertising: the network's units, the rules by which the player sees ads, and the way to be free of them.
void AddAdvertisements(IServiceCollection& services);
void AddAdsRecords(Data::RecordCatalog& catalog);
void registerAdsTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
