#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Tillwick {

// The types of tournament_views.h, too.
void registerLeaderboardTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
