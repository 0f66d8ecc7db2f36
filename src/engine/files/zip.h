#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct zip;

namespace engine {

// A zip archive that is read. Opening it finds out what is wrong with it: no archive, cut off, names that lead out
// of a folder, more content than the limits allow; each is an error of the kind InvalidData. Reads may come from
// any thread and run one after another. An archive inside an archive opens from the bytes that `read` gives.
class ZipArchive {
public:
    struct Limits {
        std::uint64_t entryBytes = 64 << 20;
        std::uint64_t totalBytes = 512 << 20;
        std::size_t entries = 20'000;
    };
    struct Entry {
        std::string name;
        std::uint64_t size;  // unpacked
    };

    static std::shared_ptr<ZipArchive> open(const std::string& path, const Limits& limits = {});
    static std::shared_ptr<ZipArchive> fromBytes(std::string bytes, const Limits& limits = {});
    ZipArchive(const ZipArchive&) = delete;
    ~ZipArchive();

    const std::vector<Entry>& entries() const { return entries_; }
    // By exact name.
    const Entry* find(std::string_view name) const;
    // An error of the kind FileNotFound when there is no such entry, InvalidData when its content is damaged.
    std::string read(std::string_view name) const;

private:
    ZipArchive() = default;
    static std::shared_ptr<ZipArchive> check(std::shared_ptr<ZipArchive> archive, const Limits& limits);

    std::string bytes_;
    mutable std::mutex mutex_;
    zip* zip_ = nullptr;
    std::vector<Entry> entries_;
};

// Packs the same content into the same bytes.
class ZipWriter {
public:
    // An error when the name stands already or leads out of a folder.
    void add(std::string name, std::string data);
    std::string pack() const;

private:
    std::vector<std::pair<std::string, std::string>> entries_;
};

}  // namespace engine
