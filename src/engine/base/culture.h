#pragma once

#include <array>
#include <compare>
#include <string>
#include <string_view>

namespace engine {

// How a language writes numbers. Separators stand between groups of digits, counted from the point.
struct NumberMarks {
    std::string point = ".", separator = ",", minus = "-";
    int firstGroup = 3, otherGroups = 3;
};

// The words of dates. Some languages write a month differently when the day stands with it.
struct DateNames {
    std::array<std::string, 12> months, monthsWithDay, shortMonths;
    std::array<std::string, 7> days, shortDays;  // Sunday first
    std::string am, pm;
    std::string separator;  // in a date made of numbers
};

// A language with its rules: how it writes, compares and changes letter case. There is one object for each name, so
// cultures are compared by identity and kept as plain references.
class Culture {
public:
    // By name, such as "en", "pt-BR" or "zh-Hant". An error of the kind Argument when no language has it.
    static const Culture& get(std::string_view name);
    static const Culture& invariant();
    // The one that shown texts follow. Main thread only.
    static const Culture& current();
    static void setCurrent(const Culture& culture);

    Culture(const Culture&) = delete;
    const std::string& name() const { return name_; }  // as it was asked for; empty: invariant
    const std::string& twoLetterCode() const { return twoLetterCode_; }  // "iv": invariant
    bool isRightToLeft() const { return isRightToLeft_; }
    bool operator==(const Culture& other) const { return this == &other; }

    const NumberMarks& numberMarks() const;
    const DateNames& dateNames() const;

    // As a reader of the language would, whatever the letter case.
    std::strong_ordering compareIgnoreCase(std::string_view a, std::string_view b) const;
    bool equalsIgnoreCase(std::string_view a, std::string_view b) const {
        return compareIgnoreCase(a, b) == 0;
    }
    // Equal exactly for texts that are equal above, so it serves as a map's key. Not for display.
    std::string sortKey(std::string_view text) const;
    std::string toUpper(std::string_view text) const;
    std::string toLower(std::string_view text) const;

private:
    struct Rules;
    explicit Culture(std::string name);

    std::string name_, twoLetterCode_;
    bool isRightToLeft_ = false;
    const Rules* rules_;
};

}  // namespace engine
