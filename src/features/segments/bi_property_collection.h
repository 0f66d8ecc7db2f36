/*
 * Keeps one property per name in an ordered map that Set fills and TryGetValue reads, with names
 * compared under NamesIgnoringCase.
 */
#pragma once

#include "engine/base/maps.h"
#include "engine/base/object.h"
#include "features/api/bi_properties.h"

namespace Kestrova::Segments::BiProperties {

class BiPropertyCollection final : public engine::Object, public IBiPropertyCollection {
public:
    void Set(BiPropertyPtr property) override;
    BiPropertyPtr TryGetValue(std::string_view name) const override;

private:
    engine::OrderedMap<BiPropertyPtr, engine::NamesIgnoringCase> _properties;
};

}  // namespace Kestrova::Segments::BiProperties
