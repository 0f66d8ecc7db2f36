#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Tillwick::Presentation {

// The components of this folder that scene data may name.
void registerToolkitTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick::Presentation
