#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Tillwick {

// The level's components that scene data may name.
void registerLevelTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
