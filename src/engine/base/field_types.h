/*
 * Chooses, at compile time, the object that reads, writes and copies a field of a given type.
 * Overloads of `fieldKind` cover plain values, and templates build kinds for enums, vectors,
 * holders and records out of `kindOf` for the inner type. The classes behind them are no
 * templates: they see a field as an untyped address and reach it through small function pointers
 * made where the type is known. Each kind is a static that lives until the program ends, so
 * references to it can be kept.
 */
#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/base/enum.h"
#include "engine/base/field_kind.h"

// The kinds of the ordinary field types. Each template keeps only what needs the type: a few small functions.

namespace engine {

// Names are enough here: FieldType is an empty tag that never needs the complete type, so their
// headers stay out.
class DateTime;
class TimeSpan;
struct Vec2;
struct Vec3;
struct Rect;
struct Color;

const FieldKind& fieldKind(FieldType<bool>);
const FieldKind& fieldKind(FieldType<float>);
const FieldKind& fieldKind(FieldType<double>);
const FieldKind& fieldKind(FieldType<std::string>);
const FieldKind& fieldKind(FieldType<std::vector<bool>>);
// Any data, kept as it is.
const FieldKind& fieldKind(FieldType<Json>);
// Ticks.
const FieldKind& fieldKind(FieldType<DateTime>);
const FieldKind& fieldKind(FieldType<TimeSpan>);
// {"x": 1, "y": 2} or [1, 2]; a rectangle has x, y, width, height.
const FieldKind& fieldKind(FieldType<Vec2>);
const FieldKind& fieldKind(FieldType<Vec3>);
const FieldKind& fieldKind(FieldType<Rect>);
// {"r": 1, "g": 1, "b": 1, "a": 1}, [1, 1, 1, 1] or a text as `parseColor` reads it; alpha is 1 when left
// out.
const FieldKind& fieldKind(FieldType<Color>);

// Gives the shared kind for whole numbers of this size; enums use it too, with the size and sign
// of their underlying type.
const FieldKind& integerKind(std::size_t bytes, bool isSigned);

// Written as a number; read from a number or from a member's name in any case.
class EnumKind final : public FieldKind {
public:
    EnumKind(std::size_t bytes, bool isSigned, const EnumInfo& (*info)())
        : number_(integerKind(bytes, isSigned)), info_(info) {}
    void read(void* field, const Json& data, ReadContext& context) const override;
    void write(const void* field, JsonWriter& writer, RecordStyle style) const override;
    void copy(const void* from, void* to, CopyContext& context) const override;

private:
    // Does the storing, writing and copying; names matter only while reading.
    const FieldKind& number_;
    const EnumInfo& (*info_)();  // none: numbers only
};

// An array. Data replaces all elements; null elements are skipped unless the element can hold null.
class ListKind final : public FieldKind {
public:
    // What the kind expects: `at` gets an index below `size`, and `add` appends a default element
    // and returns its address. With a vector the next `add` may move the elements, so the address
    // is used at once and not kept.
    struct Operations {
        std::size_t (*size)(const void* list);
        const void* (*at)(const void* list, std::size_t index);
        void* (*add)(void* list);
        void (*clear)(void* list);
    };
    ListKind(const FieldKind& (*element)(), Operations list) : element_(element), list_(list) {}
    void read(void* field, const Json& data, ReadContext& context) const override;
    void write(const void* field, JsonWriter& writer, RecordStyle style) const override;
    void copy(const void* from, void* to, CopyContext& context) const override;

private:
    // A function and not a reference, called when an element is handled. Making the list's kind
    // thus doesn't need that of the element, and a record can contain a list of its own type.
    const FieldKind& (*element_)();
    Operations list_;
};

// A value that can be missing: std::optional, and owning pointers to records. Null makes it missing.
class HolderKind final : public FieldKind {
public:
    struct Operations {
        const void* (*get)(const void* holder);  // none when missing
        // Replaces whatever is held by a fresh default value and returns its address, so reading
        // calls it only when `get` gives none.
        void* (*make)(void* holder);
        void (*reset)(void* holder);
    };
    HolderKind(const FieldKind& (*value)(), Operations holder) : value_(value), holder_(holder) {}
    void read(void* field, const Json& data, ReadContext& context) const override;
    void write(const void* field, JsonWriter& writer, RecordStyle style) const override;
    void copy(const void* from, void* to, CopyContext& context) const override;
    bool holdsNull() const override { return true; }

private:
    const FieldKind& (*value_)();
    Operations holder_;
};

// A record inside a record: data overlays it.
class RecordKind final : public FieldKind {
public:
    RecordKind(const TypeInfo& (*type)(), void* (*object)(void* field)) : type_(type), object_(object) {}
    void read(void* field, const Json& data, ReadContext& context) const override;
    void write(const void* field, JsonWriter& writer, RecordStyle style) const override;
    void copy(const void* from, void* to, CopyContext& context) const override;

private:
    const TypeInfo& (*type_)();
    // Turns the field's address into the pointer from which the table's field addresses are
    // reckoned.
    void* (*object_)(void* field);
};

// Gives every type a plain function that ListKind and HolderKind can store. The overload is looked
// up through the argument, in `engine` and in the namespace of T, so it may be declared after this
// header.
template <class T>
const FieldKind& kindOf() {
    return fieldKind(FieldType<T>());
}

// bool is integral too, but its overload is no template and therefore wins.
template <std::integral T>
const FieldKind& fieldKind(FieldType<T>) {
    return integerKind(sizeof(T), std::is_signed_v<T>);
}

template <class T>
requires std::is_enum_v<T>
const FieldKind& fieldKind(FieldType<T>) {
    const EnumInfo& (*info)() = nullptr;
    // Without names `info` stays null and EnumKind takes numbers alone. The T{} picks the overload
    // of `enumInfo` by its type.
    if constexpr (NamedEnum<T>) info = []() -> const EnumInfo& { return enumInfo(T{}); };
    static const EnumKind kind(sizeof(T), std::is_signed_v<std::underlying_type_t<T>>, info);
    return kind;
}

// Elements must be default constructible, for `add`, and have addresses. std::vector<bool> goes to
// its own overload, which is preferred as no template.
template <class T>
const FieldKind& fieldKind(FieldType<std::vector<T>>) {
    using List = std::vector<T>;
    static const ListKind kind(kindOf<T>,
                               {[](const void* list) { return static_cast<const List*>(list)->size(); },
                                [](const void* list, std::size_t index) -> const void* {
                                    return &(*static_cast<const List*>(list))[index];
                                },
                                [](void* list) -> void* { return &static_cast<List*>(list)->emplace_back(); },
                                [](void* list) { static_cast<List*>(list)->clear(); }});
    return kind;
}

template <class Holder, class T>
const FieldKind& holderKind() {
    static const HolderKind kind(kindOf<T>, {[](const void* holder) -> const void* {
                                                 const Holder& held = *static_cast<const Holder*>(holder);
                                                 return held ? &*held : nullptr;
                                             },
                                             [](void* holder) -> void* {
                                                 Holder& held = *static_cast<Holder*>(holder);
                                                 // std::optional has `emplace` and builds the value
                                                 // in itself; the smart pointers have none and get a
                                                 // new object, which they own from then on.
                                                 if constexpr (requires { held.emplace(); }) {
                                                     return &held.emplace();
                                                 } else {
                                                     held = Holder(new T());
                                                     return held.get();
                                                 }
                                             },
                                             [](void* holder) { static_cast<Holder*>(holder)->reset(); }});
    return kind;
}
template <class T>
const FieldKind& fieldKind(FieldType<std::optional<T>>) {
    return holderKind<std::optional<T>, T>();
}
template <class T>
const FieldKind& fieldKind(FieldType<std::unique_ptr<T>>) {
    return holderKind<std::unique_ptr<T>, T>();
}
template <class T>
const FieldKind& fieldKind(FieldType<std::shared_ptr<T>>) {
    // A pointer to const still needs an object that can be filled, so both the new object and its
    // kind are those of the type without const.
    return holderKind<std::shared_ptr<T>, std::remove_const_t<T>>();
}

// Takes the types that have a `staticType`, which supplies the table of fields.
template <class T>
requires requires {
    T::staticType();
}
const FieldKind& fieldKind(FieldType<T>) {
    static const RecordKind kind(
        T::staticType, [](void* field) -> void* { return DescribedObject::of(*static_cast<T*>(field)); });
    return kind;
}

}  // namespace engine
