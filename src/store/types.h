#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Tillwick {

// The components of the store that scene data may name.
void registerStoreTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
