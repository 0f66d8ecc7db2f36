#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Tillwick {

// The effects that scene data may name.
void registerEffectTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
