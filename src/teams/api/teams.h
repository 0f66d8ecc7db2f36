/*
 * Declares the hooks through which teams add their services, data records and engine types to the
 * program's registries.
 */
#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

void AddTeams(IServiceCollection& services);
void AddTeamsRecords(Data::RecordCatalog& catalog);
void registerTeamsTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
