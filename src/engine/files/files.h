#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/error.h"

// Files of the game's own folders. Paths are UTF-8 texts. Failures are errors of the kinds FileNotFound,
// UnauthorizedAccess and IO, with the path as their subject and errno as their code.

namespace engine {

// An open file; it closes with the object. Others may read it meanwhile.
class File {
public:
    enum class Mode {
        Read,
        Create,     // emptied when it exists
        CreateNew,  // an error when it exists
        Append,     // made when missing
        Overwrite,  // the same, from the start; `cut` ends it where the new content does
    };

    File(std::string path, Mode mode);
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File() { close(); }

    const std::string& path() const { return path_; }
    std::int64_t size() const;
    // Up to `count` bytes from the present position; empty at the end.
    std::string read(std::size_t count);
    void seek(std::int64_t position);
    // All of it, or an error.
    void write(std::string_view data);
    // The file ends at the present position.
    void cut();
    // Returns when the data has reached the disk.
    void sync();
    void close();

private:
    std::string path_;
    int handle_ = -1;
};

namespace files {

struct Entry {
    std::string name;
    std::string path;
    std::int64_t size = 0;
    DateTime modified;  // UTC
    bool isFolder = false;
};

std::string readAll(const std::string& path);
// None when there is no such file; other failures are errors.
std::optional<std::string> tryReadAll(const std::string& path);
// Makes the file or empties it. A crash meanwhile may leave a part: for what must survive, use `replace`.
void writeAll(const std::string& path, std::string_view data);
// Whoever opens the file sees the old or the new content, never a part, also after a crash.
void replace(const std::string& path, std::string_view data);

bool exists(const std::string& path);  // a file
bool folderExists(const std::string& path);
std::int64_t size(const std::string& path);
// Creation times are not kept by every file system, and access times may stand still.
DateTime modified(const std::string& path);
DateTime accessed(const std::string& path);
void setTimes(const std::string& path, DateTime accessed, DateTime modified);
bool isReadOnly(const std::string& path);
void setReadOnly(const std::string& path, bool on);

// False when there was none.
bool remove(const std::string& path);
void removeFolder(const std::string& path);  // with all that is in it; a missing one is no error
void makeFolder(const std::string& path);    // with its parents
// Replaces the target, also from one file system to another.
void move(const std::string& from, const std::string& to);
void copy(const std::string& from, const std::string& to);
// What lies directly in the folder, ordered by name; nothing when it is missing.
std::vector<Entry> list(const std::string& folder);

// One slash between the two.
std::string join(std::string_view folder, std::string_view name);
std::string nameOf(std::string_view path);    // after the last slash
std::string folderOf(std::string_view path);  // before it
// A name for one file in a folder: no slash, no "..", not too long for a file system.
bool isPlainName(std::string_view name);
// 16 hex digits that no other call gives.
std::string randomName();

bool isDiskFull(const Error& error);
// Input and output went wrong, a missing file included; denied access isn't among them.
bool isInputOutput(const Error& error);

}  // namespace files
}  // namespace engine
