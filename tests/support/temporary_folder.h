#pragma once

#include <string>

#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

// An empty folder that goes with the object.
class TemporaryFolder {
public:
    TemporaryFolder()
        : path_(engine::files::join(engine::inBuild("temporary"), engine::files::randomName())) {
        engine::files::makeFolder(path_);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder() { engine::files::removeFolder(path_); }

    const std::string& path() const { return path_; }
    std::string operator/(std::string_view name) const { return engine::files::join(path_, name); }
    // The running session keeps its data here, and finds what ships with the game in "shipped" first.
    void useForSession() const {
        engine::Paths paths = engine::Paths::under(path_);
        paths.shipped.insert(paths.shipped.begin(), *this / "shipped");
        engine::Paths::current() = paths;
    }

private:
    std::string path_;
};
