/*
 * Builds the player's record, the save manager and the game's side of the player, and drives their
 * saving from the frame loop. World answers the player's questions about farms and season rooms
 * from the farm data asset and from the running game, which it looks up at each call because the
 * features and the scene can come and go. The constructor makes the parts in the order in which
 * they need each other and loads at its end. After that, Update() and NoteSessionEnd() each limit
 * how often they act by a time of their own.
 */
#include "app/player_data.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "core/api/device_utilities.h"
#include "core/api/sem_version.h"
#include "engine/files/paths.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "seasonal/api/seasonal_rooms.h"
#include "vistas/api/farm_assets.h"
#include "vistas/api/vistas_switch_controller.h"

using namespace Kestrova;

namespace {

class World final : public Tillwick::IPlayerWorld {
public:
    std::vector<std::string> Farms() const override {
        std::vector<std::string> ids;
        // Without the asset there are no farms, and the other questions about farms answer with
        // nothing or false as well.
        if (_farms) {
            for (const auto* farm : _farms->Farms()) ids.push_back(farm->_farmStringType);
        }
        return ids;
    }
    bool IsSeasonalFarm(std::string_view farm) const override {
        return _farms && std::ranges::any_of(_farms->Seasonals(),
                                             [&](const auto* room) { return room->_farmStringType == farm; });
    }
    std::vector<Location> Locations(std::string_view farm) const override {
        std::vector<Location> locations;
        const auto* data = _farms ? _farms->Find(farm) : nullptr;
        if (!data) return locations;
        for (const auto& location : data->_locationsDataList) {
            if (location) locations.push_back({location->_locationId, location->_locationOrderNumber});
        }
        return locations;
    }
    // True if the given farm lacks the location while other farm data has it. A location that is
    // found nowhere gives false, as does a missing asset.
    bool IsElsewhere(std::string_view location, std::string_view farm) const override {
        const auto hasIt = [&](const auto* data) { return data && data->FindLocation(location); };
        return _farms && !hasIt(_farms->Find(farm)) && std::ranges::any_of(_farms->CombinedData(), hasIt);
    }
    std::optional<std::string> VisitedSeasonRoom() const override {
        const auto* game = Tillwick::AM::Find<Tillwick::IGameManager>();
        const auto* farms = Tillwick::AM::Scene<Tillwick::IVistasSwitchController>();
        // The scene's controller is asked just while the game is in the mode of a season room;
        // otherwise there is no visited room.
        const bool isInside = game && game->CurrentGameMode() == Tillwick::GameMode::SeasonRoom;
        return isInside && farms ? farms->SeasonalRoomFarmType() : std::nullopt;
    }
    std::optional<std::string> ActiveSeasonRoom() const override {
        const auto* rooms = Tillwick::AM::Find<Tillwick::ISeasonalRoomsFeature>();
        const auto* room = rooms ? rooms->ActiveSeasonalRoom() : nullptr;
        return room && room->IsActive() ? std::optional(room->FarmId) : std::nullopt;
    }
    Tillwick::ILivesRefill* Lives() override { return Tillwick::AM::Find<Tillwick::ILivesRefill>(); }
    void LogEvent(std::string_view name, std::string_view parameter,
                  const std::optional<std::string>& value) override {
        Tillwick::Event(std::string(name)).AddParameter(std::string(parameter), value).Send();
    }

private:
    engine::Ref<Tillwick::FarmDataCollection_SO> _farms =
        engine::findDataAsset<Tillwick::FarmDataCollection_SO>("farm/farms");
};

// Without the digits of the patch: its saves are the same.
int SaveFormatOf(const std::string& appVersion) {
    // The integer division drops the last two digits of the version code: 10203 and 10217 both
    // give 102. A version that can't be parsed gives 0.
    const auto version = Versioning::SemVersion::TryParse(appVersion);
    return version ? version->ToVersionCode() / 100 : 0;
}

}  // namespace

PlayerData::PlayerData(const std::string& appVersion)
    : _core(std::make_shared<Player2>(AppUtility::GetDefaultUserId(), appVersion)),
      _world(std::make_unique<World>()) {
    const std::string& folder = engine::Paths::current().persistent;
    // The save manager takes the record by reference, and the player takes the record, the save
    // manager and the world, so each must exist before the one that uses it.
    _saves = std::make_shared<Marrowtap::SaveManager>(
        Marrowtap::SaveManager::Options{folder, folder, appVersion, SaveFormatOf(appVersion)}, *_core);
    _player = std::make_shared<Tillwick::Player>(*_core, *_saves, *_world);
    _player->Initialize();
}

void PlayerData::Update() {
    const double now = engine::Session::current().clock().realtime();
    // With a cool-down of 1 and a save at 10.0, a change at 10.4 waits until the clock has passed
    // 11.0. Unchanged data doesn't move _lastSaveTime, so the first change after a long rest is
    // saved at once.
    if (!_core->IsChanged() || now - _lastSaveTime <= _saveCooldown) return;
    _saves->SaveLocal();
    _lastSaveTime = now;
}

void PlayerData::NoteSessionEnd() {
    const engine::DateTime now = engine::utcNow();
    // _sessionEndTimer is the time until which nothing is noted: after a note at 12:00:00 the next
    // one comes after 12:00:20.
    if (now <= _sessionEndTimer) return;
    _core->UpdateSessionEndTime(now);
    _sessionEndTimer = now + engine::TimeSpan::fromSeconds(20);
}
