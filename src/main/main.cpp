#include <csignal>
#include <cstdio>

#include "app/types.h"
#include "engine/audio/audio.h"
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

}  // namespace

int main() {
    engine::Session session;
    session.clock().setSources(engine::Clock::systemSources());
    const auto lock = engine::FolderLock::take(engine::Paths::current().persistent);
    if (!lock) {
        std::fprintf(stderr, "The game is running already.\n");
        return 1;
    }
    std::signal(SIGINT, askToEnd);
    std::signal(SIGTERM, askToEnd);

    engine::Screen& screen = engine::Screen::current();
    screen.openWindow("Tillwick");
    engine::Audio::current().openDevice();
    registerGameTypes(session.get<engine::TypeRegistry>());
    engine::Scene::current().load("start");
    engine::MainLoop& loop = engine::MainLoop::current();
    while (!loop.isQuitting()) {
        if (isAskedToEnd) loop.quit();
        session.clock().advance();
        loop.frame();
        // A window waits for the display by itself.
        if (!screen.hasWindow()) session.queue().waitForWork(16);
    }
    return 0;
}
