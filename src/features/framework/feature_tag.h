#pragma once

#include <string>

#include "engine/base/type_name.h"

namespace Kestrova::Features {

// The class name without "Feature" at its end.
template <class T>
std::string DefaultFeatureTag(const T& feature) {
    std::string name = engine::classNameOf(feature);
    if (name.ends_with("Feature")) name.resize(name.size() - 7);
    return name;
}

}  // namespace Kestrova::Features
