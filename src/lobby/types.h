#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Tillwick {

// Makes the lobby's components known to scene data.
void registerLobbyTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
