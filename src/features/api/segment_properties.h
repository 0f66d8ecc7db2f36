#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/datetime.h"
#include "features/api/segments.h"

// The condition of a segment as the configuration writes it: a gate and the terms that it joins.
//
//     pe$and|LevelRange:10-50|Payer:true
//
// A term is the name of a property with its arguments. Which properties there are is up to whoever builds the factory:
//
//     factory.Add("LevelRange", IntegerRange([&player] { return std::optional(player.Level()); }));

namespace Kestrova::Segments::PropertyExpressions {

// One term: a test of one property of the player, the device or the install.
class SegmentPropertyExpression : public ISegmentExpression {
public:
    explicit SegmentPropertyExpression(std::string name) : _name(std::move(name)) {}
    const std::string& Name() const { return _name; }
    virtual std::string ToString() const { return _name; }

    // For what can't change while the program runs.
    static std::unique_ptr<SegmentPropertyExpression> FromConstant(std::string name, bool value);

private:
    std::string _name;
};
using SegmentPropertyPtr = std::unique_ptr<SegmentPropertyExpression>;

// Makes the term of a property from its arguments, which are trimmed and never empty; none when they don't describe
// one.
using SegmentPropertyFactoryDelegate =
    std::function<SegmentPropertyPtr(const std::string& name, std::string_view arguments)>;

// What a term looks at. No value makes the term false.
template <class T>
using PropertyValue = std::function<std::optional<T>()>;

// "10-50", or "10" without an upper end; both ends belong to it. There are no negative numbers.
SegmentPropertyFactoryDelegate IntegerRange(PropertyValue<std::int32_t> value);
SegmentPropertyFactoryDelegate FloatRange(PropertyValue<float> value);
SegmentPropertyFactoryDelegate DoubleRange(PropertyValue<double> value);
// Unix seconds.
SegmentPropertyFactoryDelegate DateTimeRange(PropertyValue<engine::DateTime> value);
// Minutes.
SegmentPropertyFactoryDelegate TimeSpanRange(PropertyValue<engine::TimeSpan> value);
// "DE,AT/FR": in the first list, which may be empty for any, and not in the second.
enum class Letters { Exact, AnyCase };
SegmentPropertyFactoryDelegate TextList(PropertyValue<std::string> value, Letters letters);
// "true" or "false".
SegmentPropertyFactoryDelegate Flag(PropertyValue<bool> value);
// Any text that has the value somewhere in it, in any letter case.
SegmentPropertyFactoryDelegate PartOf(PropertyValue<std::string> value);

// Readers of arguments, for properties of other forms.
std::optional<std::pair<std::int32_t, std::int32_t>> TryParseRangeInt(std::string_view text);
std::optional<std::pair<float, float>> TryParseRangeFloat(std::string_view text);
std::optional<std::pair<engine::DateTime, engine::DateTime>> TryParseRangeDateTime(std::string_view text);
std::optional<std::pair<engine::TimeSpan, engine::TimeSpan>> TryParseRangeTimeSpan(std::string_view text);
// Items between commas, trimmed; empty ones are left out.
std::vector<std::string> ParseStringList(std::string_view text);

// Turns expressions into segments by the properties that it knows.
class SegmentPropertyExpressionFactory {
public:
    // An error for a name that is empty or taken.
    void Add(std::string propertyName, SegmentPropertyFactoryDelegate factory);

    // A term of an unknown property, or one with arguments that don't fit, is dropped. A text that is no expression
    // makes a segment for nobody; "true" one for everybody. An error when a property fails.
    SegmentPtr CreateSegment(std::int32_t id, std::string name, std::int32_t priority,
                             std::string_view expression) const;
    SegmentExpressionPtr CreateExpression(std::string_view expression) const;

private:
    SegmentExpressionPtr TryParse(std::string_view expression) const;

    std::map<std::string, SegmentPropertyFactoryDelegate, std::less<>> _factories;
};

}  // namespace Kestrova::Segments::PropertyExpressions
