/*
 * Describes Bell's isValid as a field, so scene data can set it.
 */
#include "effects/support.h"

#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(Bell) {
    FIELD(isValid);
}

}  // namespace Kestrova::Tillwick
