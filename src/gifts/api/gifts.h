#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// What the player gets beside the usual pay: on the board, at the end of a level, at his first start.
void AddGiftFeatures(IServiceCollection& services);
void AddGiftRecords(Data::RecordCatalog& catalog);
void registerGiftTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
