#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova::Vistas {

// The components and settings of farms that scene data may name.
void registerVistasTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Vistas
