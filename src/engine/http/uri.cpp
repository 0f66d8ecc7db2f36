/*
 * Takes the text of an address apart into a Uri and joins it again. Parsing cuts pieces off one
 * view of the text, first the scheme, then the fragment, the query and the authority, and what is
 * left is the path; the order matters because later marks may occur inside earlier pieces.
 * Resolving works on two Uris that are parsed already and cleans the joined path of dots. The
 * encoding and decoding functions at the end handle single values and know nothing of a Uri.
 */
#include "engine/http/uri.h"

#include <algorithm>
#include <charconv>

#include "engine/base/error.h"
#include "engine/base/text.h"

namespace engine {
namespace {

constexpr std::string_view hexDigits = "0123456789ABCDEF";

bool isLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}
bool isDigit(char c) {
    return c >= '0' && c <= '9';
}
// Setting bit 32 folds upper case onto lower case, so 'F' and 'f' both give 15. Anything that
// isn't a hex digit gives -1.
int hexValue(char c) {
    return isDigit(c) ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1;
}
// Both digits must lie inside the text, so a "%4" at the very end is no escape.
bool isEscape(std::string_view text, std::size_t i) {
    return i + 2 < text.size() && text[i] == '%' && hexValue(text[i + 1]) >= 0 && hexValue(text[i + 2]) >= 0;
}

void appendEscaped(std::string& out, char c) {
    // A char may be signed; without the cast a byte above 127 would give a negative index below.
    const auto byte = static_cast<unsigned char>(c);
    out += '%';
    out += hexDigits[byte >> 4];
    out += hexDigits[byte & 15];
}

// Encodes what can't stand in an address and keeps what is encoded already.
std::string madeLegal(std::string_view part) {
    std::string out;
    for (std::size_t i = 0; i < part.size(); ++i) {
        const char c = part[i];
        // Bytes of UTF-8 above 127 are caught on either side of the range, as char may be signed
        // or not: "é" becomes "%C3%A9".
        const bool isIllegal =
            c <= ' ' || c >= 127 || std::string_view("\"<>\\^`{|}").find(c) != std::string_view::npos;
        // A "%" that starts no escape is encoded itself: "50%" becomes "50%25" while "%20" stays.
        // A second run therefore changes nothing.
        if (isIllegal || (c == '%' && !isEscape(part, i))) {
            appendEscaped(out, c);
        } else {
            out += c;
        }
    }
    return out;
}

// Takes out "." and steps back for "..", never above the root.
std::string withoutDots(std::string_view path) {
    std::string out;
    for (std::size_t start = 0; start < path.size();) {
        // Searching behind the segment's own slash splits "/a/./b" into "/a", "/." and "/b".
        const std::size_t next = std::min(path.find('/', start + 1), path.size());
        const std::string_view segment = path.substr(start, next - start);  // with its slash
        const bool isLast = next == path.size();
        if (segment == "/." || segment == "/..") {
            // Cuts the last segment off with its slash: for "/a/b/../c" the result shrinks from
            // "/a/b" to "/a" and ends as "/a/c". With nothing left to cut it stays empty.
            if (segment == "/..") out.erase(out.rfind('/') == std::string::npos ? 0 : out.rfind('/'));
            // A closing dot segment names a folder, so "/a/b/.." gives "/a/" and not "/a".
            if (isLast) out += '/';
        } else {
            out += segment;
        }
        start = next;
    }
    return out;
}

// 0 for a scheme it doesn't know, the same value that a Uri without a port holds.
int defaultPort(std::string_view scheme) {
    return scheme == "http" ? 80 : scheme == "https" ? 443 : 0;
}

}  // namespace

std::optional<Uri> Uri::tryParse(std::string_view text) {
    text = trim(text);
    Uri uri;
    // A colon counts for a scheme only if no slash, "?" or "#" comes before it; "a/b:c" is a
    // relative path.
    const std::size_t colon = text.find_first_of(":/?#");
    if (colon != std::string_view::npos && text[colon] == ':' && colon > 0 && isLetter(text.front())) {
        const std::string_view scheme = text.substr(0, colon);
        const bool isScheme = std::all_of(scheme.begin(), scheme.end(), [](char c) {
            return isLetter(c) || isDigit(c) || c == '+' || c == '-' || c == '.';
        });
        if (!isScheme) return std::nullopt;
        uri.scheme = toLowerInvariant(scheme);
        text.remove_prefix(colon + 1);
    }
    // The fragment goes before the query, as a "?" behind the "#" belongs to it: "/p#a?b" has no
    // query.
    if (const std::size_t hash = text.find('#'); hash != std::string_view::npos) {
        uri.fragment = madeLegal(text.substr(hash + 1));
        text = text.substr(0, hash);
    }
    if (const std::size_t mark = text.find('?'); mark != std::string_view::npos) {
        // Tells "/p?" from "/p", whose query text is empty in both cases.
        uri.hasQuery = true;
        uri.query = madeLegal(text.substr(mark + 1));
        text = text.substr(0, mark);
    }
    if (text.starts_with("//")) {
        uri.hasAuthority = true;
        text.remove_prefix(2);
        const std::size_t end = std::min(text.find('/'), text.size());
        std::string_view authority = text.substr(0, end);
        text.remove_prefix(end);
        authority.remove_prefix(authority.rfind('@') + 1);  // nothing without one
        const std::size_t bracket = authority.rfind(']');
        // The colons inside a bracketed IPv6 host are no port marks, so the search starts at the
        // bracket: "[::1]:8080" has port 8080.
        const std::size_t port = authority.find(':', bracket == std::string_view::npos ? 0 : bracket);
        if (port != std::string_view::npos) {
            const std::string_view digits = authority.substr(port + 1);
            const auto [stop, error] =
                std::from_chars(digits.data(), digits.data() + digits.size(), uri.port);
            // Digits must fill the whole rest, so "80a" fails like 0 or 70000. A colon with
            // nothing behind it is accepted and leaves the port at 0.
            if (!digits.empty() && (error != std::errc() || stop != digits.data() + digits.size() ||
                                    uri.port < 1 || uri.port > 65535)) {
                return std::nullopt;
            }
            authority = authority.substr(0, port);
        }
        uri.host = toLowerInvariant(authority);
        if (uri.host.find_first_of(" \t\r\n\"<>\\^`{|}%/?#") != std::string::npos) return std::nullopt;
        if (uri.port == defaultPort(uri.scheme)) uri.port = 0;
    }
    uri.path = madeLegal(text);
    if (uri.scheme == "http" || uri.scheme == "https") {
        if (uri.host.empty()) return std::nullopt;
        if (uri.path.empty()) uri.path = "/";
    }
    // A relative path keeps its dots, since they get their meaning only from the base in
    // `resolve`.
    if (uri.isAbsolute() && uri.path.starts_with('/')) uri.path = withoutDots(uri.path);
    return uri;
}

Uri Uri::parse(std::string_view text) {
    if (auto uri = tryParse(text)) return *std::move(uri);
    throw Error(ErrorKind::Format, "Invalid URI: the address can't be read.", std::string(text));
}

// The fragment comes from `relative` in every case, never from the base.
Uri Uri::resolve(const Uri& relative) const {
    if (relative.isAbsolute()) return relative;
    Uri result = relative;
    result.scheme = scheme;
    if (relative.hasAuthority) return result;
    result.hasAuthority = hasAuthority;
    result.host = host;
    result.port = port;
    // "?x=1" keeps the base's path and brings its own query; "#top" keeps the base's path and
    // query.
    if (relative.path.empty()) {
        result.path = path;
        if (!relative.hasQuery) {
            result.query = query;
            result.hasQuery = hasQuery;
        }
    } else if (!relative.path.starts_with('/')) {
        // With the base path "/a/b", "../c" is joined to "/a/../c", which the step below turns
        // into "/c". Without a slash in the base path, npos + 1 is 0 and nothing of it is taken.
        result.path = path.substr(0, path.rfind('/') + 1) + relative.path;
    }
    result.path = withoutDots(result.path);
    return result;
}

std::string Uri::pathAndQuery() const {
    return hasQuery ? path + "?" + query : path;
}

std::string Uri::text() const {
    std::string text;
    if (!scheme.empty()) text += scheme + ":";
    if (hasAuthority) text += "//" + host;
    if (port != 0) text += ":" + std::to_string(port);
    text += pathAndQuery();
    if (!fragment.empty()) text += "#" + fragment;
    return text;
}

// Unlike `madeLegal` this encodes "%" as well, so encoding twice shows: "a b" becomes "a%20b",
// then "a%2520b".
std::string encodeUriPart(std::string_view value) {
    std::string out;
    for (const char c : value) {
        if (isLetter(c) || isDigit(c) || std::string_view("-._~").find(c) != std::string_view::npos) {
            out += c;
        } else {
            appendEscaped(out, c);
        }
    }
    return out;
}

std::string encodeFormValue(std::string_view value) {
    // A "+" in the value is "%2B" by now and a literal "%20" is "%2520", so only real blanks are
    // replaced.
    return replaceAll(encodeUriPart(value), "%20", "+");
}

// One pass only: "%2520" gives "%20". Broken escapes stay as they are, and so does "+".
std::string decodeUriPart(std::string_view value) {
    std::string out;
    for (std::size_t i = 0; i < value.size(); ++i) {
        if (isEscape(value, i)) {
            out += static_cast<char>(hexValue(value[i + 1]) * 16 + hexValue(value[i + 2]));
            i += 2;
        } else {
            out += value[i];
        }
    }
    return out;
}

}  // namespace engine
