/*
 * Turns described objects into data and back, and copies them, field by field. readFields,
 * writeFields and copyFields walk a type's table, base part first, and hand the address of each
 * field to its kind. The kinds of lists, holders and records pass on to the kind of what they
 * contain, so nested records lead back to the same three functions. The kinds keep no state of a
 * running call: the place reached in the data lives in the ReadContext, as a chain of Step objects
 * on the stack. Data that doesn't fit is reported there, and reading goes on.
 */
#include "engine/base/field_types.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/base/color_text.h"
#include "engine/base/datetime.h"
#include "engine/base/geometry.h"
#include "engine/base/json.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"

namespace engine {
namespace {

// Keeps reports short: a text over 40 bytes is cut to its first 37, and the dots bring it to 40
// again.
std::string shortForm(const Json& data) {
    std::string text = data.write();
    if (text.size() > 40) text = text.substr(0, 37) + "...";
    return text;
}

void reportWrong(ReadContext& context, std::string_view expected, const Json& data) {
    context.report("expected " + std::string(expected) + ", found " + shortForm(data));
}

// A kind whose fields are copied by assignment.
template <class T>
class PlainKind : public FieldKind {
public:
    // Final, like `write` and `copy`: derived kinds override `readValue` and `writeValue`, and the
    // cast from the untyped address stays here. The address must be that of a T.
    void read(void* field, const Json& data, ReadContext& context) const final {
        readValue(*static_cast<T*>(field), data, context);
    }
    void write(const void* field, JsonWriter& writer, RecordStyle) const final {
        writeValue(*static_cast<const T*>(field), writer);
    }
    // The context isn't asked: the value is copied whole, and no link in it is replaced by its
    // counterpart.
    void copy(const void* from, void* to, CopyContext&) const final {
        *static_cast<T*>(to) = *static_cast<const T*>(from);
    }

protected:
    // An override that refuses the data reports it and leaves `value` alone, since a field keeps
    // its value when the data doesn't fit.
    virtual void readValue(T& value, const Json& data, ReadContext& context) const = 0;
    virtual void writeValue(const T& value, JsonWriter& writer) const = 0;
};

bool readFlag(const Json& data, bool& value) {
    // The argument is the answer for data that holds no flag. Such data answers false, then true,
    // and the difference tells it from a real flag, which answers the same twice.
    if (data.flag(false) != data.flag(true)) return false;
    value = data.flag();
    return true;
}

// Numbers that were kept as text count too.
bool readNumber(const Json& data, double& value) {
    // NaN stands for "no number here", so `value` is written only on success.
    const double read = data.number(NAN);
    if (std::isnan(read)) return false;
    value = read;
    return true;
}

class FlagKind final : public PlainKind<bool> {
    void readValue(bool& value, const Json& data, ReadContext& context) const override {
        if (!readFlag(data, value)) reportWrong(context, "true or false", data);
    }
    void writeValue(const bool& value, JsonWriter& writer) const override { writer.flag(value); }
};

template <class Real>
class RealKind final : public PlainKind<Real> {
    void readValue(Real& value, const Json& data, ReadContext& context) const override {
        double number = 0;
        if (!readNumber(data, number)) return reportWrong(context, "a number", data);
        value = static_cast<Real>(number);
    }
    void writeValue(const Real& value, JsonWriter& writer) const override { writer.number(value); }
};

template <class Integer>
class IntegerKind final : public PlainKind<Integer> {
    void readValue(Integer& value, const Json& data, ReadContext& context) const override {
        double number = 0;
        if (!readNumber(data, number)) return reportWrong(context, "a whole number", data);
        // The double above shows whether there is a number at all. The value itself comes from
        // `integer()`, because a double can't tell neighbouring whole numbers above 2^53 apart.
        const std::int64_t whole = data.integer();
        if constexpr (std::is_same_v<Integer, std::uint64_t>) {
            // This type reaches beyond the signed `whole`. From 2^64 on the field gets the largest
            // value, as casting such a double would be undefined. With `whole` at INT64_MAX the
            // double is cast, which turns 1e19 into 10000000000000000000. Otherwise `whole` is
            // used, and a negative one becomes 0.
            value = number >= 18446744073709551616.0 ? UINT64_MAX
                    : whole == INT64_MAX             ? static_cast<Integer>(number)
                                                     : static_cast<Integer>(std::max<std::int64_t>(whole, 0));
        } else {
            // A number out of range goes to the nearer end without a report: for std::uint8_t, 300
            // gives 255 and -5 gives 0. Clamping in 64 bits comes before the cast, which would
            // wrap 300 to 44.
            value = static_cast<Integer>(std::clamp<std::int64_t>(whole, std::numeric_limits<Integer>::min(),
                                                                  std::numeric_limits<Integer>::max()));
        }
    }
    void writeValue(const Integer& value, JsonWriter& writer) const override {
        if constexpr (std::is_signed_v<Integer>) {
            writer.integer(value);
        } else {
            // The signed call would show values above INT64_MAX as negative.
            writer.unsignedInteger(value);
        }
    }
};

class TextKind final : public PlainKind<std::string> {
    void readValue(std::string& value, const Json& data, ReadContext& context) const override {
        // Null empties the text without a report. A number isn't turned into text: it is refused
        // and the old text stays.
        if (data.isNull()) {
            value.clear();
        } else if (const std::string* text = data.textIf()) {
            value = *text;
        } else {
            reportWrong(context, "a text", data);
        }
    }
    void writeValue(const std::string& value, JsonWriter& writer) const override { writer.text(value); }
    // Reached from HolderKind::write, for a holder of a text that holds none. In the Simple style
    // a missing text therefore looks the same as an empty one.
    void writeMissing(JsonWriter& writer, RecordStyle style) const override {
        style == RecordStyle::Simple ? writer.text({}) : writer.null();
    }
};

// std::vector<bool> packs its elements, so none has an address of its own, and ListKind, which
// reads into a pointer to each element, can't serve it.
class FlagListKind final : public PlainKind<std::vector<bool>> {
    void readValue(std::vector<bool>& value, const Json& data, ReadContext& context) const override {
        if (!data.isArray() && !data.isNull()) return reportWrong(context, "an array", data);
        value.clear();
        for (const Json& element : data.elements()) {
            // Nulls are dropped as in ListKind: [true, null, false] gives two flags. An element of
            // another kind isn't reported and counts as what `flag()` gives for it.
            if (!element.isNull()) value.push_back(element.flag());
        }
    }
    void writeValue(const std::vector<bool>& value, JsonWriter& writer) const override {
        writer.beginArray();
        for (const bool flag : value) writer.flag(flag);
        writer.endArray();
    }
};

class DataKind final : public PlainKind<Json> {
    void readValue(Json& value, const Json& data, ReadContext&) const override { value = data; }
    void writeValue(const Json& value, JsonWriter& writer) const override { value.write(writer); }
    // Makes ListKind keep null elements in a list of Json. In an optional Json, null still empties
    // the holder, because HolderKind looks for null before it asks this kind.
    bool holdsNull() const override { return true; }
};

template <class Time>
class TicksKind final : public PlainKind<Time> {
    void readValue(Time& value, const Json& data, ReadContext& context) const override {
        double number = 0;
        if (!readNumber(data, number)) return reportWrong(context, "a number of ticks", data);
        // Taken from `integer()` and not from the double, in which counts above 2^53 would lose
        // their last digits.
        value = Time(data.integer());
    }
    void writeValue(const Time& value, JsonWriter& writer) const override { writer.integer(value.ticks()); }
};

// A struct of a few floats, read from an object with their names or from an array in their order.
template <class T>
class FloatsKind : public PlainKind<T> {
public:
    // There must be one name for each float of T, in the order of its members, since the names set
    // how many floats are read and written. The views must outlive the kind, as string literals
    // do.
    explicit FloatsKind(std::vector<std::string_view> names) : names_(std::move(names)) {}

protected:
    void readValue(T& value, const Json& data, ReadContext& context) const override {
        static_assert(std::is_trivially_copyable_v<T> && sizeof(T) % sizeof(float) == 0);
        float numbers[sizeof(T) / sizeof(float)];
        // Starts from the present value, so what the data leaves out stays: {"y": 5} over (1, 2)
        // gives (1, 5), and so does [null, 5].
        std::memcpy(numbers, &value, sizeof value);
        // A shorter array is accepted and sets the first members; a longer one is refused.
        bool fits = data.isObject() || (data.isArray() && data.size() <= names_.size());
        for (std::size_t i = 0; fits && i < names_.size(); ++i) {
            const Json& item = data.isArray() ? data[i] : data[names_[i]];
            double number = numbers[i];
            fits = item.isNull() || readNumber(item, number);
            numbers[i] = static_cast<float>(number);
        }
        if (!fits) return reportWrong(context, std::to_string(names_.size()) + " numbers", data);
        // Written back in one go after every item has passed, so one wrong item can't leave the
        // value half changed.
        std::memcpy(static_cast<void*>(&value), numbers, sizeof value);
    }
    void writeValue(const T& value, JsonWriter& writer) const override {
        float numbers[sizeof(T) / sizeof(float)];
        std::memcpy(numbers, &value, sizeof value);
        writer.beginObject();
        for (std::size_t i = 0; i < names_.size(); ++i) {
            writer.name(names_[i]);
            writer.number(numbers[i]);
        }
        writer.endObject();
    }

private:
    std::vector<std::string_view> names_;
};

class ColorKind final : public FloatsKind<Color> {
public:
    ColorKind() : FloatsKind({"r", "g", "b", "a"}) {}

private:
    void readValue(Color& value, const Json& data, ReadContext& context) const override {
        const std::string* text = data.textIf();
        if (!text) {
            // Red, green and blue start from the present colour but alpha from 1, so {"r": 0.5}
            // keeps g and b and makes the colour opaque.
            Color read = value.withAlpha(1);
            FloatsKind::readValue(read, data, context);
            // A null or a number has been reported by now; without this check it would still set
            // alpha to 1.
            if (data.isObject() || data.isArray()) value = read;
            return;
        }
        const std::optional<Color> color = parseColor(*text);
        if (!color) return reportWrong(context, "a colour", data);
        value = *color;
    }
};

// Made at the first call, once for each Kind, and kept until the program ends, so a caller may
// store the reference, as EnumKind does.
template <class Kind>
const FieldKind& only() {
    static const Kind kind;
    return kind;
}

}  // namespace

const FieldKind& fieldKind(FieldType<bool>) {
    return only<FlagKind>();
}
const FieldKind& fieldKind(FieldType<float>) {
    return only<RealKind<float>>();
}
const FieldKind& fieldKind(FieldType<double>) {
    return only<RealKind<double>>();
}
const FieldKind& fieldKind(FieldType<std::string>) {
    return only<TextKind>();
}
const FieldKind& fieldKind(FieldType<std::vector<bool>>) {
    return only<FlagListKind>();
}
const FieldKind& fieldKind(FieldType<Json>) {
    return only<DataKind>();
}
const FieldKind& fieldKind(FieldType<DateTime>) {
    return only<TicksKind<DateTime>>();
}
const FieldKind& fieldKind(FieldType<TimeSpan>) {
    return only<TicksKind<TimeSpan>>();
}
const FieldKind& fieldKind(FieldType<Color>) {
    return only<ColorKind>();
}

// Has a static of its own because `only` can't pass names to a constructor.
const FieldKind& fieldKind(FieldType<Vec2>) {
    static const FloatsKind<Vec2> kind({"x", "y"});
    return kind;
}
const FieldKind& fieldKind(FieldType<Vec3>) {
    static const FloatsKind<Vec3> kind({"x", "y", "z"});
    return kind;
}
const FieldKind& fieldKind(FieldType<Rect>) {
    static const FloatsKind<Rect> kind({"x", "y", "width", "height"});
    return kind;
}

// Goes by size and sign, so distinct types of the same shape share one kind. Any size other than
// 1, 2 or 4 bytes is treated as 8.
const FieldKind& integerKind(std::size_t bytes, bool isSigned) {
    switch (bytes) {
        case 1:
            return isSigned ? only<IntegerKind<std::int8_t>>() : only<IntegerKind<std::uint8_t>>();
        case 2:
            return isSigned ? only<IntegerKind<std::int16_t>>() : only<IntegerKind<std::uint16_t>>();
        case 4:
            return isSigned ? only<IntegerKind<std::int32_t>>() : only<IntegerKind<std::uint32_t>>();
        default:
            return isSigned ? only<IntegerKind<std::int64_t>>() : only<IntegerKind<std::uint64_t>>();
    }
}

void EnumKind::read(void* field, const Json& data, ReadContext& context) const {
    const std::string* text = data.textIf();
    // Without names to look it up in, a text goes to the number kind too, where "3" still counts
    // as 3.
    if (!text || !info_) return number_.read(field, data, context);
    const std::optional<std::int64_t> value = info_().parse(*text, true);
    if (!value) return reportWrong(context, "a member of " + std::string(info_().name()), data);
    // The number found goes through the number kind once more, because that one knows the width of
    // the field.
    number_.read(field, Json(static_cast<long long>(*value)), context);
}

void EnumKind::write(const void* field, JsonWriter& writer, RecordStyle style) const {
    number_.write(field, writer, style);
}

void EnumKind::copy(const void* from, void* to, CopyContext& context) const {
    number_.copy(from, to, context);
}

void ListKind::read(void* field, const Json& data, ReadContext& context) const {
    // Refused data returns before the list is cleared and so leaves it untouched; null passes and
    // empties it.
    if (!data.isArray() && !data.isNull()) return reportWrong(context, "an array", data);
    const FieldKind& element = element_();
    list_.clear(field);
    for (std::size_t i = 0; i < data.size(); ++i) {
        // Skipped before `add`, so no default element takes its place: [1, null, 2] gives two
        // numbers.
        if (data[i].isNull() && !element.holdsNull()) continue;
        // Counts places in the data, not in the list, so that a report after a skipped null still
        // names the right element.
        const ReadContext::Step step(context, i);
        element.read(list_.add(field), data[i], context);
    }
}

void ListKind::write(const void* field, JsonWriter& writer, RecordStyle style) const {
    writer.beginArray();
    for (std::size_t i = 0; i < list_.size(field); ++i) element_().write(list_.at(field, i), writer, style);
    writer.endArray();
}

void ListKind::copy(const void* from, void* to, CopyContext& context) const {
    // Clearing the target would empty the source as well.
    if (from == to) return;
    list_.clear(to);
    for (std::size_t i = 0; i < list_.size(from); ++i) {
        element_().copy(list_.at(from, i), list_.add(to), context);
    }
}

void HolderKind::read(void* field, const Json& data, ReadContext& context) const {
    if (data.isNull()) return holder_.reset(field);
    const void* value = holder_.get(field);
    // A present value is read into where it stands, so a record in it keeps the members that the
    // data leaves out. A missing one is made first.
    value_().read(value ? const_cast<void*>(value) : holder_.make(field), data, context);
}

void HolderKind::write(const void* field, JsonWriter& writer, RecordStyle style) const {
    const void* value = holder_.get(field);
    value ? value_().write(value, writer, style) : value_().writeMissing(writer, style);
}

void HolderKind::copy(const void* from, void* to, CopyContext& context) const {
    // Here `make` would throw away the very value that is to be copied.
    if (from == to) return;
    const void* value = holder_.get(from);
    // The target gets a fresh value each time, so an owning pointer ends up with an object of its
    // own and doesn't share that of the source.
    value ? value_().copy(value, holder_.make(to), context) : holder_.reset(to);
}

void RecordKind::read(void* field, const Json& data, ReadContext& context) const {
    // Unlike in a holder, there is no missing state to go to, so null changes nothing and isn't
    // reported.
    if (data.isNull()) return;
    if (!data.isObject()) return reportWrong(context, "an object", data);
    readFields(type_(), object_(field), data, context);
}

void RecordKind::write(const void* field, JsonWriter& writer, RecordStyle style) const {
    writer.beginObject();
    writeFields(type_(), object_(const_cast<void*>(field)), writer, style);
    writer.endObject();
}

void RecordKind::copy(const void* from, void* to, CopyContext& context) const {
    copyFields(type_(), object_(const_cast<void*>(from)), object_(to), context);
}

void FieldKind::writeMissing(JsonWriter& writer, RecordStyle) const {
    writer.null();
}

void ReadContext::misfit(const std::string& place, const std::string& problem) {
    // Gives for instance "words[3].text: expected a text, found 5". At the root the path is empty
    // and the colon is left out.
    logWarning(place.empty() ? problem : place + ": " + problem);
}

std::string ReadContext::path() const {
    std::string path;
    // The chain runs from the innermost step outwards, so each part goes in front: ".text", then
    // "[3].text", then "words[3].text".
    for (const Step* step = last_; step; step = step->outer_) {
        // A step by index was made with an empty view, whose data is null; that tells it from a
        // step by name.
        if (step->name_.data()) {
            path.insert(0, std::string(step->outer_ ? "." : "") + std::string(step->name_));
        } else {
            path.insert(0, "[" + std::to_string(step->index_) + "]");
        }
    }
    return path;
}

void readFields(const TypeInfo& type, void* object, const Json& members, ReadContext& context) {
    for (const Json::Member& member : members.members()) {
        if (type.findField(member.first)) continue;
        const ReadContext::Step step(context, member.first);
        context.unknownMember(context.path());
    }
    // Walks the bases itself instead of calling readFields for them, which would check the members
    // against the base's table alone and tell those of the derived type as unknown.
    const auto readOwn = [&](const auto& self, const TypeInfo& part) -> void {
        if (part.base()) self(self, *part.base());
        for (const FieldInfo& field : part.fields()) {
            const Json* data = members.find(field.name);
            // An absent member leaves the field alone, while a null goes to the kind, which
            // decides what it means.
            if (!data) continue;
            const ReadContext::Step step(context, field.name);
            field.kind->read(field.address(object), *data, context);
        }
    };
    readOwn(readOwn, type);
}

// The caller opens and closes the object around this, as RecordKind::write does. Base fields thus
// land in the same flat object, ahead of the type's own.
void writeFields(const TypeInfo& type, const void* object, JsonWriter& writer, RecordStyle style) {
    if (type.base()) writeFields(*type.base(), object, writer, style);
    for (const FieldInfo& field : type.fields()) {
        writer.name(field.name);
        field.kind->write(field.address(const_cast<void*>(object)), writer, style);
    }
}

// One object pointer serves the tables of the type and of its bases. Members that no table names
// aren't copied.
void copyFields(const TypeInfo& type, const void* from, void* to, CopyContext& context) {
    if (type.base()) copyFields(*type.base(), from, to, context);
    for (const FieldInfo& field : type.fields()) {
        field.kind->copy(field.address(const_cast<void*>(from)), field.address(to), context);
    }
}

// Converts by way of Json, so the number follows the same rule as one read from data. `lowest`
// must not exceed `highest`, as std::clamp requires.
std::int64_t TypeBuilder::wholeNumber(double number, std::int64_t lowest, std::int64_t highest) {
    return std::clamp(Json(number).integer(), lowest, highest);
}

}  // namespace engine
