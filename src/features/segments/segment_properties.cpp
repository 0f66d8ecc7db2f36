/*
 * Turns an expression such as "pe$Or|Payer:true|LevelRange:10-20" into an object that can be
 * evaluated again and again. TryParse reads the gate, then hands the arguments of each term to the
 * factory registered under its name. The factory reads them once and returns a term, or null if it
 * cannot use them. Evaluation fetches the current values and joins the terms by the gate.
 * Properties have to be added before an expression that names them is parsed, as unknown names are
 * skipped.
 */
#include "features/api/segment_properties.h"

#include <algorithm>
#include <limits>

#include "engine/base/error.h"
#include "engine/base/text.h"

namespace Kestrova::Segments::PropertyExpressions {
namespace {

using engine::DateTime;
using engine::TimeSpan;

// Carries an answer that was settled while parsing, so evaluation fetches nothing.
class ConstantProperty final : public SegmentPropertyExpression {
public:
    ConstantProperty(std::string name, bool value)
        : SegmentPropertyExpression(std::move(name)), _value(value) {}
    bool Evaluate() const override { return _value; }

private:
    bool _value;
};

template <class T>
class RangeProperty final : public SegmentPropertyExpression {
public:
    RangeProperty(std::string name, std::pair<T, T> range, PropertyValue<T> value)
        : SegmentPropertyExpression(std::move(name)), _range(range), _value(std::move(value)) {}
    bool Evaluate() const override {
        const std::optional<T> value = _value();
        // Both ends belong to the range: 5-10 holds for 5 and for 10. Without a value the term is
        // false whatever the range.
        return value && _range.first <= *value && *value <= _range.second;
    }

private:
    std::pair<T, T> _range;
    PropertyValue<T> _value;
};

class TextListProperty final : public SegmentPropertyExpression {
public:
    TextListProperty(std::string name, std::vector<std::string> include, std::vector<std::string> exclude,
                     PropertyValue<std::string> value, Letters letters)
        : SegmentPropertyExpression(std::move(name)),
          _include(std::move(include)),
          _exclude(std::move(exclude)),
          _value(std::move(value)),
          _letters(letters) {}
    bool Evaluate() const override {
        const std::optional<std::string> value = _value();
        // Exclusion comes before inclusion, so a text in both lists gives false. A missing value
        // is false as well, even if there is only an exclude list.
        if (!value || Has(_exclude, *value)) return false;
        // Without an include list, everything that was not excluded is accepted.
        return _include.empty() || Has(_include, *value);
    }

private:
    // Compares whole items, so "US" does not match "USA".
    bool Has(const std::vector<std::string>& list, const std::string& value) const {
        return std::ranges::any_of(list, [&](const std::string& item) {
            return _letters == Letters::Exact ? item == value : engine::equalsIgnoreCase(item, value);
        });
    }

    std::vector<std::string> _include, _exclude;
    PropertyValue<std::string> _value;
    Letters _letters;
};

// A test that keeps its arguments as they are.
class TestProperty final : public SegmentPropertyExpression {
public:
    TestProperty(std::string name, std::function<bool()> test)
        : SegmentPropertyExpression(std::move(name)), _test(std::move(test)) {}
    bool Evaluate() const override { return _test(); }

private:
    std::function<bool()> _test;
};

// The terms of one expression with their gate.
class PropertyExpression final : public ISegmentExpression {
public:
    PropertyExpression(SegmentLogicGate gate, std::vector<SegmentPropertyPtr> terms)
        : _gate(gate), _terms(std::move(terms)) {}
    bool Evaluate() const override {
        const auto holds = [](const SegmentPropertyPtr& term) { return term->Evaluate(); };
        // TryParse lets neither Nop nor an empty list of terms through. Xor means exactly one true
        // term, not an odd number, so three true terms give false. The gates that count evaluate
        // all terms, while the others stop as soon as the answer is settled.
        switch (_gate) {
            case SegmentLogicGate::And:
                return std::ranges::all_of(_terms, holds);
            case SegmentLogicGate::Or:
                return std::ranges::any_of(_terms, holds);
            case SegmentLogicGate::Xor:
                return std::ranges::count_if(_terms, holds) == 1;
            case SegmentLogicGate::Nand:
                return !std::ranges::all_of(_terms, holds);
            case SegmentLogicGate::Nor:
                return !std::ranges::any_of(_terms, holds);
            case SegmentLogicGate::Xnor:
                return std::ranges::count_if(_terms, holds) != 1;
            case SegmentLogicGate::Nop:
                break;
        }
        return false;
    }

private:
    SegmentLogicGate _gate;
    std::vector<SegmentPropertyPtr> _terms;
};

// Stands in for text that is not a property expression, so that a segment always has something to
// evaluate.
class ConstantExpression final : public ISegmentExpression {
public:
    explicit ConstantExpression(bool value) : _value(value) {}
    bool Evaluate() const override { return _value; }

private:
    bool _value;
};

// One or two unsigned numbers with a "-" between them.
template <class T, class Parse>
std::optional<std::pair<T, T>> ParseRange(std::string_view text, T highest, Parse parse) {
    const std::size_t dash = text.find('-');
    const std::optional<T> from = parse(text.substr(0, dash));
    // A single number is a lower bound with an open top: "5" gives 5 to highest, "5-10" gives 5 to
    // 10. The first dash always separates, so there is no room for a minus sign.
    const std::optional<T> to = dash == text.npos ? std::optional(highest) : parse(text.substr(dash + 1));
    return from && to ? std::optional(std::pair(*from, *to)) : std::nullopt;
}

template <class T>
std::optional<T> ParseUnsigned(std::string_view text) {
    text = engine::trim(text);
    // Allows digits only, which refuses signs and also the empty side of "5-" or "-5", and with it
    // the whole range.
    if (text.empty() || !std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; })) return {};
    return engine::parseInt<T>(text);
}

template <class T>
std::optional<T> ParseUnsignedReal(std::string_view text) {
    text = engine::trim(text);
    // Keeps out signs, exponents and words such as "inf" or "nan" before the general number parser
    // sees them.
    const bool isPlain = std::ranges::all_of(text, [](char c) { return (c >= '0' && c <= '9') || c == '.'; });
    if (!isPlain) return {};
    const std::optional<double> value = engine::parseDouble(text);
    // Tested before the cast, because converting a double beyond the range of a float is
    // undefined.
    return value && *value <= std::numeric_limits<T>::max() ? std::optional(static_cast<T>(*value))
                                                            : std::nullopt;
}

template <class T>
std::optional<std::pair<T, T>> ParseRangeReal(std::string_view text) {
    return ParseRange<T>(text, std::numeric_limits<T>::max(), ParseUnsignedReal<T>);
}

// Joins a way to fetch a value with a way to read its range. The factory can serve many
// expressions, so each property gets its own copy of value. Unreadable arguments give null, which
// drops the term.
template <class T, class Parse>
SegmentPropertyFactoryDelegate Range(PropertyValue<T> value, Parse parse) {
    return [value = std::move(value), parse](const std::string& name,
                                             std::string_view arguments) -> SegmentPropertyPtr {
        const std::optional<std::pair<T, T>> range = parse(arguments);
        return range ? std::make_unique<RangeProperty<T>>(name, *range, value) : nullptr;
    };
}

}  // namespace

SegmentPropertyPtr SegmentPropertyExpression::FromConstant(std::string name, bool value) {
    return std::make_unique<ConstantProperty>(std::move(name), value);
}

// The order of the ends is not tested: "9-5" is read as it stands and then holds for no number.
// The date and time span readers below refuse such a range.
std::optional<std::pair<std::int32_t, std::int32_t>> TryParseRangeInt(std::string_view text) {
    return ParseRange<std::int32_t>(text, INT32_MAX, ParseUnsigned<std::int32_t>);
}

std::optional<std::pair<float, float>> TryParseRangeFloat(std::string_view text) {
    return ParseRangeReal<float>(text);
}

std::optional<std::pair<DateTime, DateTime>> TryParseRangeDateTime(std::string_view text) {
    const auto range = ParseRange<DateTime>(text, DateTime::max(), [](std::string_view number) {
        const std::optional<std::int64_t> seconds = ParseUnsigned<std::int64_t>(number);
        // Checked before the conversion, so that a number past the last DateTime makes the range
        // unreadable and is not converted.
        const bool fits = seconds && *seconds <= DateTime::max().toUnixSeconds();
        return fits ? std::optional(DateTime::fromUnixSeconds(*seconds)) : std::nullopt;
    });
    return range && range->first <= range->second ? range : std::nullopt;
}

// Reads whole minutes: "90" means ninety minutes or longer, and "60-120" means one to two hours.
std::optional<std::pair<TimeSpan, TimeSpan>> TryParseRangeTimeSpan(std::string_view text) {
    const auto range = ParseRange<TimeSpan>(text, TimeSpan::max(), [](std::string_view number) {
        const std::optional<std::int64_t> minutes = ParseUnsigned<std::int64_t>(number);
        // Dividing the limit instead of multiplying the input keeps the test itself from
        // overflowing, and makes the product in the next line fit.
        const bool fits = minutes && *minutes <= TimeSpan::max().ticks() / TimeSpan::ticksPerMinute;
        return fits ? std::optional(TimeSpan(*minutes * TimeSpan::ticksPerMinute)) : std::nullopt;
    });
    return range && range->first <= range->second ? range : std::nullopt;
}

std::vector<std::string> ParseStringList(std::string_view text) {
    std::vector<std::string> items;
    for (const std::string_view piece : engine::split(text, ',')) {
        // Drops blank pieces, so "a, ,b" gives a and b, and a blank text gives an empty list.
        if (const std::string_view item = engine::trim(piece); !item.empty()) items.emplace_back(item);
    }
    return items;
}

SegmentPropertyFactoryDelegate IntegerRange(PropertyValue<std::int32_t> value) {
    return Range(std::move(value), TryParseRangeInt);
}
SegmentPropertyFactoryDelegate FloatRange(PropertyValue<float> value) {
    return Range(std::move(value), TryParseRangeFloat);
}
// Shares the reader of the float ranges, with the largest double as the open end.
SegmentPropertyFactoryDelegate DoubleRange(PropertyValue<double> value) {
    return Range(std::move(value), ParseRangeReal<double>);
}
SegmentPropertyFactoryDelegate DateTimeRange(PropertyValue<DateTime> value) {
    return Range(std::move(value), TryParseRangeDateTime);
}
SegmentPropertyFactoryDelegate TimeSpanRange(PropertyValue<TimeSpan> value) {
    return Range(std::move(value), TryParseRangeTimeSpan);
}

// Takes "include/exclude", split at the first slash. "US,CA" holds for those two, and "/GB" for
// any known value except GB. The lists are read once, but the value is fetched at each evaluation,
// so this gives a real answer where a device list would give none.
SegmentPropertyFactoryDelegate TextList(PropertyValue<std::string> value, Letters letters) {
    return [value = std::move(value), letters](const std::string& name,
                                               std::string_view arguments) -> SegmentPropertyPtr {
        const std::size_t slash = arguments.find('/');
        std::vector<std::string> include = ParseStringList(arguments.substr(0, slash)), exclude;
        if (slash != arguments.npos) exclude = ParseStringList(arguments.substr(slash + 1));
        // With both lists empty, as for "/", the property would accept every known value, so the
        // term is dropped instead.
        if (include.empty() && exclude.empty()) return nullptr;
        return std::make_unique<TextListProperty>(name, std::move(include), std::move(exclude), value,
                                                  letters);
    };
}

SegmentPropertyFactoryDelegate Flag(PropertyValue<bool> value) {
    return [value = std::move(value)](const std::string& name,
                                      std::string_view arguments) -> SegmentPropertyPtr {
        const bool expected = engine::equalsIgnoreCase(arguments, "true");
        // Anything but true or false drops the term and is not taken as false.
        if (!expected && !engine::equalsIgnoreCase(arguments, "false")) return nullptr;
        // A missing value equals neither true nor false, so the term fails for both.
        return std::make_unique<TestProperty>(name, [value, expected] { return value() == expected; });
    };
}

// Searches for the value in the arguments, not the other way round, and a part of a word is
// enough: value "1" is found in "10,20". Any arguments are accepted, so this factory does not
// return null.
SegmentPropertyFactoryDelegate PartOf(PropertyValue<std::string> value) {
    return [value = std::move(value)](const std::string& name,
                                      std::string_view arguments) -> SegmentPropertyPtr {
        // The arguments are copied because the view points into the expression text, which may be
        // gone when the test runs.
        return std::make_unique<TestProperty>(name, [value, text = std::string(arguments)] {
            const std::optional<std::string> part = value();
            return part && engine::containsIgnoreCase(text, *part);
        });
    };
}

void SegmentPropertyExpressionFactory::Add(std::string propertyName, SegmentPropertyFactoryDelegate factory) {
    if (propertyName.empty()) throw engine::Error::argument("propertyName");
    if (!factory) throw engine::Error::argumentNull("factory");
    // Copied for the message, since emplace may have moved from propertyName even when it adds
    // nothing.
    const std::string name = propertyName;
    if (!_factories.emplace(std::move(propertyName), std::move(factory)).second) {
        throw engine::Error(engine::ErrorKind::DuplicateKey,
                            "The segment property " + name + " is known already.");
    }
}

// Returns null for text that is not a usable expression, and throws only if a factory throws. In
// "pe$And|DaysActive:3-7", And is the gate and DaysActive is the name whose factory gets "3-7".
SegmentExpressionPtr SegmentPropertyExpressionFactory::TryParse(std::string_view expression) const {
    constexpr std::string_view prefix = "pe$";
    if (!expression.starts_with(prefix)) return nullptr;
    const std::string_view body = expression.substr(prefix.size());
    const std::size_t bar = body.find('|');
    if (bar == body.npos) return nullptr;
    const std::optional<SegmentLogicGate> gate = TryParseLogicGate(body.substr(0, bar));
    if (!gate || *gate == SegmentLogicGate::Nop) return nullptr;

    std::vector<SegmentPropertyPtr> terms;
    for (const std::string_view piece : engine::split(body.substr(bar + 1), '|')) {
        // Only the first colon separates, so the arguments may contain colons themselves.
        const std::size_t colon = piece.find(':');
        if (colon == piece.npos) continue;
        const std::string_view name = engine::trim(piece.substr(0, colon));
        const std::string_view arguments = engine::trim(piece.substr(colon + 1));
        const auto factory = _factories.find(name);
        // An unknown name or empty arguments skip the term without an error, and the others
        // decide. With Foo unknown, "pe$And|Foo:1|Payer:true" depends on Payer alone.
        if (arguments.empty() || factory == _factories.end()) continue;
        try {
            if (SegmentPropertyPtr term = factory->second(factory->first, arguments))
                terms.push_back(std::move(term));
        } catch (...) {
            // Adds the property and its arguments to the failure and keeps the original error as
            // the inner one.
            throw engine::Error(engine::ErrorKind::InvalidData, "Failed to parse segment property " +
                                                                    factory->first + " from expression '" +
                                                                    std::string(arguments) + "'")
                .withInner(engine::Error::current());
        }
    }
    // Needed because And over no terms is true: an expression whose terms were all dropped would
    // otherwise hold for everyone.
    if (terms.empty()) return nullptr;
    return std::make_shared<PropertyExpression>(*gate, std::move(terms));
}

// Never returns null. Text that TryParse rejects is true only if it reads "true" in any case;
// everything else, including a damaged expression, is false and so leaves the player out.
SegmentExpressionPtr SegmentPropertyExpressionFactory::CreateExpression(std::string_view expression) const {
    if (SegmentExpressionPtr parsed = TryParse(expression)) return parsed;
    return std::make_shared<ConstantExpression>(engine::equalsIgnoreCase(expression, "true"));
}

SegmentPtr SegmentPropertyExpressionFactory::CreateSegment(std::int32_t id, std::string name,
                                                           std::int32_t priority,
                                                           std::string_view expression) const {
    // CreateExpression always gives an expression, so the null check in FromExpression does not
    // fire on this path.
    return Segment::FromExpression(id, std::move(name), priority, CreateExpression(expression));
}

}  // namespace Kestrova::Segments::PropertyExpressions
