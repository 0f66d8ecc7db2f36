/*
 * Turns a class's description into its TypeInfo. ENGINE_DESCRIBE defines staticType(), whose first
 * call runs TypeBuilder::build; that fills in name, base and maker and then hands the builder to
 * describe(), where the macros add fields, operations and marks. Members are template arguments
 * rather than captured values, so each lambda becomes a plain function pointer. Names are kept as
 * views, so they must outlive the table, as string literals do.
 */
#pragma once

#include <cstdint>
#include <type_traits>
#include <utility>

#include "engine/base/field_types.h"

// Fills the tables of type facts; see type_info.h for an example. Only the source file that describes a type
// includes this.

namespace engine {

class TypeBuilder {
public:
    template <class Class>
    static TypeInfo build(std::string_view name, void (*describe)(TypeBuilder&)) {
        TypeBuilder builder;
        // Cuts off namespaces: "engine::Wheel" becomes "Wheel". Without a colon, rfind gives npos,
        // and npos + 1 is 0, so the whole name stays.
        builder.info_.name_ = name.substr(name.rfind(':') + 1);
        if constexpr (!std::is_void_v<typename Class::DescribedBase>) {
            // Asking for the base's table builds it first if need be. Its address stays valid,
            // because the table is a static.
            builder.info_.base_ = &Class::DescribedBase::staticType();
        }
        // An abstract class doesn't count as default constructible, nor does one whose default
        // constructor is private; for these make_ stays null.
        if constexpr (std::is_base_of_v<Object, Class> && std::is_default_constructible_v<Class>) {
            builder.info_.make_ = []() -> std::unique_ptr<Object> { return std::make_unique<Class>(); };
        }
        describe(builder);
        // A member isn't moved on return by itself; without std::move the whole table would be
        // copied.
        return std::move(builder.info_);
    }

    template <class Class, auto member>
    void field(std::string_view name, bool isOptional = false) {
        using Type = std::remove_cvref_t<decltype(std::declval<Class&>().*member)>;
        // The lambda gets the address of the outermost described base, which as() turns back into
        // a Class before the member is taken. Fields keep the order in which describe() names
        // them.
        info_.fields_.push_back(
            {name, [](void* object) -> void* { return &(DescribedObject::as<Class>(object)->*member); },
             &kindOf<Type>(), isOptional});
    }

    // The parameter's type picks one of three call forms, and the lambda ignores the argument that
    // it doesn't need. A result is thrown away. Methods with more than one parameter match no
    // argumentOf and don't compile.
    template <class Class, auto method>
    void operation(std::string_view name) {
        using Argument = decltype(argumentOf(method));
        if constexpr (std::is_void_v<Argument>) {
            info_.operations_.push_back(
                {name, OperationInfo::Argument::None, [](void* object, double, const std::string&) {
                     (void)(DescribedObject::as<Class>(object)->*method)();
                 }});
        } else if constexpr (std::is_arithmetic_v<Argument> || std::is_enum_v<Argument>) {
            info_.operations_.push_back(
                {name, OperationInfo::Argument::Number, [](void* object, double number, const std::string&) {
                     (void)(DescribedObject::as<Class>(object)->*method)(numberAs<Argument>(number));
                 }});
        } else {
            info_.operations_.push_back(
                {name, OperationInfo::Argument::Text, [](void* object, double, const std::string& text) {
                     (void)(DescribedObject::as<Class>(object)->*method)(Argument(text));
                 }});
        }
    }

    void mark(std::string_view name, std::string_view value) { info_.marks_.emplace_back(name, value); }

private:
    // These overloads are only named inside decltype, to read the parameter's type from the method
    // pointer, so they need no body.
    template <class Class, class Result>
    static void argumentOf(Result (Class::*)());
    template <class Class, class Result>
    static void argumentOf(Result (Class::*)() const);
    template <class Class, class Result, class Argument>
    static std::remove_cvref_t<Argument> argumentOf(Result (Class::*)(Argument));
    template <class Class, class Result, class Argument>
    static std::remove_cvref_t<Argument> argumentOf(Result (Class::*)(Argument) const);

    // Stops at the ends of the range.
    static std::int64_t wholeNumber(double number, std::int64_t lowest, std::int64_t highest);

    template <class Number>
    static Number numberAs(double number) {
        // bool has to come before the general case, since it is an integer type too: 0.5 gives
        // true here, where a whole number would have lost the fraction.
        if constexpr (std::is_same_v<Number, bool>) {
            return number != 0;
        } else if constexpr (std::is_floating_point_v<Number>) {
            return static_cast<Number>(number);
        } else if constexpr (std::is_enum_v<Number>) {
            // An enum is limited by the range of its underlying type, not by its enumerators, so
            // the result may be a value without a name.
            return static_cast<Number>(numberAs<std::underlying_type_t<Number>>(number));
        } else {
            // Limits travel as int64, so the maximum of a 64-bit unsigned type is lowered to
            // INT64_MAX. For an 8-bit unsigned type they are 0 and 255.
            constexpr std::uint64_t highest = static_cast<std::uint64_t>(std::numeric_limits<Number>::max());
            return static_cast<Number>(
                wholeNumber(number, static_cast<std::int64_t>(std::numeric_limits<Number>::min()),
                            highest > INT64_MAX ? INT64_MAX : static_cast<std::int64_t>(highest)));
        }
    }

    TypeInfo info_;
};

}  // namespace engine

// The static local is built once, even if several threads ask at the same time, and its address
// then serves as the type's identity. The macro ends with the head of describe(), so the braces
// that follow its use are that function's body.
#define ENGINE_DESCRIBE(Class)                                             \
    const ::engine::TypeInfo& Class::staticType() {                        \
        static const ::engine::TypeInfo info =                             \
            ::engine::TypeBuilder::build<Class>(#Class, &Class::describe); \
        return info;                                                       \
    }                                                                      \
    void Class::describe([[maybe_unused]] ::engine::TypeBuilder& description)

// These work only inside the body of describe(), where `description` and the class's `Self` are in
// scope. The AS forms give a member another name in the table.
#define FIELD_AS(member, key) description.field<Self, &Self::member>(key)
#define FIELD(member) FIELD_AS(member, #member)
#define OPTIONAL_AS(member, key) description.field<Self, &Self::member>(key, true)
#define OPTIONAL(member) OPTIONAL_AS(member, #member)
#define OPERATION(member) description.operation<Self, &Self::member>(#member)
#define MARK(name, value) description.mark(name, value)
