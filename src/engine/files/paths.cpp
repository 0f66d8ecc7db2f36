/*
 * Works out the folders for saves, cache and shipped content from the environment, finds shipped
 * files in them and guards a folder with a lock. GAME_DATA puts data and cache under one folder;
 * otherwise the XDG variables or their usual places below the home folder decide. Lookups go
 * through the shipped folders in order, so an earlier folder hides the same name in a later one.
 */
#include "engine/files/paths.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <utility>

#include "engine/base/session.h"
#include "engine/files/files.h"

namespace engine {
namespace {

std::string environment(const char* name) {
    const char* value = std::getenv(name);
    // An unset variable and an empty one look the same to the callers.
    return value ? value : "";
}

std::string home() {
    // HOME comes before the account's entry, and /tmp is the last resort when neither gives a
    // folder.
    if (const std::string home = environment("HOME"); !home.empty()) return home;
    const passwd* user = getpwuid(getuid());
    return user && user->pw_dir ? user->pw_dir : "/tmp";
}

std::string userFolder(const char* variable, std::string_view usual) {
    const std::string chosen = environment(variable);
    // Only an absolute path in the variable counts; with a relative one the usual folder below
    // home is taken.
    return files::join(chosen.starts_with('/') ? chosen : files::join(home(), usual), "tillwick");
}

std::vector<std::string> shippedFolders() {
    std::vector<std::string> folders = {inBuild("content"), inSource("content")};
    if (const std::string chosen = environment("GAME_CONTENT"); !chosen.empty()) {
        // Goes to the front, so that its files win over those of the build and the source.
        folders.insert(folders.begin(), chosen);
    }
    return folders;
}

bool staysInside(std::string_view name) {
    if (name.starts_with('/') || name.find('\0') != std::string_view::npos) return false;
    while (!name.empty()) {
        const std::size_t end = std::min(name.find('/'), name.size());
        // Compares whole parts between slashes: "a/../b" is refused, "a..b" passes.
        if (name.substr(0, end) == "..") return false;
        name.remove_prefix(std::min(end + 1, name.size()));
    }
    return true;
}

}  // namespace

Paths::Paths() : shipped(shippedFolders()) {
    if (const std::string all = environment("GAME_DATA"); !all.empty()) {
        *this = under(all);
        return;
    }
    persistent = privateData = userFolder("XDG_DATA_HOME", ".local/share");
    cache = userFolder("XDG_CACHE_HOME", ".cache");
}

Paths Paths::under(const std::string& folder) {
    // The Empty constructor leaves the environment alone. The default one would call under() again
    // whenever GAME_DATA is set, without end.
    Paths paths{Empty()};
    paths.persistent = paths.privateData = files::join(folder, "data");
    paths.cache = files::join(folder, "cache");
    paths.shipped = shippedFolders();
    return paths;
}

Paths& Paths::current() {
    return Session::current().get<Paths>();
}

std::optional<std::string> Paths::findShipped(const std::string& name,
                                              std::initializer_list<const char*> endings) const {
    if (!staysInside(name)) return std::nullopt;
    for (const std::string& folder : shipped) {
        // All endings are tried in one folder before the next folder has its turn.
        for (const char* ending : endings) {
            if (std::string path = files::join(folder, name + ending); files::exists(path)) return path;
        }
    }
    return std::nullopt;
}

std::string Paths::readShipped(const std::string& name) const {
    const std::optional<std::string> path = findShipped(name);
    if (!path) throw Error(ErrorKind::FileNotFound, "The file doesn't ship with the game.", name);
    return files::readAll(*path);
}

std::string inSource(std::string_view name) {
    return files::join(GAME_SOURCE_DIR, name);
}

std::string inBuild(std::string_view name) {
    return files::join(GAME_BUILD_DIR, name);
}

std::optional<FolderLock> FolderLock::take(const std::string& folder) {
    files::makeFolder(folder);
    const std::string path = files::join(folder, ".lock");
    const int handle = ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (handle < 0) throw Error(ErrorKind::IO, "Could not open the lock file.", path, errno);
    // LOCK_NB returns at once instead of waiting for the holder. The lock belongs to the open
    // descriptor, so the system frees it when the program ends; the file itself stays behind.
    if (::flock(handle, LOCK_EX | LOCK_NB) == 0) return FolderLock(handle);
    ::close(handle);
    return std::nullopt;
}

FolderLock::FolderLock(FolderLock&& other) noexcept : handle_(std::exchange(other.handle_, -1)) {}

FolderLock& FolderLock::operator=(FolderLock&& other) noexcept {
    // A lock held here before passes to the other object and is freed with it.
    std::swap(handle_, other.handle_);
    return *this;
}

FolderLock::~FolderLock() {
    if (handle_ >= 0) ::close(handle_);
}

}  // namespace engine
