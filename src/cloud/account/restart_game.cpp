/*
 * Takes down the scene and quits the main loop, having noted that another session is wanted. All
 * of it is posted to the main loop, so that the caller, often a handler inside the scene, isn't
 * destroyed while it still runs.
 */
#include "cloud/account/restart_game.h"

#include "engine/base/async.h"
#include "engine/base/session.h"
#include "engine/scene/main_loop.h"
#include "engine/scene/scene.h"
#include "platform/launch_link.h"

namespace Kestrova::Tillwick {

void RestartGame(std::function<void()> between) {
    engine::postToMain([between = std::move(between)] {
        // An answer that is still on its way would find nobody any more.
        engine::Session::current().abandonOperations();
        engine::Scene& scene = engine::Scene::current();
        // The roots are asked for again after each one, since destroying it may change the list.
        for (auto roots = scene.roots(); !roots.empty(); roots = scene.roots()) roots.back()->destroy();
        if (between) engine::guarded("Between two games", between);
        engine::Session::current().get<platform::NextSession>().isWanted = true;
        engine::MainLoop::current().quit();
    });
}

}  // namespace Kestrova::Tillwick
