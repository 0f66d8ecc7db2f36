/*
 * Plays the cloud on one machine: each database is a JSON file in the cloud folder, and a path
 * with slashes walks down its members. Reading and writing both load the file anew through open,
 * and writing holds a folder lock from before that load until the file is replaced. The user id
 * set by signing in decides which profile read treats as the player's own. Crash lines go a way of
 * their own, to a log in the object's own folder.
 */
#include "platform/cloud.h"

#include <algorithm>
#include <utility>

#include "engine/base/async.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "platform/cloud_accounts.h"
#include "platform/world/friends.h"
#include "platform/world/people.h"
#include "platform/world/profiles.h"

namespace platform {
namespace {

// The name of a database's file, made from its address: letters, digits and dots stay.
std::string fileNameOf(const std::string& address) {
    std::string name;
    for (const char c : address) {
        const bool isPlain =
            (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '.';
        // "my-db/eu.1" becomes "my_db_eu.1", so no slash is left that would lead into another
        // folder.
        name += isPlain ? c : '_';
    }
    // The cut comes before the ending is added, so a name has at most 105 characters and keeps its
    // ".json", by which changeRecords picks the files.
    return name.substr(0, 100) + ".json";
}

// Empty parts are dropped: "/users//42/" gives "users" and "42". A path without parts stands for
// the whole database.
std::vector<std::string> partsOf(const std::string& path) {
    std::vector<std::string> parts;
    std::size_t start = 0;
    while (start <= path.size()) {
        const std::size_t end = std::min(path.find('/', start), path.size());
        if (end > start) parts.push_back(path.substr(start, end - start));
        start = end + 1;
    }
    return parts;
}

}  // namespace

struct DesktopCloud::Database {
    std::string address, file;
    engine::Json root;
};

DesktopCloud::DesktopCloud(std::string folder) : folder_(std::move(folder)) {}
DesktopCloud::~DesktopCloud() = default;

engine::Task<int> DesktopCloud::checkDependencies() {
    co_await engine::nextFrame();
    co_return 0;
}

engine::Task<std::string> DesktopCloud::signIn(Credential, std::string token) {
    co_await engine::nextFrame();
    if (token.empty())
        throw engine::Error(engine::ErrorKind::UnauthorizedAccess, "There is no token to sign in with.");
    // The credential service answers with the device's id as the token, so the token can serve as
    // the user id unchanged.
    userId_ = token;
    co_return userId_;
}

engine::Task<std::string> DesktopCloud::idToken(bool) {
    co_await engine::nextFrame();
    if (userId_.empty()) throw engine::Error::invalidOperation("Nobody is signed in.");
    co_return "desktop." + userId_;
}

// Read anew each time: another installation may have written meanwhile. One that can't be read is never written over.
DesktopCloud::Database& DesktopCloud::open(const std::string& address) {
    const auto known =
        std::ranges::find(databases_, address, [](const auto& database) { return database->address; });
    // Held by pointer, so that a reference given out earlier stays good when the vector grows.
    Database& database =
        known == databases_.end() ? *databases_.emplace_back(std::make_unique<Database>()) : **known;
    database.address = address;
    database.file = engine::files::join(cloudFolder(folder_), fileNameOf(address));
    database.root = engine::Json::parse(engine::files::tryReadAll(database.file).value_or("{}"));
    return database;
}

engine::Task<std::optional<std::string>> DesktopCloud::read(std::string database, std::string path) {
    co_await engine::nextFrame();
    const auto parts = partsOf(path);
    const engine::Json* node = &open(database).root;
    for (const std::string& part : parts) {
        node = node->find(part);
        if (!node) break;
    }
    // A user as a whole stands only among the public profiles, which the game's servers write.
    const bool isProfile = parts.size() == 2 && parts[0] == "users";
    // Parts are never empty, so nobody's profile counts as the player's own while he is signed
    // out.
    if (isProfile && (parts[1] == userId_ || Person::isId(parts[1]))) {
        const auto profile = publicProfileOf(parts[1], node);
        // From here on `node` must not be used: write opens the database again and replaces the
        // root that it points into.
        if (parts[1] == userId_) co_await write(database, path, profile);
        co_return profile.write();
    }
    // A null counts as nothing, since that is what remove leaves behind.
    if (!node || node->isNull()) co_return std::nullopt;
    if (parts.size() == 2 && parts[0] == "gifts") co_return arrivedGifts(*node).write();
    co_return node->write();
}

engine::Task<void> DesktopCloud::write(std::string database, std::string path, engine::Json value) {
    co_await engine::nextFrame();
    // One at a time, among all installations.
    const std::string lockFolder = engine::files::join(cloudFolder(folder_), "lock");
    engine::files::makeFolder(lockFolder);
    auto lock = engine::FolderLock::take(lockFolder);
    while (!lock) {
        co_await engine::nextFrame();
        lock = engine::FolderLock::take(lockFolder);
    }
    // Opened only with the lock held: a copy loaded earlier could lack what another installation
    // has written since, and replacing the file would lose it.
    Database& target = open(database);
    engine::Json* node = &target.root;
    for (const std::string& part : partsOf(path)) {
        // A plain value on the way gives way to an object: writing to "a/b" where "a" is 5 drops
        // the 5.
        if (!node->isObject()) *node = engine::Json::object();
        node = &node->member(part);
    }
    *node = std::move(value);
    engine::files::replace(target.file, target.root.write());
}

// The name stays in its parent with a null, which read takes for nothing.
engine::Task<void> DesktopCloud::remove(std::string database, std::string path) {
    return write(std::move(database), std::move(path), nullptr);
}

// Called where errors are being handled: what can't be written is dropped. Two files take turns, so that neither grows
// for ever.
void DesktopCloud::appendCrashLine(std::string line) {
    // This is 262,144 bytes. The size is looked at after writing, so a file may pass it by its
    // last line.
    constexpr std::int64_t fullSize = 256 << 10;
    try {
        std::lock_guard lock(crashMutex_);
        const std::string path = engine::files::join(folder_, "crash.log");
        engine::File file(path, engine::File::Mode::Append);
        file.write(line + "\n");
        if (file.size() >= fullSize) engine::files::move(path, engine::files::join(folder_, "crash.old.log"));
    } catch (...) {
    }
}

void DesktopCloud::logCrashLine(const std::string& line) {
    appendCrashLine(line);
}
void DesktopCloud::logCrashError(const engine::Error& error) {
    appendCrashLine("error " + error.text());
}
void DesktopCloud::setCrashKey(const std::string& key, const std::string& value) {
    appendCrashLine(key + "=" + value);
}

engine::Task<std::string> DesktopCloud::pushToken() {
    co_await engine::nextFrame();
    co_return std::string();
}

}  // namespace platform
