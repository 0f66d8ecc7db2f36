#include "app/player_data.h"

#include "analytics/api/analytics_event.h"
#include "app/api/am.h"
#include "engine/files/paths.h"
#include "platform/services.h"

using namespace Kestrova;

namespace {

// As long as there are no farms, they are all of the first one's kind.
class World final : public Tillwick::IPlayerWorld {
public:
    std::vector<std::string> Farms() const override { return {}; }
    bool IsSeasonalFarm(std::string_view) const override { return false; }
    std::vector<Location> Locations(std::string_view) const override { return {}; }
    std::optional<SeasonRoom> ActiveSeasonRoom() const override { return std::nullopt; }
    Tillwick::ILivesRefill* Lives() override { return nullptr; }
    void LogEvent(std::string_view name, std::string_view parameter,
                  const std::optional<std::string>& value) override {
        GetEventBuilder(Tillwick::AM::Find<Analytics::IAnalyticsProvider>(), std::string(name))
            .AddParameter(std::string(parameter), value)
            .Send();
    }
};

constexpr int saveFormat = 203;

}  // namespace

PlayerData::PlayerData(const std::string& appVersion)
    : _core(std::make_shared<Player2>(platform::Services::current().device.deviceId, appVersion)),
      _world(std::make_unique<World>()) {
    const std::string& folder = engine::Paths::current().persistent;
    _saves = std::make_shared<Marrowtap::SaveManager>(
        Marrowtap::SaveManager::Options{folder, folder, appVersion, saveFormat}, *_core);
    _player = std::make_shared<Tillwick::Player>(*_core, *_saves, *_world);
    _player->Initialize();
}

void PlayerData::Update() {
    if (_core->IsChanged()) _saves->SaveLocal();
}
