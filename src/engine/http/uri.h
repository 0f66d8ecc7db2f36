#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

// An address, absolute or relative, in its parts. Characters that can't stand in one are percent-encoded;
// what is encoded already stays. A user and a password in front of the host are left out.
struct Uri {
    std::string scheme;  // lower case; empty when relative
    std::string host;    // lower case
    int port = 0;        // 0: the scheme's own
    std::string path;    // with its first slash when absolute
    std::string query;   // without "?"
    std::string fragment;
    bool hasAuthority = false, hasQuery = false;

    // An error of the kind Format when it can't be read.
    static Uri parse(std::string_view text);
    static std::optional<Uri> tryParse(std::string_view text);

    bool isAbsolute() const { return !scheme.empty(); }
    // What `relative` means when it stands in a document at this address: a base without a closing slash
    // loses its last segment.
    Uri resolve(const Uri& relative) const;
    std::string pathAndQuery() const;
    std::string text() const;
    bool operator==(const Uri&) const = default;
};

// Percent encoding of one value: everything but letters, digits and "-._~".
std::string encodeUriPart(std::string_view value);
std::string decodeUriPart(std::string_view value);
// As forms are sent: blanks become "+".
std::string encodeFormValue(std::string_view value);

}  // namespace engine
