#pragma once

#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace Kestrova::Versioning {

// A version with up to three numbers, and perhaps a pre-release tag and build metadata: "1.2", "1.2.3-beta.1+build.7".
// A release follows its pre-releases, whose tags are compared as plain texts. Metadata takes no part in comparing.
class SemVersion {
public:
    SemVersion() = default;
    SemVersion(int major, int minor, int patch, std::optional<std::string> preReleaseTag = {},
               std::optional<std::string> buildMetadata = {});

    // A format error when the text is no version.
    static SemVersion Parse(std::string_view text);
    static std::optional<SemVersion> TryParse(std::string_view text);

    std::strong_ordering CompareTo(const SemVersion& other) const;
    // Stricter than the order: an empty tag isn't a missing one.
    bool operator==(const SemVersion& other) const;

    // "MM": 1.2; "MMP": 1.2.3; "F": all, always with three numbers; none, "G" or "N": all, without a patch of 0 that
    // nothing follows.
    std::string ToString(std::string_view format = {}) const;
    // Two digits for each number: 1.23.4 gives 12304. An error when a number has more.
    int ToVersionCode() const;

private:
    int _major = 0, _minor = 0, _patch = 0;
    std::optional<std::string> _preReleaseTag, _buildMetadata;
};

}  // namespace Kestrova::Versioning
