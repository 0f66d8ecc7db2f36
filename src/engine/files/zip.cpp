/*
 * Reads and writes zip archives in terms of libzip. Both ways of opening end in check(), which
 * applies the limits, refuses names that lead outside and fills the entry list and the name index
 * before anybody gets the archive. read() then finds an entry by name and unpacks it under a lock,
 * comparing its length with the announced one. ZipWriter only gathers names and contents in add();
 * pack() builds the whole archive in memory and returns its bytes.
 */
#include "engine/files/zip.h"

#include <zip.h>

#include <algorithm>

#include "engine/base/error.h"
#include "engine/files/files.h"

namespace engine {
namespace {

Error invalid(const std::string& problem, const std::string& subject = {}) {
    return Error(ErrorKind::InvalidData, "The zip archive can't be used: " + problem, subject);
}

// Names that could lead out of a folder if somebody unpacked the archive.
bool isSafeName(std::string_view name) {
    if (name.empty() || name.starts_with('/') || name.find('\\') != name.npos) return false;
    // Refuses drive letters such as "C:x", which is no relative path on Windows.
    if (name.size() > 1 && name[1] == ':') return false;
    for (std::size_t start = 0; start <= name.size();) {
        const std::size_t end = std::min(name.find('/', start), name.size());
        // Each part between slashes is compared as a whole, so "a/../b" is refused and "a..b"
        // passes.
        if (name.substr(start, end - start) == "..") return false;
        start = end + 1;
    }
    return true;
}

// Ties the error's setup and release to a scope, so that its text is freed when an exception
// leaves it too.
struct ZipError {
    ZipError() { zip_error_init(&error); }
    ~ZipError() { zip_error_fini(&error); }
    zip_error_t error;
};

}  // namespace

std::shared_ptr<ZipArchive> ZipArchive::open(const std::string& path, const ZipLimits& limits) {
    // files::size() also reports a missing file as FileNotFound before libzip is asked.
    if (files::size(path) == 0) throw invalid("it is empty", path);
    const std::shared_ptr<ZipArchive> archive(new ZipArchive());
    int code = 0;
    archive->zip_ = zip_open(path.c_str(), ZIP_RDONLY | ZIP_CHECKCONS, &code);
    if (!archive->zip_) {
        ZipError error;
        zip_error_init_with_code(&error.error, code);
        const std::string text = zip_error_strerror(&error.error);
        // Trouble with opening or reading the file is IO; every other code blames the content and
        // becomes InvalidData.
        if (code == ZIP_ER_OPEN || code == ZIP_ER_READ) throw Error(ErrorKind::IO, text, path);
        throw invalid(text, path);
    }
    return check(archive, limits);
}

std::shared_ptr<ZipArchive> ZipArchive::fromBytes(std::string bytes, const ZipLimits& limits) {
    if (bytes.empty()) throw invalid("it is empty");
    const std::shared_ptr<ZipArchive> archive(new ZipArchive());
    // The bytes move into the archive before libzip gets their address. It reads from them without
    // a copy, so bytes_ must stay unchanged for as long as zip_ is open.
    archive->bytes_ = std::move(bytes);
    ZipError error;
    zip_source_t* source =
        zip_source_buffer_create(archive->bytes_.data(), archive->bytes_.size(), 0, &error.error);
    archive->zip_ = source ? zip_open_from_source(source, ZIP_RDONLY | ZIP_CHECKCONS, &error.error) : nullptr;
    if (!archive->zip_) {
        // The source passes to the archive only when opening succeeds; after a failure it is still
        // ours to free.
        if (source) zip_source_free(source);
        throw invalid(zip_error_strerror(&error.error));
    }
    return check(archive, limits);
}

std::shared_ptr<ZipArchive> ZipArchive::check(std::shared_ptr<ZipArchive> archive, const ZipLimits& limits) {
    const auto count = static_cast<std::uint64_t>(zip_get_num_entries(archive->zip_, 0));
    if (count > limits.entries) throw invalid("it has " + std::to_string(count) + " entries");
    std::vector<std::uint64_t> indexes;
    std::uint64_t total = 0;
    for (std::uint64_t i = 0; i < count; ++i) {
        zip_stat_t facts;
        if (zip_stat_index(archive->zip_, i, 0, &facts) != 0 || !(facts.valid & ZIP_STAT_NAME) ||
            !(facts.valid & ZIP_STAT_SIZE)) {
            throw invalid("entry " + std::to_string(i) + " is damaged");
        }
        if (!isSafeName(facts.name)) throw invalid("an entry leads out of the archive", facts.name);
        // Each size counts for at most one byte over the limit, which is enough to break it: with
        // a limit of 100, an entry of 5,000 adds 101.
        total += std::min(facts.size, limits.totalBytes + 1);  // can't wrap
        if (facts.size > limits.entryBytes || total > limits.totalBytes) {
            throw invalid("its content is too large", facts.name);
        }
        // Folders have passed the checks above but aren't listed, so positions in entries_ and in
        // the archive can differ.
        if (std::string_view(facts.name).ends_with('/')) continue;
        archive->entries_.push_back({facts.name, facts.size});
        indexes.push_back(i);
    }
    for (std::size_t i = 0; i < indexes.size(); ++i) {
        // Place keeps both numbers: with "a/" and "a/b" in the archive, "a/b" is entry 0 of the
        // list but index 1 for libzip. emplace refuses a second entry of the same name.
        if (!archive->byName_.emplace(archive->entries_[i].name, Place{i, indexes[i]}).second) {
            throw invalid("an entry stands twice", archive->entries_[i].name);
        }
    }
    return archive;
}

ZipArchive::~ZipArchive() {
    // Closes without writing anything; zip_ is null when opening failed.
    if (zip_) zip_discard(zip_);
}

const ZipArchive::Entry* ZipArchive::find(std::string_view name) const {
    const auto found = byName_.find(name);
    return found == byName_.end() ? nullptr : &entries_[found->second.entry];
}

std::string ZipArchive::read(std::string_view name) const {
    const auto found = byName_.find(name);
    if (found == byName_.end()) {
        throw Error(ErrorKind::FileNotFound, "The archive has no such entry.", std::string(name));
    }
    const std::uint64_t size = entries_[found->second.entry].size;
    // All reads share one libzip handle, which mustn't be used by two threads at once. The lock
    // also covers the error text taken from it.
    std::lock_guard lock(mutex_);
    zip_file_t* file = zip_fopen_index(zip_, found->second.index, 0);
    if (!file) throw invalid(zip_strerror(zip_), std::string(name));
    // One byte more than announced, so that the end of the entry and its checksum are seen.
    std::string data(size + 1, '\0');
    std::uint64_t length = 0;
    std::int64_t got = 0;
    // Goes on after partial reads and stops at the end (0), at an error (below 0) or when the
    // buffer is full. An entry announced with 5 bytes has room for 6, so a sixth byte shows up as
    // a wrong length.
    while (length < data.size() && (got = zip_fread(file, data.data() + length, data.size() - length)) > 0) {
        length += static_cast<std::uint64_t>(got);
    }
    // Closing comes first in the condition, so the file is closed after a failed read too.
    const bool isDamaged = zip_fclose(file) != 0 || got < 0;
    if (isDamaged || length != size) {
        throw Error(ErrorKind::InvalidData,
                    "Expected " + std::to_string(size) + " bytes, but read " + std::to_string(length) +
                        (isDamaged ? " damaged bytes." : " bytes."),
                    std::string(name));
    }
    data.resize(length);
    return data;
}

void ZipWriter::add(std::string name, std::string data) {
    const bool isKnown =
        std::any_of(entries_.begin(), entries_.end(), [&](auto& entry) { return entry.first == name; });
    // Both checks come before the moves, so a refused entry leaves the writer as it was.
    if (isKnown) throw Error(ErrorKind::DuplicateKey, {}, std::move(name));
    if (!isSafeName(name)) throw Error::argument("name", "The entry leads out of the archive: " + name);
    entries_.emplace_back(std::move(name), std::move(data));
}

std::string ZipWriter::pack(int effort) const {
    ZipError error;
    const auto fail = [&](const char* problem) {
        throw Error(ErrorKind::IO, std::string("Packing failed: ") + problem);
    };
    zip_source_t* source = zip_source_buffer_create(nullptr, 0, 0, &error.error);
    if (!source) fail(zip_error_strerror(&error.error));
    zip_t* archive = zip_open_from_source(source, ZIP_TRUNCATE, &error.error);
    if (!archive) fail(zip_error_strerror(&error.error));
    // Closing the archive gives up its hold on the source. This second one keeps the finished
    // bytes readable afterwards, and `kept` releases it.
    zip_source_keep(source);
    const std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> kept(source, zip_source_free);
    // Discards the unfinished archive when anything below throws. Declared after `kept`, it goes
    // first.
    std::unique_ptr<zip_t, void (*)(zip_t*)> open(archive, zip_discard);
    for (const auto& [name, data] : entries_) {
        // libzip only borrows the content and reads it in zip_close, so entries_ must not change
        // until then.
        zip_source_t* content = zip_source_buffer(archive, data.data(), data.size(), 0);
        const std::int64_t index =
            content ? zip_file_add(archive, name.c_str(), content, ZIP_FL_ENC_UTF_8) : -1;
        if (index < 0) fail(zip_strerror(archive));
        // The first day that the format knows, so that the time of packing isn't part of the result.
        zip_file_set_dostime(archive, static_cast<std::uint64_t>(index), 0, 0x21, 0);
        zip_set_file_compression(archive, static_cast<std::uint64_t>(index), ZIP_CM_DEFLATE,
                                 static_cast<std::uint32_t>(effort));
    }
    // Compression and writing happen here. After a failure the archive still exists and stays with
    // the guard; after success it is already freed, so the guard must let go of it.
    if (zip_close(archive) != 0) fail(zip_strerror(archive));
    open.release();

    zip_stat_t facts;
    if (zip_source_open(source) != 0 || zip_source_stat(source, &facts) != 0) fail("nothing was written");
    std::string bytes(facts.size, '\0');
    const std::int64_t got = zip_source_read(source, bytes.data(), bytes.size());
    zip_source_close(source);
    // A short or failed read is an error, so no partial archive is returned.
    if (got != static_cast<std::int64_t>(bytes.size())) fail("the result is cut off");
    return bytes;
}

}  // namespace engine
