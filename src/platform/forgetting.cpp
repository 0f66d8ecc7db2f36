/*
 * Deletes the player's data in two steps: forgetPlayer only leaves a marker file, and
 * finishForgetting, called at a later start, does the deleting when it finds the marker. This way
 * nothing is removed while the running session may still use or write it. Only the top level of
 * the three folders is searched, by name.
 */
#include "platform/forgetting.h"

#include <algorithm>
#include <string_view>

#include "engine/base/log.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"

namespace platform {
namespace {

// By name, and not the whole folder: players may have chosen one that holds other things, too.
constexpr std::string_view folders[] = {"AnalyticsV2",  "Banks", "Configuration", "Downloads", "ImageCache",
                                        "Localization", "Logs",  "SagaBanks",     "Services",  "Support"};

std::string marker() {
    return engine::files::join(engine::Paths::current().persistent, "forget-player");
}

}  // namespace

void forgetPlayer() {
    engine::files::replace(marker(), "");
}

void finishForgetting() {
    engine::guarded("Forgetting a player", [] {
        if (!engine::files::exists(marker())) return;
        const engine::Paths& paths = engine::Paths::current();
        for (const std::string& folder : {paths.persistent, paths.privateData, paths.cache}) {
            for (const auto& entry : engine::files::list(folder)) {
                // Each farm has a folder of texts, "Localization.TheFarm".
                const std::string name = entry.name.substr(0, entry.name.find('.'));
                if (entry.isFolder && std::ranges::find(folders, name) != std::end(folders))
                    engine::files::removeFolder(entry.path);
                // Prefixes also catch names with endings or numbers, such as "save2.bak". The
                // marker's own name matches none of them, so it outlasts the loop.
                const bool isPlayers = entry.name.starts_with("save") ||
                                       entry.name.starts_with("preferences") || entry.name == "prefs.bin";
                if (!entry.isFolder && isPlayers) engine::files::remove(entry.path);
            }
        }
        // Last, so that a run which is stopped halfway leaves the marker and the next start goes
        // through the folders again.
        engine::files::remove(marker());
    });
}

}  // namespace platform
