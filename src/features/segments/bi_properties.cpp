/*
 * Gives a named text value a typed reading and an order, and stores such properties by name. The
 * constructor settles the type once, and CompareTo relies on that result.
 */
#include "features/segments/bi_property_collection.h"

#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/base/text.h"

namespace Kestrova::Segments::BiProperties {
namespace {

template <class T>
int Compare(const T& a, const T& b) {
    return a < b ? -1 : b < a ? 1 : 0;
}

}  // namespace

BiProperty::BiProperty(std::string name, std::string value, engine::DateTime expiration,
                       std::string baseProperty)
    : _name(std::move(name)),
      _value(std::move(value)),
      _baseProperty(std::move(baseProperty)),
      _expiration(expiration) {
    if (_name.empty()) throw engine::Error::argument("name");
    // The test asks whether parsing succeeded, not whether the flag is true, so "false" stops here
    // too. At most one of flag, integer and float is set.
    if ((_flag = engine::parseBool(_value))) return;
    if ((_int = engine::parseInt64(_value))) return;
    _float = engine::parseDouble(_value);
}

bool BiProperty::IsExpired() const {
    // DateTime::min() means that the property does not expire.
    return _expiration != engine::DateTime::min() && engine::utcNow() >= _expiration;
}

int BiProperty::CompareTo(const BiProperty* other) const {
    if (!other) return 1;
    if (IsExpired()) return other->IsExpired() ? 0 : -1;
    if (other->IsExpired()) return 1;
    if (_flag) return other->_flag ? Compare(*_flag, *other->_flag) : 1;
    // Two integers are compared as such, since a double is inexact above 2^53. As numbers 10 ranks
    // above 9, where text would put "10" first.
    if (_int && other->_int) return Compare(*_int, *other->_int);
    const auto number = [](const BiProperty& property) {
        return property._int ? std::optional(static_cast<double>(*property._int)) : property._float;
    };
    if (number(*this) && number(*other)) return Compare(*number(*this), *number(*other));
    return _value.compare(other->_value);
}

void BiPropertyCollection::Set(BiPropertyPtr property) {
    // Replaces an earlier property of that name; property must not be null.
    _properties[property->Name()] = property;
}

BiPropertyPtr BiPropertyCollection::TryGetValue(std::string_view name) const {
    if (name.empty()) throw engine::Error::argument("propName");
    const BiPropertyPtr* found = _properties.find(name);
    return found ? *found : nullptr;
}

}  // namespace Kestrova::Segments::BiProperties
