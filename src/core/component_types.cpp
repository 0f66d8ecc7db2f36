/*
 * Adds AddressablePrefabLoader to the given registry; its abstract base isn't added.
 */
#include "core/api/component_types.h"

#include "core/api/prefab_loader.h"
#include "engine/base/type_info.h"

namespace Kestrova {

void RegisterCoreTypes(engine::TypeRegistry& types) {
    types.add<AddressablePrefabLoader>();
}

}  // namespace Kestrova
