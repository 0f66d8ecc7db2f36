/*
 * Answers each request, whichever identifiers it names, with a default-made result one frame
 * later.
 */
#include "platform/identifiers.h"

#include "engine/base/async.h"

namespace platform {

engine::Task<Identifiers> DesktopIdentifiers::request(Request) {
    co_await engine::nextFrame();
    co_return Identifiers();
}

}  // namespace platform
