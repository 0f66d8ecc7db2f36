#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova {

// The components of this package, so that scene data can name them.
void RegisterCoreTypes(engine::TypeRegistry& types);

}  // namespace Kestrova
