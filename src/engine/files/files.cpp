/*
 * Wraps the system's file calls and turns failures into errors with path and errno by way of
 * fail(), while exists() and folderExists() just answer false. File owns one descriptor and holds
 * the loops for interrupted and partial calls; the functions below it build on it or ask about a
 * path directly. writeAll() fills the target in place, whereas replace() and copy() go through
 * replaceWith(), which fills a temporary neighbour, flushes it and renames it over the target.
 * move() turns to copy() only between file systems.
 */
#include "engine/files/files.h"

#include <fcntl.h>
#include <sys/random.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <system_error>
#include <utility>

#include "engine/base/encode.h"

namespace engine {
namespace {

[[noreturn]] void fail(int code, std::string_view what, const std::string& path) {
    // ENOTDIR means that a file stands where the path needs a folder, so nothing can lie below it
    // and it counts as not found.
    const ErrorKind kind = code == ENOENT || code == ENOTDIR                  ? ErrorKind::FileNotFound
                           : code == EACCES || code == EPERM || code == EROFS ? ErrorKind::UnauthorizedAccess
                                                                              : ErrorKind::IO;
    throw Error(kind, "Could not " + std::string(what) + ": " + std::generic_category().message(code), path,
                code);
}

void check(const std::error_code& error, std::string_view what, const std::string& path) {
    if (error) fail(error.value(), what, path);
}

DateTime toDateTime(const timespec& time) {
    // A tick is 100 nanoseconds, so 1,500 ns become 15 ticks and anything finer is dropped.
    return DateTime(DateTime::unixEpochTicks + time.tv_sec * TimeSpan::ticksPerSecond + time.tv_nsec / 100);
}

timespec toTimespec(DateTime time) {
    const std::int64_t ticks = time.ticks() - DateTime::unixEpochTicks;
    // The remainder is brought up to zero or more, since tv_nsec can't be negative. One tick
    // before 1970 gives -1 % 10,000,000 = -1, then 9,999,999: second -1 and 999,999,900 ns.
    const std::int64_t rest =
        (ticks % TimeSpan::ticksPerSecond + TimeSpan::ticksPerSecond) % TimeSpan::ticksPerSecond;
    return {(ticks - rest) / TimeSpan::ticksPerSecond, rest * 100};
}

struct stat factsOf(const std::string& path) {
    struct stat facts {};
    if (::stat(path.c_str(), &facts) != 0) fail(errno, "look at the file", path);
    return facts;
}

void renameOver(const std::string& from, const std::string& to) {
    if (::rename(from.c_str(), to.c_str()) != 0) fail(errno, "move the file", from);
}

// Fills a new file beside `path` and puts it in its place.
template <class Fill>
void replaceWith(const std::string& path, Fill&& fill) {
    // The temporary file lies in the target's own folder because a rename can't cross file
    // systems, and only a rename swaps old for new in one step.
    const std::string fresh = files::join(files::folderOf(path), "." + files::randomName() + ".tmp");
    try {
        File file(fresh, File::Mode::CreateNew);
        fill(file);
        // The data is flushed before the rename, or a crash could leave the final name on content
        // that hadn't reached the disk.
        file.sync();
        file.close();
        renameOver(fresh, path);
    } catch (...) {
        ::unlink(fresh.c_str());
        // The first error goes on to the caller; the result of the cleanup is ignored so that it
        // can't hide it.
        throw;
    }
}

}  // namespace

File::File(std::string path, Mode mode) : path_(std::move(path)) {
    const int flags = mode == Mode::Read        ? O_RDONLY
                      : mode == Mode::Create    ? O_WRONLY | O_CREAT | O_TRUNC
                      : mode == Mode::CreateNew ? O_WRONLY | O_CREAT | O_EXCL
                      : mode == Mode::Append    ? O_WRONLY | O_CREAT | O_APPEND
                                                : O_WRONLY | O_CREAT;
    // A signal can interrupt the opening, which is then tried again. O_CLOEXEC keeps the
    // descriptor from programs that this one starts.
    do {
        handle_ = ::open(path_.c_str(), flags | O_CLOEXEC, 0644);
    } while (handle_ < 0 && errno == EINTR);
    if (handle_ < 0) fail(errno, "open the file", path_);
}

// The source is left with -1, which close() skips, so the descriptor is closed once.
File::File(File&& other) noexcept
    : path_(std::move(other.path_)), handle_(std::exchange(other.handle_, -1)) {}

File& File::operator=(File&& other) noexcept {
    // Swapping hands the file that was open here to the other object, which closes it when it is
    // destroyed.
    std::swap(path_, other.path_);
    std::swap(handle_, other.handle_);
    return *this;
}

std::int64_t File::size() const {
    struct stat facts {};
    if (::fstat(handle_, &facts) != 0) fail(errno, "look at the file", path_);
    return facts.st_size;
}

// One call may bring less than asked for, so it reads on until the count is reached or the file
// ends. A result shorter than `count` therefore means the end.
std::string File::read(std::size_t count) {
    std::string data(count, '\0');
    std::size_t length = 0;
    while (length < count) {
        const ssize_t got = ::read(handle_, data.data() + length, count - length);
        if (got < 0 && errno == EINTR) continue;
        if (got < 0) fail(errno, "read the file", path_);
        if (got == 0) break;
        length += static_cast<std::size_t>(got);
    }
    data.resize(length);
    return data;
}

void File::seek(std::int64_t position) {
    if (::lseek(handle_, position, SEEK_SET) < 0) fail(errno, "move in the file", path_);
}

void File::write(std::string_view data) {
    while (!data.empty()) {
        const ssize_t written = ::write(handle_, data.data(), data.size());
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) fail(errno, "write the file", path_);
        // The system may take only a part: if 4 of 10 bytes were written, the next round starts at
        // the fifth.
        data.remove_prefix(static_cast<std::size_t>(written));
    }
}

void File::cut() {
    // Moving by 0 from the present position changes nothing and returns that position, which
    // becomes the length.
    if (::ftruncate(handle_, ::lseek(handle_, 0, SEEK_CUR)) != 0) fail(errno, "cut the file", path_);
}

void File::sync() {
    if (::fsync(handle_) != 0) fail(errno, "write the file", path_);
}

void File::close() {
    // The handle becomes -1 at once, so the destructor does nothing after an explicit close.
    if (handle_ >= 0) ::close(std::exchange(handle_, -1));
}

namespace files {

std::string readAll(const std::string& path) {
    File file(path, File::Mode::Read);
    // One byte more than there should be shows that the file ends there. Some grow meanwhile, or don't know their size.
    const auto size = static_cast<std::size_t>(file.size());
    std::string data = file.read(size + 1);
    // For a file of 10 bytes, 11 are asked for: 10 mean that the end was seen, 11 that there is
    // more to fetch in the loop below.
    if (data.size() <= size) return data;
    while (true) {
        const std::string more = file.read(64 << 10);
        if (more.empty()) return data;
        data += more;
    }
}

std::optional<std::string> tryReadAll(const std::string& path) {
    try {
        return readAll(path);
    } catch (const Error& error) {
        // Only a missing file turns into none; denied access and broken reads still reach the
        // caller.
        if (error.kind() == ErrorKind::FileNotFound) return std::nullopt;
        throw;
    }
}

void writeAll(const std::string& path, std::string_view data) {
    // The temporary File closes at the end of this statement.
    File(path, File::Mode::Create).write(data);
}

void replace(const std::string& path, std::string_view data) {
    replaceWith(path, [&](File& file) { file.write(data); });
}

bool exists(const std::string& path) {
    struct stat facts {};
    // stat follows links, so a link counts as what it points to, and one that leads nowhere
    // doesn't exist. Whatever isn't a folder passes as a file.
    return ::stat(path.c_str(), &facts) == 0 && !S_ISDIR(facts.st_mode);
}

bool folderExists(const std::string& path) {
    struct stat facts {};
    return ::stat(path.c_str(), &facts) == 0 && S_ISDIR(facts.st_mode);
}

std::int64_t size(const std::string& path) {
    return factsOf(path).st_size;
}
DateTime modified(const std::string& path) {
    return toDateTime(factsOf(path).st_mtim);
}
DateTime accessed(const std::string& path) {
    return toDateTime(factsOf(path).st_atim);
}

void setTimes(const std::string& path, DateTime accessed, DateTime modified) {
    // The call expects the access time first, then the modification time.
    const timespec times[] = {toTimespec(accessed), toTimespec(modified)};
    if (::utimensat(AT_FDCWD, path.c_str(), times, 0) != 0) fail(errno, "set the times of the file", path);
}

bool isReadOnly(const std::string& path) {
    return (factsOf(path).st_mode & 0222) == 0;
}

void setReadOnly(const std::string& path, bool on) {
    const mode_t mode = factsOf(path).st_mode & 0777;
    // Turning it on takes the write bit from everybody, turning it off returns it to the owner
    // alone: 0664 becomes 0444, then 0644.
    if (::chmod(path.c_str(), on ? mode & ~0222u : mode | 0200) != 0) fail(errno, "protect the file", path);
}

bool remove(const std::string& path) {
    if (::unlink(path.c_str()) == 0) return true;
    if (errno != ENOENT && errno != ENOTDIR) fail(errno, "delete the file", path);
    return false;
}

void removeFolder(const std::string& path) {
    std::error_code error;
    std::filesystem::remove_all(path, error);
    check(error, "delete the folder", path);
}

void makeFolder(const std::string& path) {
    std::error_code error;
    std::filesystem::create_directories(path, error);
    check(error, "make the folder", path);
}

void move(const std::string& from, const std::string& to) {
    if (::rename(from.c_str(), to.c_str()) == 0) return;
    // EXDEV means that the target is on another file system, where the content must be copied. The
    // source goes only after copy() has returned, so a failed copy leaves it in place.
    if (errno != EXDEV) fail(errno, "move the file", from);
    copy(from, to);
    remove(from);
}

void copy(const std::string& from, const std::string& to) {
    File source(from, File::Mode::Read);
    // The source is opened before this, so a missing one fails without touching the target. The
    // copy has the permissions of a new file, not those of the source.
    replaceWith(to, [&](File& file) {
        for (std::string piece = source.read(256 << 10); !piece.empty(); piece = source.read(256 << 10)) {
            file.write(piece);
        }
    });
}

std::vector<Entry> list(const std::string& folder) {
    std::vector<Entry> entries;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        struct stat facts {};
        const std::string path = entry->path().string();
        // A link that leads nowhere is left out here as well.
        if (::stat(path.c_str(), &facts) != 0) continue;  // gone meanwhile
        entries.push_back(
            {nameOf(path), path, facts.st_size, toDateTime(facts.st_mtim), S_ISDIR(facts.st_mode)});
    }
    // A missing folder gives an empty list; any other error, also one halfway through, is thrown
    // instead of a partial list.
    if (error != std::errc::no_such_file_or_directory) check(error, "list the folder", folder);
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
    return entries;
}

std::string join(std::string_view folder, std::string_view name) {
    while (name.starts_with('/')) name.remove_prefix(1);
    std::string path(folder);
    // An empty folder gets no slash, which would make the path absolute: "" and "a" give "a",
    // while "x/" and "/a" give "x/a".
    if (!path.empty() && !path.ends_with('/')) path += '/';
    return path += name;
}

std::string nameOf(std::string_view path) {
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole text is the name.
    return std::string(path.substr(path.rfind('/') + 1));
}

std::string folderOf(std::string_view path) {
    const std::size_t slash = path.rfind('/');
    // "a" gives ".", "/a" gives "/" and "x/a" gives "x".
    return std::string(slash == std::string_view::npos ? "." : slash == 0 ? "/" : path.substr(0, slash));
}

bool isPlainName(std::string_view name) {
    // The length 2 is spelled out because the zero byte would otherwise end the set after the
    // slash.
    return !name.empty() && name.size() <= 255 && name != "." && name != ".." &&
           name.find_first_of(std::string_view("/\0", 2)) == std::string_view::npos;
}

std::string randomName() {
    unsigned char bytes[8];
    if (::getentropy(bytes, sizeof bytes) != 0) fail(errno, "draw a random name", {});
    return toHex({reinterpret_cast<const char*>(bytes), sizeof bytes});
}

bool isDiskFull(const Error& error) {
    return error.kind() == ErrorKind::IO && (error.code() == ENOSPC || error.code() == EDQUOT);
}

bool isInputOutput(const Error& error) {
    return error.kind() == ErrorKind::IO || error.kind() == ErrorKind::FileNotFound;
}

}  // namespace files
}  // namespace engine
