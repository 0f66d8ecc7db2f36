#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/object.h"

// Type facts: one table for each reflected type, written once beside it.
//
//     class Wheel : public Component {            struct ChunkRecord {
//         ENGINE_TYPE(Wheel, Component)               ENGINE_RECORD(ChunkRecord)
//         Ref<Node> _hub, _badge;                     int id = 0;
//         void OnClick();                             std::vector<std::string> words;
//     };                                          };
//
// and in the source file, which includes "engine/base/type_builder.h":
//
//     ENGINE_DESCRIBE(Wheel) {                    ENGINE_DESCRIBE(ChunkRecord) {
//         FIELD(_hub);                                FIELD(id);
//         OPTIONAL(_badge);                           FIELD(words);
//         OPERATION(OnClick);                     }
//     }
//
// The table fills components from scene data, reads and writes JSON records, and names classes in logs, saves
// and analytics. Private fields and operations may stand in it. A link that is a FIELD is there in each component that
// was read from scene data: nobody has to ask. One that is OPTIONAL may lead to nothing. A record with a base names it:
// ENGINE_RECORD_OF(Sub, Base).

namespace engine {

class FieldKind;
class Json;
class TypeBuilder;

// The address by which tables know an object: that of its outermost described base. It is the same for all
// tables of one object, whatever else its class derives from.
class DescribedObject {
public:
    template <class T>
    static void* of(T& object) {
        typename T::Self& own = object;
        if constexpr (std::is_void_v<typename T::DescribedBase>) {
            return &own;
        } else {
            return of(static_cast<typename T::DescribedBase&>(own));
        }
    }
    template <class T>
    static T* as(void* object) {
        if constexpr (std::is_void_v<typename T::DescribedBase>) {
            return static_cast<T*>(object);
        } else {
            return static_cast<T*>(as<typename T::DescribedBase>(object));
        }
    }
};

struct FieldInfo {
    std::string_view name;
    void* (*address)(void* object);
    const FieldKind* kind;
    bool isOptional;  // a link that may lead to nothing
};

// An operation that scene data and clip events may call by name.
struct OperationInfo {
    enum class Argument { None, Number, Text };
    std::string_view name;
    Argument argument;
    void (*call)(void* object, double number, const std::string& text);
};

class TypeInfo {
public:
    std::string_view name() const { return name_; }
    const TypeInfo* base() const { return base_; }
    bool is(const TypeInfo& other) const;  // this type or derived from it

    // Own fields only; base fields are those of `base()`, and come first wherever all are walked.
    const std::vector<FieldInfo>& fields() const { return fields_; }
    const FieldInfo* findField(std::string_view name) const;          // base types included
    const OperationInfo* findOperation(std::string_view name) const;  // base types included
    // Facts that a class states of itself and its subclasses, such as a feature's tag.
    std::optional<std::string_view> mark(std::string_view name) const;

    // None for types that are abstract, aren't an Object or need arguments.
    std::unique_ptr<Object> make() const { return make_ ? make_() : nullptr; }
    bool canMake() const { return make_ != nullptr; }

private:
    friend class TypeBuilder;

    std::string_view name_;
    const TypeInfo* base_ = nullptr;
    std::vector<FieldInfo> fields_;
    std::vector<OperationInfo> operations_;
    std::vector<std::pair<std::string_view, std::string_view>> marks_;
    std::unique_ptr<Object> (*make_)() = nullptr;
};

// The types that scene data and saved records name. Each subsystem adds its own in one function, a line for
// each.
class TypeRegistry {
public:
    // A second type of the same name is an error.
    void add(const TypeInfo& type);
    template <class T>
    void add() {
        add(T::staticType());
    }
    const TypeInfo* find(std::string_view name) const;
    std::vector<const TypeInfo*> derivedFrom(const TypeInfo& base) const;

private:
    std::vector<const TypeInfo*> types_;
    std::unordered_map<std::string_view, const TypeInfo*> byName_;
};

}  // namespace engine

#define ENGINE_TYPE_COMMON(Class, BaseClass)       \
public:                                            \
    static const ::engine::TypeInfo& staticType(); \
                                                   \
private:                                           \
    friend class ::engine::TypeBuilder;            \
    friend class ::engine::DescribedObject;        \
    using Self = Class;                            \
    using DescribedBase = BaseClass;               \
    static void describe(::engine::TypeBuilder& description);

#define ENGINE_TYPE_ROOT(Class)                      \
    ENGINE_TYPE_COMMON(Class, void)                  \
public:                                              \
    virtual const ::engine::TypeInfo& type() const { \
        return Class::staticType();                  \
    }                                                \
                                                     \
private:

#define ENGINE_TYPE(Class, BaseClass)                 \
    ENGINE_TYPE_COMMON(Class, BaseClass)              \
public:                                               \
    const ::engine::TypeInfo& type() const override { \
        return Class::staticType();                   \
    }                                                 \
                                                      \
private:

#define ENGINE_RECORD_OF(Struct, BaseStruct) \
    ENGINE_TYPE_COMMON(Struct, BaseStruct)   \
public:

#define ENGINE_RECORD(Struct) ENGINE_RECORD_OF(Struct, void)
