/*
 * Passes an address from one run of the program to another through a file in the persistent
 * folder. Taking it also removes the file, so a link is followed once; a newer link replaces one
 * that still waits.
 */
#include "platform/launch_link.h"

#include "engine/base/log.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

namespace platform {
namespace {

std::string passedLink() {
    return engine::files::join(engine::Paths::current().persistent, "opened-link");
}

}  // namespace

void passLink(const std::string& address) {
    engine::guarded("Passing a link on", [&] { engine::files::replace(passedLink(), address); });
}

std::string takePassedLink() {
    std::string address;
    engine::guarded("Taking a link", [&] {
        if (!engine::files::exists(passedLink())) return;
        address = engine::files::readAll(passedLink());
        engine::files::remove(passedLink());
    });
    return address;
}

}  // namespace platform
