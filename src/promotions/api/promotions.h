#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// Offers in several parts, and what leads to them.
void AddPromotions(IServiceCollection& services);
void AddPromotionRecords(Data::RecordCatalog& catalog);
void registerPromotionTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
