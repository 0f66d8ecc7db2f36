/*
 * Keeps finished pictures as files in the user's cache folder, one for each key, with a mark at
 * the end that proves them complete. The time of last writing serves as the time of last use:
 * `find` renews it and `makeRoom` deletes by it. The cache is optional, so without a usable folder
 * `folder_` is empty, nothing is found and nothing is kept.
 */
#include "kept_pictures.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <vector>

namespace fs = std::filesystem;

// After a crash of the computer, a file may have lost its end.
constexpr std::string_view endMark = "whole";

// Writes beside the target and then renames, so a reader sees the old file or the new one, never
// half of one. Process number and counter keep the temporary names of parallel builds and threads
// apart.
void replaceFile(const fs::path& path, std::string_view content) {
    static std::atomic<int> count = 0;
    fs::path part = path;
    part += "." + std::to_string(getpid()) + "." + std::to_string(++count);
    std::ofstream file(part, std::ios::binary);
    file.write(content.data(), static_cast<std::streamsize>(content.size()));
    file.close();
    std::error_code error;
    // The stream remembers a failed opening, writing or closing, so one test covers all three.
    if (file) fs::rename(part, path, error);
    if (!file || error) {
        fs::remove(part, error);
        throw std::runtime_error(path.string() + " can't be written");
    }
}

std::optional<std::string> readFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator<char>(file), {});
}

// A variable that is set but empty counts as missing.
KeptPictures::KeptPictures() {
    const char* cache = std::getenv("XDG_CACHE_HOME");
    const char* home = std::getenv("HOME");
    if (cache && *cache) {
        folder_ = fs::path(cache) / "tillwick-pictures";
    } else if (home && *home) {
        folder_ = fs::path(home) / ".cache/tillwick-pictures";
    }
    std::error_code error;
    if (!folder_.empty()) fs::create_directories(folder_, error);
    if (error) folder_.clear();
}

std::optional<std::string> KeptPictures::find(const std::string& key) const {
    if (folder_.empty()) return std::nullopt;
    std::optional<std::string> picture = readFile(folder_ / key);
    // A file without the mark counts as not found, so the caller can draw the picture again and
    // replace it.
    if (!picture || !picture->ends_with(endMark)) return std::nullopt;
    picture->resize(picture->size() - endMark.size());
    std::error_code error;
    // Failing to renew the time doesn't matter to the caller, so the error is ignored.
    fs::last_write_time(folder_ / key, fs::file_time_type::clock::now(), error);
    return picture;
}

void KeptPictures::keep(const std::string& key, const std::string& picture) const {
    if (folder_.empty()) return;
    try {
        replaceFile(folder_ / key, picture + std::string(endMark));
    } catch (const std::runtime_error&) {
        // A full disk or a folder that belongs to somebody else: the next build draws it again.
    }
}

// Deletes the longest unused files once the total passes the limit, and goes on down to half of
// it. From 600 MB it stops at 250 MB or less, so the next builds have room before anything is
// deleted again.
void KeptPictures::makeRoom() const {
    constexpr std::uintmax_t limit = 500'000'000;  // some ten times what one version of the game needs
    struct Kept {
        fs::path path;
        fs::file_time_type used;
        std::uintmax_t size;
    };
    std::vector<Kept> all;
    std::uintmax_t total = 0;
    std::error_code error;
    // Another build may delete at the same time.
    for (fs::directory_iterator each(folder_, error), end; !error && each != end; each.increment(error)) {
        // A file that vanished since it was listed sets `gone` and is left out.
        std::error_code gone;
        const Kept kept{each->path(), each->last_write_time(gone), each->file_size(gone)};
        if (gone) continue;
        total += kept.size;
        all.push_back(kept);
    }
    if (total <= limit) return;
    std::sort(all.begin(), all.end(), [](const Kept& a, const Kept& b) { return a.used < b.used; });
    for (const Kept& kept : all) {
        if (total <= limit / 2) return;
        // Only what this call really removed is subtracted.
        if (fs::remove(kept.path, error)) total -= kept.size;
    }
}
