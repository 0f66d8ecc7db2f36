/*
 * Replaces the placeholders in an address with facts about the player and the device. Player must
 * be registered, while the three id services may be missing and then leave an empty value.
 * Placeholders that are not in the table stay as they are.
 */
#include "player/api/url_params.h"

#include "engine/base/text.h"
#include "engine/http/uri.h"
#include "host/api/app_identifiers.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick {

std::string UpdateUrlParams(std::string url, IServiceProvider& services) {
    using namespace App::Identifiers;
    // An address without a brace needs no service at all.
    if (url.find('{') == std::string::npos) return url;
    const auto& player = services.Get<Player>();
    const auto* advertising = services.Find<IAdvertisingId>();
    const auto* app = services.Find<IAppSetId>();
    const auto* device = services.Find<IDeviceId>();
    // The last task in the current farm's list, open or not; "none" stands in when the list is
    // empty.
    const TaskStatusPtr task = player.LastTaskStatusForFarm();
    const std::string advertisingId = advertising ? advertising->Adid().Id : "";
    for (const auto& [name, value] : std::initializer_list<std::pair<const char*, std::string>>{
             {"{uid}", player.Core().UserId()},
             {"{level}", std::to_string(player.LastLevelWon())},
             {"{gaid}", advertisingId},
             {"{asid}", app ? app->Asid().Id : ""},
             {"{idfa}", advertisingId},
             {"{idfv}", device ? device->DeviceId().value_or("") : ""},
             {"{task}", task ? task->task : "none"},
             {"{coins}", std::to_string(player.Coins())},
             {"{shovels}", std::to_string(player.Shovels())},
             {"{p}", player.Core().IsPayer() ? "True" : "False"}}) {
        // Encodes the value alone, since encoding the whole address would also change its own
        // separators.
        url = engine::replaceAll(std::move(url), name, engine::encodeUriPart(value));
    }
    return url;
}

}  // namespace Kestrova::Tillwick
