#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// What fills up while the player does other things: the sentence of the week, the points for looks, the points for life.
void AddProgressEvents(IServiceCollection& services);
void AddProgressEventRecords(Data::RecordCatalog& catalog);
void registerProgressEventTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
