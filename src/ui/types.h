#pragma once

namespace engine {
class TypeRegistry;
}

namespace Marrowtap {

// All components and settings of this subsystem, for scene data.
void registerUiTypes(engine::TypeRegistry& types);

}  // namespace Marrowtap
