#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Tillwick {

// Where the game and its players talk to each other: support, privacy, reminders, ratings, and what players share.
void AddContact(IServiceCollection& services);
void registerContactTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
