#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/datetime.h"

namespace Kestrova::Segments::BiProperties {

// A named value about the player that the segment service has worked out. Its text is also read as a flag, a whole
// number or a number, whichever fits first. After its expiry it must be ignored.
class BiProperty {
public:
    // DateTime::min() means that it never expires.
    BiProperty(std::string name, std::string value, engine::DateTime expiration,
               std::string baseProperty = {});

    const std::string& Name() const { return _name; }
    const std::string& Value() const { return _value; }
    std::optional<bool> FlagValue() const { return _flag; }
    std::optional<std::int64_t> IntValue() const { return _int; }
    std::optional<double> FloatValue() const { return _float; }
    bool IsExpired() const;
    // Expired ones are less than others. Not an order to sort by: numbers, flags and texts are compared two by two.
    int CompareTo(const BiProperty* other) const;

private:
    std::string _name, _value, _baseProperty;
    std::optional<bool> _flag;
    std::optional<std::int64_t> _int;
    std::optional<double> _float;
    engine::DateTime _expiration;
};
using BiPropertyPtr = std::shared_ptr<const BiProperty>;

// The player's properties by name, in any letter case.
class IBiPropertyCollection {
public:
    virtual ~IBiPropertyCollection() = default;
    virtual void Set(BiPropertyPtr property) = 0;
    virtual BiPropertyPtr TryGetValue(std::string_view name) const = 0;
};

}  // namespace Kestrova::Segments::BiProperties
