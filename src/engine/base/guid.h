#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// A number of 128 bits that names something for ever. The default one is all zeros.
class Guid {
public:
    enum class Form {
        Digits,       // 32 digits
        Hyphens,      // 00000000-0000-0000-0000-000000000000
        Braces,       // with hyphens, in { }
        Parentheses,  // with hyphens, in ( )
    };

    Guid() = default;
    // Nobody can foretell it. From any thread.
    static Guid random();
    // Any of the forms, in any letter case, with blanks around it.
    static std::optional<Guid> parse(std::string_view text);
    // By its usual letter: "N", "D", "B" or "P", in any letter case.
    static std::optional<Form> formOf(std::string_view letter);

    // Lower case.
    std::string text(Form form = Form::Digits) const;
    bool operator==(const Guid&) const = default;

private:
    std::array<std::uint8_t, 16> bytes_{};
};

}  // namespace engine
