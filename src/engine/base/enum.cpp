/*
 * Builds the table of an enum's names and values from the text of its declaration, then looks
 * members up in it. The constructor pairs each entry of the text with the EnumValue at the same
 * position and sorts the results by value, and the lookups depend on that order.
 */
#include "engine/base/enum.h"

#include <algorithm>

#include "engine/base/text.h"

namespace engine {
// The name is kept as a view, so its text must outlive this object; the list and the values are
// needed only during the call.
EnumInfo::EnumInfo(std::string_view name, std::string_view list, const detail::EnumValue* values,
                   std::size_t count)
    : name_(name) {
    std::vector<std::int64_t> declared;
    int depth = 0;
    std::size_t start = 0;
    members_.reserve(count);
    for (std::size_t i = 0; i <= list.size() && members_.size() < count; ++i) {
        // A comma is imagined after the end, so that the last entry closes like the others.
        const char c = i < list.size() ? list[i] : ',';
        if (c == '(' || c == '{') ++depth;
        if (c == ')' || c == '}') --depth;
        // Commas inside brackets belong to an expression, as in A = f(1, 2).
        if (c != ',' || (depth > 0 && i < list.size())) continue;
        const std::string_view entry = list.substr(start, i - start);
        const detail::EnumValue& source = values[declared.size()];
        // For None = -1, Waiting, Paid = 5 this gives -1, 0 and 5. SameAs counts backwards: a
        // third member that copies the second has 1 there and reads declared[2 - 1].
        const std::int64_t value = source.source == source.Given    ? source.value
                                   : source.source == source.SameAs ? declared[declared.size() - source.value]
                                   : declared.empty()               ? 0
                                                                    : declared.back() + 1;
        // members_ is sorted, so the declared order needs a list of its own.
        declared.push_back(value);
        const auto place =
            std::upper_bound(members_.begin(), members_.end(), value,
                             [](std::int64_t v, const Member& member) { return v < member.value; });
        members_.insert(place, {std::string(trim(entry.substr(0, entry.find('=')))), value});
        start = i + 1;
    }
}

const EnumInfo::Member* EnumInfo::find(std::int64_t value) const {
    // Finds the first of equal values, so a number with two names gets the one declared first.
    const auto found =
        std::lower_bound(members_.begin(), members_.end(), value,
                         [](const Member& member, std::int64_t v) { return member.value < v; });
    return found != members_.end() && found->value == value ? &*found : nullptr;
}

const EnumInfo::Member* EnumInfo::find(std::string_view name, bool ignoreCase) const {
    for (const Member& member : members_) {
        if (ignoreCase ? equalsIgnoreCase(member.name, name) : member.name == name) return &member;
    }
    return nullptr;
}

std::string EnumInfo::text(std::int64_t value) const {
    const Member* member = find(value);
    return member ? member->name : std::to_string(value);
}

std::optional<std::int64_t> EnumInfo::parse(std::string_view text, bool ignoreCase) const {
    text = trim(text);
    const Member* member = find(text, ignoreCase);
    // Names come first. A number is returned even if no member has it; isMember can tell.
    return member ? std::optional(member->value) : parseInt64(text);
}

}  // namespace engine
