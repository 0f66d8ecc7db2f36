/*
 * Parses, compares and prints versions made of three numbers, an optional pre-release tag and
 * optional build metadata. TryParse does the reading and answers none for bad numbers; Parse turns
 * that into an error. Comparison and equality leave the metadata out. The numbers are never
 * negative, which the constructor and the parser each ensure on their own.
 */
#include "core/api/sem_version.h"

#include <charconv>

#include "engine/base/error.h"

namespace Kestrova::Versioning {

using engine::Error;
using engine::ErrorKind;

namespace {

std::optional<int> parseNumber(std::string_view text) {
    int number = 0;
    // from_chars would accept a minus sign, so the first character must be a digit.
    if (text.empty() || text[0] < '0' || text[0] > '9') return {};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Rejects trailing characters, as in "1a", and numbers too large for an int.
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return number;
}

std::string upper(std::string_view text) {
    std::string result(text);
    for (char& letter : result)
        letter = letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 32) : letter;
    return result;
}

}  // namespace

SemVersion::SemVersion(int major, int minor, int patch, std::optional<std::string> preReleaseTag,
                       std::optional<std::string> buildMetadata)
    : _major(major),
      _minor(minor),
      _patch(patch),
      _preReleaseTag(std::move(preReleaseTag)),
      _buildMetadata(std::move(buildMetadata)) {
    if (major < 0) throw Error::outOfRange("major");
    if (minor < 0) throw Error::outOfRange("minor");
    if (patch < 0) throw Error::outOfRange("patch");
}

SemVersion SemVersion::Parse(std::string_view text) {
    if (text.empty()) throw Error::argument("input");
    if (auto version = TryParse(text)) return *version;
    throw Error(ErrorKind::Format, "The input string does not represent a version.");
}

std::optional<SemVersion> SemVersion::TryParse(std::string_view text) {
    constexpr auto none = std::string_view::npos;
    SemVersion version;
    const std::size_t dash = text.find('-');
    const std::size_t plus = text.find('+', dash == none ? 0 : dash);
    // In "1.2.3-beta+7" the dash is at 5 and the plus at 10, so the tag is the 4 characters from
    // 6, "beta", and the metadata is "7".
    if (dash != none) version._preReleaseTag = text.substr(dash + 1, plus == none ? none : plus - dash - 1);
    if (plus != none) version._buildMetadata = text.substr(plus + 1);

    std::string_view rest = text.substr(0, text.find_first_of("-+"));
    for (int* target : {&version._major, &version._minor, &version._patch}) {
        const std::size_t dot = rest.find('.');
        const auto number = parseNumber(rest.substr(0, dot));
        if (!number) return {};
        *target = *number;
        // Missing parts keep their defaults, so "1.2" is accepted. "1." is not, as the empty text
        // after the dot is no number.
        if (dot == none) break;
        rest.remove_prefix(dot + 1);
    }
    return version;
}

std::strong_ordering SemVersion::CompareTo(const SemVersion& other) const {
    if (const auto order = _major <=> other._major; order != 0) return order;
    if (const auto order = _minor <=> other._minor; order != 0) return order;
    if (const auto order = _patch <=> other._patch; order != 0) return order;
    const std::string tag = _preReleaseTag.value_or(""), otherTag = other._preReleaseTag.value_or("");
    // A version without a tag ranks above the same one with a tag: 1.0.0 is greater than
    // 1.0.0-beta.
    if (tag.empty() || otherTag.empty()) return tag.empty() <=> otherTag.empty();
    return tag <=> otherTag;
}

bool SemVersion::operator==(const SemVersion& other) const {
    return _major == other._major && _minor == other._minor && _patch == other._patch &&
           _preReleaseTag == other._preReleaseTag;
}

std::string SemVersion::ToString(std::string_view format) const {
    const std::string name = upper(format);
    std::string text = std::to_string(_major) + "." + std::to_string(_minor);
    if (name == "MM") return text;
    const bool plain = name.empty() || name == "G" || name == "N";
    if (!plain && name != "MMP" && name != "F") {
        throw Error(ErrorKind::Format, "The format string '" + std::string(format) + "' is not supported.");
    }
    // The plain formats leave out a zero patch when nothing follows it: 2.5.0 prints as "2.5", but
    // with the tag "beta" as "2.5.0-beta". "F" always prints the patch.
    if (!plain || _patch != 0 || _preReleaseTag || _buildMetadata) text += "." + std::to_string(_patch);
    if (name == "MMP") return text;
    if (_preReleaseTag && !_preReleaseTag->empty()) text += "-" + *_preReleaseTag;
    if (_buildMetadata && !_buildMetadata->empty()) text += "+" + *_buildMetadata;
    return text;
}

int SemVersion::ToVersionCode() const {
    // Two digits per part keep the codes in order: 1.99.99 gives 19999, just below 20000 for
    // 2.0.0.
    const auto check = [](int number, const char* name) {
        if (number > 99)
            throw Error::invalidOperation(std::string(name) + " version exceeds maximum value of 99.");
    };
    check(_major, "Major");
    check(_minor, "Minor");
    check(_patch, "Patch");
    // 2.13.7 gives 20000 + 1300 + 7 = 21307. The tag doesn't count, so a pre-release shares the
    // code of its release.
    return _major * 10000 + _minor * 100 + _patch;
}

}  // namespace Kestrova::Versioning
