/*
 * Works out how far the farms may be played and whether the player has come to that point.
 * ChooseState picks one entry of the configuration, SetContentState keeps it and marks its farm as
 * unfinished, and IsOutOfContent compares the player's last task with it. That answer is false
 * until the feature is initialised and enabled. AddFarmFeatures registers the feature and the
 * loader of the characters with the host.
 */
#include "vistas/farm/content_availability_feature.h"

#include <algorithm>
#include <ranges>

#include "core/api/logging.h"
#include "engine/base/session.h"
#include "engine/scene/scene_data.h"
#include "features/api/app_info.h"
#include "features/api/feature_collection.h"
#include "host/api/am.h"
#include "host/api/hosting.h"
#include "host/api/service_alias.h"
#include "player/api/player.h"
#include "vistas/api/farm_features.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/loading/character_loader.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::VistasContentAvailabilityConfig;
using Tillwick::VistasContentAvailabilityStateDto;

std::string VistasContentAvailabilityInfo::ToString() const {
    // The ordinal shows only from 1 on: "Orchard:3 (2) id:17", but "Orchard:3 id:17" for 0.
    const std::string part = SubLocationOrdinal >= 1 ? " (" + std::to_string(SubLocationOrdinal) + ")" : "";
    return FarmId + ":" + std::to_string(LocationIndex) + part + " id:" + std::to_string(ConfigId);
}

VistasContentAvailabilityFeature::VistasContentAvailabilityFeature(Tillwick::FeatureContext& context,
                                                                   Tillwick::IFarmDataSet& farms)
    : AbstractFeature(context, Tillwick::ProductFeatureAttribute("VistasContentAvailabilityFeature")),
      _farmData(farms) {}

void VistasContentAvailabilityFeature::LogError(std::string_view problem) {
    Logging::Error(Logger(), "[" + Tag() + "] " + std::string(problem));
}

engine::Task<void> VistasContentAvailabilityFeature::InitializeAsync(
    std::shared_ptr<const VistasContentAvailabilityConfig> config, engine::CancelToken) {
    if (const VistasContentAvailabilityStateDto* state = ChooseState(config.get())) {
        // Negative indexes from the configuration count as 0. The fields are copied here, since
        // state points into config.
        SetContentState({state->f, std::max(state->l, 0), std::max(state->sl, 0), state->id});
    } else {
        LogError("Invalid config data");
        SetContentState({});
    }
    return engine::doneTask();
}

void VistasContentAvailabilityFeature::SetContentState(VistasContentAvailabilityInfo state) {
    // The flag is written for each farm of Farms(), so a new state also resets the farm that the
    // former one marked. Farms that are only in Seasonals() keep theirs.
    _contentState = std::move(state);
    // The farm up to which players may go isn't finished: it will have more tasks than are there.
    for (Tillwick::FarmData_SO* farm : _farmData.Farms()) {
        farm->IsFarmDeveloped = farm->_farmStringType != _contentState.FarmId;
    }
    Logging::Info(Logger(), "[" + Tag() + "] Content state is set to " + _contentState.ToString());
}

const VistasContentAvailabilityStateDto* VistasContentAvailabilityFeature::ChooseState(
    const VistasContentAvailabilityConfig* config) {
    if (!config || config->items.empty()) return nullptr;
    const std::int64_t version = Context().AppInfo.VersionCode();
    const std::int64_t now = engine::utcNow().toUnixSeconds();
    // vmin and vmax are inclusive, and 0 or less means no limit on that side; s_ts is the first
    // second at which the entry counts. An entry naming a farm that isn't in the data is passed
    // over.
    const auto isOpen = [&](const VistasContentAvailabilityStateDto& state) {
        return version >= std::max<std::int64_t>(state.vmin, 0) &&
               (state.vmax <= 0 || version <= state.vmax) && state.s_ts <= now && _farmData.Find(state.f);
    };
    // The last open entry wins, so the order in the configuration matters. With starts at 100, 200
    // and 300 and now at 250, the second is taken, although the first is open too.
    const auto latestFirst = config->items | std::views::reverse;
    const auto found = std::ranges::find_if(latestFirst, isOpen);
    if (found == latestFirst.end()) LogError("No matching content state available, using the first one");
    // The fallback skips the tests of version, date and farm; only an empty farm id turns it down.
    // state refers into config->items, so the returned pointer lasts no longer than the config.
    const auto& state = found == latestFirst.end() ? config->items.front() : *found;
    return state.f.empty() ? nullptr : &state;
}

bool VistasContentAvailabilityFeature::IsOutOfContent() const {
    if (!IsInitializedAndEnabled()) return false;
    const std::string& farm = _contentState.FarmId;
    const auto last = AM::Get<Tillwick::Player>().LastTaskStatusForFarm(farm);
    if (!last || last->farm != farm) return false;
    const FarmController* active = VistasSwitchController::ActiveFarm();
    const TaskGroup* group = active ? active->TaskGroupsC().GetTaskGroup(last->group) : nullptr;
    // With a limit of 3, a finished location of ordinal 3 is the end, one of ordinal 2 isn't. An
    // unfinished location, or no active farm to look in, leaves the answer to TasksUtility.
    if (group && IsLocationComplete(*group)) return group->ordinal >= _contentState.LocationIndex;
    return !TasksUtility::IsUserCanContinueVistas(_contentState, _farmData, farm, last->group, true);
}

bool VistasContentAvailabilityFeature::IsLocationComplete(const TaskGroup& group) {
    const auto& player = AM::Get<Tillwick::Player>();
    const auto done = player.GetCompletedTaskStatuses(group.farm);
    // Complete means as many done statuses as the location has tasks: 4 of 5 isn't enough.
    return player.HasAnyTasks(group.farm) && std::ranges::count(done, group.name, [](const auto& status) {
                                                 return status->group;
                                             }) == std::ssize(group.tasks);
}

namespace {

// Those of the story who don't ship inside its screen.
void AddCharacters(IServiceCollection& services) {
    using Tillwick::Infrastructure::CharacterLoader;
    services.AddSingleton<CharacterLoader>([](IServiceProvider&) {
        const auto* cast = engine::findDataAsset<Tillwick::CharacterSetData_SO>("story/characters/cast");
        return std::make_unique<CharacterLoader>(cast ? cast->GetCharacters()
                                                      : std::map<std::string, engine::AssetReference>());
    });
    AddAlias<Tillwick::ICharacterLoader, CharacterLoader>(services);
    Hosting::AddHostInitializer(
        services,
        [](IServiceProvider& provider) { provider.Get<CharacterLoader>().InitializeAsync({}).forget(); },
        "Characters");
}

}  // namespace

void AddFarmFeatures(IServiceCollection& services) {
    Features::AddFeature<VistasContentAvailabilityFeature>(services, [](IServiceProvider& provider) {
        auto* farms = engine::findDataAsset<Tillwick::FarmDataCollection_SO>("farm/farms");
        // The feature keeps a reference to the farms, so it can't be built without them.
        if (!farms) throw engine::Error::invalidOperation("The data of the farms is missing.");
        return std::make_unique<VistasContentAvailabilityFeature>(provider.Get<Tillwick::FeatureContext>(),
                                                                  *farms);
    });
    AddAlias<IVistasContentAvailability, VistasContentAvailabilityFeature>(services);
    AddCharacters(services);
}

}  // namespace Kestrova::Vistas
