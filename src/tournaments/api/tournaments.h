#pragma once

#include <string>

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Configuration {
class IConfiguration;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// The secret that scores are signed with for the tournaments service.
std::string GetTournamentsScoreKey(const Configuration::IConfiguration& configuration);

void AddTournamentFeatures(IServiceCollection& services);
void AddTournamentRecords(Data::RecordCatalog& catalog);
void registerTournamentTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
