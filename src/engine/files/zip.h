#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

struct zip;

namespace engine {

struct ZipLimits {
    std::uint64_t entryBytes = 64 << 20;  // unpacked
    std::uint64_t totalBytes = 512 << 20;
    std::size_t entries = 20'000;
};

// A zip archive that is read. Opening it finds out what is wrong with it: no archive, cut off, names that
// lead out of a folder, more content than the limits allow; each is an error of the kind InvalidData. Reads
// may come from any thread and run one after another. An archive inside an archive opens from the bytes that
// `read` gives.
class ZipArchive {
public:
    struct Entry {
        std::string name;
        std::uint64_t size;  // unpacked
    };

    static std::shared_ptr<ZipArchive> open(const std::string& path, const ZipLimits& limits = {});
    static std::shared_ptr<ZipArchive> fromBytes(std::string bytes, const ZipLimits& limits = {});
    ZipArchive(const ZipArchive&) = delete;
    ~ZipArchive();

    const std::vector<Entry>& entries() const { return entries_; }
    // By exact name.
    const Entry* find(std::string_view name) const;
    // An error of the kind FileNotFound when there is no such entry, InvalidData when its content is damaged.
    std::string read(std::string_view name) const;

private:
    ZipArchive() = default;
    static std::shared_ptr<ZipArchive> check(std::shared_ptr<ZipArchive> archive, const ZipLimits& limits);

    std::string bytes_;
    mutable std::mutex mutex_;
    zip* zip_ = nullptr;
    std::vector<Entry> entries_;
    struct Place {
        std::size_t entry;
        std::uint64_t index;  // in the archive
    };
    std::unordered_map<std::string_view, Place> byName_;
};

// Packs the same content into the same bytes.
class ZipWriter {
public:
    // An error when the name stands already or leads out of a folder.
    void add(std::string name, std::string data);
    // With more effort, up to 9, it takes longer and gets smaller.
    std::string pack(int effort = 9) const;

private:
    std::vector<std::pair<std::string, std::string>> entries_;
};

}  // namespace engine
