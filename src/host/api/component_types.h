#pragma once

namespace engine {
class TypeRegistry;
}

namespace Kestrova {

// The components of the log viewer, so that scene data can name them.
void RegisterHostTypes(engine::TypeRegistry& types);

}  // namespace Kestrova
