#include "platform/cloud.h"

#include <algorithm>
#include <utility>

#include "engine/base/async.h"
#include "engine/files/files.h"

namespace platform {
namespace {

// The name of a database's file, made from its address: letters, digits and dots stay.
std::string fileNameOf(const std::string& address) {
    std::string name;
    for (const char c : address) {
        const bool isPlain =
            (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '.';
        name += isPlain ? c : '_';
    }
    return name.substr(0, 100) + ".json";
}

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
    userId_ = token;
    co_return userId_;
}

engine::Task<std::string> DesktopCloud::idToken(bool) {
    co_await engine::nextFrame();
    if (userId_.empty()) throw engine::Error::invalidOperation("Nobody is signed in.");
    co_return "desktop." + userId_;
}

DesktopCloud::Database& DesktopCloud::open(const std::string& address) {
    const auto known =
        std::ranges::find(databases_, address, [](const auto& database) { return database->address; });
    if (known != databases_.end()) return **known;
    auto database = std::make_unique<Database>();
    database->address = address;
    database->file = engine::files::join(folder_, fileNameOf(address));
    const std::string text = engine::files::tryReadAll(database->file).value_or("{}");
    database->root = engine::Json::tryParse(text).value_or(engine::Json::object());
    return *databases_.emplace_back(std::move(database));
}

engine::Task<std::optional<std::string>> DesktopCloud::read(std::string database, std::string path) {
    co_await engine::nextFrame();
    const engine::Json* node = &open(database).root;
    for (const std::string& part : partsOf(path)) {
        node = node->find(part);
        if (!node) co_return std::nullopt;
    }
    if (node->isNull()) co_return std::nullopt;
    co_return node->write();
}

engine::Task<void> DesktopCloud::write(std::string database, std::string path, engine::Json value) {
    co_await engine::nextFrame();
    Database& target = open(database);
    engine::Json* node = &target.root;
    for (const std::string& part : partsOf(path)) {
        if (!node->isObject()) *node = engine::Json::object();
        node = &node->member(part);
    }
    *node = std::move(value);
    engine::files::replace(target.file, target.root.write());
}

engine::Task<void> DesktopCloud::remove(std::string database, std::string path) {
    return write(std::move(database), std::move(path), nullptr);
}

// Called where errors are being handled: what can't be written is dropped. Two files take turns, so that neither grows
// for ever.
void DesktopCloud::appendCrashLine(std::string line) {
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
