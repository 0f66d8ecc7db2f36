/*
 * Offers the one call that adds the HUD's types to a registry.
 */
#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Tillwick {

void registerHudTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
