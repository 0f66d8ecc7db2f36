#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Kestrova::Caching {

// Keeps files in one folder, each under a plain name, its key. Keys that aren't one name of a file are
// refused.
class IFileCache {
public:
    virtual ~IFileCache() = default;
    virtual const std::string& Directory() const = 0;
    // The path of the entry.
    virtual std::optional<std::string> TryGetFile(const std::string& key) = 0;
    // Takes the file in, by moving or copying it, and gives its new path. An entry of the same key goes.
    virtual std::string Set(const std::string& key, const std::string& source, bool move) = 0;
    virtual void Remove(const std::string& key) = 0;

    // An error of the kind FileNotFound when there is none.
    std::string GetFile(const std::string& key);
    bool Contains(const std::string& key) { return TryGetFile(key).has_value(); }
    // For downloads that aren't complete yet; the cache clears it, but never makes it.
    std::string GetTempDirectory() const;
};

// The key of an address: without its scheme and query, and with what can't stand in a file name replaced.
// None when nothing is left or it is too long.
std::optional<std::string> TryGetKeyForString(std::string_view text);
std::string GetKeyForString(std::string_view text);

}  // namespace Kestrova::Caching
