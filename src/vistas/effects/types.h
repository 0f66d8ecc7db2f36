#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Vistas {

// The effects on things of the farm that scene data may name.
void registerVistasEffectTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Vistas
