#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Data {
class RecordCatalog;
}
namespace Kestrova::States {
class StateFactory;
}

namespace Kestrova::Tillwick {

// Offers in several parts, and what leads to them.
void AddPromotions(IServiceCollection& services);
// Messages as a state of the flow, and the buttons that lead there from the farm and from levels.
void AddPromotionStates(IServiceCollection& services, States::StateFactory& states);
void AddPromotionRecords(Data::RecordCatalog& catalog);
void registerPromotionTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
