#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Tillwick {

// The boards, and how many players have solved a level.
void AddLeaderboards(IServiceCollection& services);
// With those of tournament_views.h.
void registerLeaderboardTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
