/*
 * Runs the game on the desktop as a chain of sessions. Each call of `play` sets up a session,
 * takes the lock on the folder for saved data, opens the window, loads the first scene and runs
 * frames until the loop quits. `main` owns the window and passes it by reference, so that it can
 * outlast a session that wants another one after it. The exit code is the result of the last
 * session.
 */
#include <csignal>
#include <cstdlib>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "app/types.h"
#ifdef GAME_TEST_AIDS
#    include "debug/debug_console.h"
#endif
#include "engine/audio/audio.h"
#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/draw/screen.h"
#include "engine/draw/window.h"
#include "engine/files/paths.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene.h"
#include "platform/failure.h"
#include "platform/forgetting.h"
#include "platform/launch_link.h"
#include "platform/network.h"
#include "platform/services.h"

#ifdef __GLIBC__
#    include <malloc.h>
#endif

namespace {

// A signal handler may do little more than set a flag of this type. The frame loop reads it and
// quits in the usual way.
volatile std::sig_atomic_t isAskedToEnd = 0;

void askToEnd(int) {
    isAskedToEnd = 1;
}

int fail(const std::string& reason) {
    platform::showFailure(reason);
    return 1;
}

// One session; `link` opens it. The next one goes on in the same window.
int play(const std::string& link, std::shared_ptr<engine::DesktopWindow>& window, bool& goesOn) {
    engine::Session session;
    session.get<platform::LaunchLink>().address = link;
    session.clock().setSources(engine::Clock::systemSources());
    const std::string& folder = engine::Paths::current().persistent;
    std::optional<engine::FolderLock> lock;
    // There are three outcomes: an error means that the folder can't be used, an empty `lock` that
    // another run holds it, and a filled one that it is ours until `play` returns.
    try {
        lock = engine::FolderLock::take(folder);
    } catch (const engine::Error& error) {
        return fail("The game can't save in " + folder + ": " + error.message());
    }
    // The running game gets the link, so this start has done its work and returns 0. Without a
    // link, a second start is a failure.
    if (!lock && !link.empty()) {
        platform::passLink(link);
        return 0;
    }
    if (!lock) return fail("The game is running already.");
    // Comes after the checks of the lock, so a start that is turned away never gets here.
    platform::finishForgetting();
    std::signal(SIGINT, askToEnd);
    std::signal(SIGTERM, askToEnd);

    try {
        engine::Screen::current().openWindow("Tillwick", window);
    } catch (const engine::Error& error) {
        return fail(error.message());
    }
    engine::Audio::current().openDevice();
    platform::Services::current().reachability = platform::askForNetworks();
    // A name that isn't known leaves the behaviour as it was.
    if (auto* ads = platform::DesktopAds::current())
        ads->setBehaviour(engine::Preferences::current().getText("house_ads", "ready"));
    if (auto* notifications = platform::DesktopNotifications::current()) notifications->deliver();
    // Has to come before the first scene is loaded, since scene data refers to these types.
    registerGameTypes(session.get<engine::TypeRegistry>());
#ifdef GAME_TEST_AIDS
    Kestrova::Tillwick::Presentation::DebugConsole::AddDebugConsole();
    engine::Scene::current().load("testers");
#else
    engine::Scene::current().load("loading");
#endif
    engine::MainLoop& loop = engine::MainLoop::current();
    while (!loop.isQuitting()) {
        // The rest of this round still runs; the loop ends when its condition is checked next.
        if (isAskedToEnd) loop.quit();
        session.clock().advance();
        loop.frame();
        engine::Screen::current().waitForNextFrame();
    }
    goesOn = session.get<platform::NextSession>().isWanted;
    // The window is given up while its session still exists, not at the end of `main`.
    if (!goesOn) window = nullptr;
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
#ifdef __GLIBC__
    // Pictures come and go. So their memory returns to the system, instead of leaving gaps between what stays.
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
#endif
    int result = 0;
    std::string link = count > 1 ? arguments[1] : "";
    std::shared_ptr<engine::DesktopWindow> window;
    for (bool goesOn = true; goesOn;) {
        goesOn = false;
        // Only the first session gets the link; the exchange leaves an empty one for those that
        // follow. As `goesOn` was reset just before, a `play` that returns early ends the loop.
        result = play(std::exchange(link, {}), window, goesOn);
    }
    return result;
}
