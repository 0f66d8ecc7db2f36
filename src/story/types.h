/*
 * Declares the function that adds the story's types to a registry.
 */
#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Tillwick {

void registerStoryTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
