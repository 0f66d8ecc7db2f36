/*
 * Throws the error for using an empty Ref, cutting trailing stars and spaces off the pointer's
 * type name.
 */
#include "engine/base/ref.h"

#include "engine/base/error.h"
#include "engine/base/type_name.h"

namespace engine {

void throwNothingThere(const std::type_info& pointer) {
    std::string name = simpleTypeName(pointer);
    name.resize(name.find_last_not_of("* ") + 1);
    throw Error(ErrorKind::NullReference, "There is no " + name + " where one is used.");
}

}  // namespace engine
