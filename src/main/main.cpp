#include <csignal>
#include <cstdio>
#include <optional>
#include <string>

#include "app/types.h"
#include "engine/audio/audio.h"
#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/draw/screen.h"
#include "engine/files/paths.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene.h"

namespace {

volatile std::sig_atomic_t isAskedToEnd = 0;

void askToEnd(int) {
    isAskedToEnd = 1;
}

int fail(const std::string& reason) {
    std::fprintf(stderr, "%s\n", reason.c_str());
    return 1;
}

}  // namespace

int main() {
    engine::Session session;
    session.clock().setSources(engine::Clock::systemSources());
    const std::string& folder = engine::Paths::current().persistent;
    std::optional<engine::FolderLock> lock;
    try {
        lock = engine::FolderLock::take(folder);
    } catch (const engine::Error& error) {
        return fail("The game can't save in " + folder + ": " + error.message());
    }
    if (!lock) return fail("The game is running already.");
    std::signal(SIGINT, askToEnd);
    std::signal(SIGTERM, askToEnd);

    try {
        engine::Screen::current().openWindow("Tillwick");
    } catch (const engine::Error& error) {
        return fail(error.message());
    }
    engine::Audio::current().openDevice();
    registerGameTypes(session.get<engine::TypeRegistry>());
    engine::Scene::current().load("loading");
    engine::MainLoop& loop = engine::MainLoop::current();
    while (!loop.isQuitting()) {
        if (isAskedToEnd) loop.quit();
        session.clock().advance();
        // A display that shows no more pictures than it can makes the frame wait. Others don't, and neither does the
        // game without a window.
        constexpr double shortestFrame = 1.0 / 125;
        const double next = session.clock().realtime() + shortestFrame;
        loop.frame();
        const double rest = next - session.clock().realtime();
        if (rest > 0.001) session.queue().waitForWork(static_cast<int>(rest * 1000));
    }
    return 0;
}
