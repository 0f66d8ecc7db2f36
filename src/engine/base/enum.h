#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/error.h"

// An enum whose members are known by name while the program runs. One list makes both:
//
//     ENGINE_ENUM(PayoutState, int, None = -1, Waiting, Paid = 5)
//
//     enumName(PayoutState::Paid)                     "Paid"
//     parseEnum<PayoutState>("waiting", anyCase)      PayoutState::Waiting
//
// Inside a class write ENGINE_MEMBER_ENUM. No comma after the last member.

namespace engine {

namespace detail {
struct EnumValue;
}

class EnumInfo {
public:
    struct Member {
        std::string name;
        std::int64_t value;
    };

    // As the macros hand them over: the list as text, and what it says of each value.
    EnumInfo(std::string_view name, std::string_view list, const detail::EnumValue* values,
             std::size_t count);

    std::string_view name() const { return name_; }
    // In the order of their values; where two are equal, in declared order.
    const std::vector<Member>& members() const { return members_; }
    const Member* find(std::int64_t value) const;
    const Member* find(std::string_view name, bool ignoreCase = false) const;
    // The member's name, or the number when it isn't one.
    std::string text(std::int64_t value) const;
    // A member's name or any whole number; blanks around it don't count.
    std::optional<std::int64_t> parse(std::string_view text, bool ignoreCase = false) const;

private:
    std::string_view name_;
    std::vector<Member> members_;
};

enum class LetterCase { Exact, Any };
inline constexpr LetterCase exactCase = LetterCase::Exact, anyCase = LetterCase::Any;

template <class Enum>
concept NamedEnum = requires(Enum value) {
    { enumInfo(value) } -> std::same_as<const EnumInfo&>;
};

template <NamedEnum Enum>
std::string enumName(Enum value) {
    return enumInfo(value).text(static_cast<std::int64_t>(value));
}
template <NamedEnum Enum>
bool isMember(Enum value) {
    return enumInfo(value).find(static_cast<std::int64_t>(value)) != nullptr;
}
template <NamedEnum Enum>
std::optional<Enum> parseEnum(std::string_view text, LetterCase letters = exactCase) {
    const std::optional<std::int64_t> value = enumInfo(Enum{}).parse(text, letters == anyCase);
    return value ? std::optional(static_cast<Enum>(*value)) : std::nullopt;
}
template <NamedEnum Enum>
std::vector<Enum> enumValues() {
    std::vector<Enum> values;
    for (const EnumInfo::Member& member : enumInfo(Enum{}).members()) {
        values.push_back(static_cast<Enum>(member.value));
    }
    return values;
}

namespace detail {

// Stands for one member while the list is read a second time, as the fields of a struct: it knows only how
// the list gave its value. Members in expressions, such as `Both = Left | Right`, need values of their own.
struct EnumValue {
    enum Source : std::int64_t { Next, Given, SameAs };
    std::int64_t source = Next;
    std::int64_t value = 0;  // for SameAs: how many places before this one

    constexpr EnumValue() = default;
    template <class T>
    constexpr EnumValue(T given) : source(Given), value(static_cast<std::int64_t>(given)) {}
    EnumValue(const EnumValue& other) : source(SameAs), value(this - &other) {}
    operator std::int64_t() const {
        if (source != Given)
            throw Error::invalidOperation("An enum's expression uses a member without a value.");
        return value;
    }
};

}  // namespace detail
}  // namespace engine

#define ENGINE_ENUM_OF(Prefix, Enum, Underlying, ...)                                                       \
    enum class Enum : Underlying { __VA_ARGS__ };                                                           \
    Prefix const ::engine::EnumInfo& enumInfo(Enum) {                                                       \
        struct Values {                                                                                     \
            ::engine::detail::EnumValue __VA_ARGS__;                                                        \
        };                                                                                                  \
        static const Values values;                                                                         \
        static const ::engine::EnumInfo info(#Enum, #__VA_ARGS__,                                           \
                                             reinterpret_cast<const ::engine::detail::EnumValue*>(&values), \
                                             sizeof(Values) / sizeof(::engine::detail::EnumValue));         \
        return info;                                                                                        \
    }

#define ENGINE_ENUM(Enum, Underlying, ...) ENGINE_ENUM_OF(inline, Enum, Underlying, __VA_ARGS__)
#define ENGINE_MEMBER_ENUM(Enum, Underlying, ...) ENGINE_ENUM_OF(friend inline, Enum, Underlying, __VA_ARGS__)
