#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Where this session reads and writes. A program takes the user's folders, a test `under` a folder of its
// own:
//
//     Session::current().get<Paths>() = Paths::under(folder);
struct Paths {
    std::string persistent;   // saves and settings; survives updates
    std::string privateData;  // what others on the device can't read; may be the same folder
    std::string cache;        // may be emptied at any time
    // What ships with the game, first match wins: the files that the build made, then those of the
    // repository.
    std::vector<std::string> shipped;

    // Of the user, from the environment: $GAME_DATA (all in one folder) or the XDG folders.
    Paths();
    static Paths under(const std::string& folder);
    // Of the running session.
    static Paths& current();

    // `name` is relative, such as "web/index.json". Of several endings, the first that there is in a folder.
    std::optional<std::string> findShipped(const std::string& name,
                                           std::initializer_list<const char*> endings = {""}) const;
    // An error of the kind FileNotFound names what is missing.
    std::string readShipped(const std::string& name) const;

private:
    struct Empty {};
    explicit Paths(Empty) {}
};

// A path below the repository, or below the folder of this build, as they stood when the program was built. For
// tests and benchmarks; the game finds its files by Paths.
std::string inSource(std::string_view name);
std::string inBuild(std::string_view name);

// Held by the one program that uses a data folder. It is free again when its holder ends, however that
// happens.
class FolderLock {
public:
    // None when another program holds it.
    static std::optional<FolderLock> take(const std::string& folder);
    FolderLock(FolderLock&& other) noexcept;
    FolderLock& operator=(FolderLock&& other) noexcept;
    ~FolderLock();

private:
    explicit FolderLock(int handle) : handle_(handle) {}
    int handle_;
};

}  // namespace engine
