/*
 * Sets up enough of the game to open the farm and drive it from a test. The constructor registers
 * the types, puts the services in a map keyed by type, and hands itself to AM as the provider that
 * answers lookups from that map. After that, open() runs the session until the farm has been
 * entered, and farm(), give() and stateOf() act on the farm or on the player's data. The
 * destructor undoes the global set-up while the members still exist.
 */
#pragma once

#include <any>
#include <map>
#include <string>
#include <typeindex>

#include "effects/types.h"
#include "engine/base/type_info.h"
#include "engine/draw/sorting.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "engine/types.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "lobby/types.h"
#include "player/support.h"
#include "store/types.h"
#include "story/types.h"
#include "support/hand.h"
#include "ui/popups/popup_manager.h"
#include "ui/types.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/types.h"

namespace Kestrova::Vistas {

// The farm with its screen and a player, without the rest of the game. A second one in the same folder goes on with the
// save of the first.
class FarmWorld : public IServiceProvider {
public:
    explicit FarmWorld(const TemporaryFolder& folder) : game(folder) {
        auto& types = session.get<engine::TypeRegistry>();
        engine::registerEngineTypes(types);
        Tillwick::registerEffectTypes(types);
        Marrowtap::registerUiTypes(types);
        registerVistasTypes(types);
        Tillwick::registerLobbyTypes(types);
        Kestrova::Tillwick::registerStoreTypes(types);
        Tillwick::registerStoryTypes(types);
        engine::SortingLayers::current().set({"Default", "GameTooltips", "Popups", "Tutorial", "OverAll"});
        offer<Tillwick::Player>(game.player);
        offer<Marrowtap::SaveManager>(game.saves);
        offer<Tillwick::PlacementCollection>(placements);
        offer<Tillwick::IGameManager>(manager);
        // Later offers still count, because GetService reads the map on each call; the popup
        // manager is added below.
        Tillwick::AM::SetServices(this);
        _placementSteps = engine::glide::repeat(0, -1, [this] { placements.Update(); });
        placements["AppStart"];
        placements.Invoke("AppStart");
        // The popup manager sits on a node rather than in a member, so it can be offered only once
        // the template is instantiated.
        engine::Node& popups = engine::instantiate(*engine::findTemplate("popups/popups"));
        offer<Marrowtap::IPopupManager>(*popups.get<Marrowtap::PopupManager>());
    }
    ~FarmWorld() override {
        // The tween's callback captures this and updates placements, so it is killed before any
        // member goes away.
        _placementSteps.kill();
        engine::Scene::current().clear();
        Tillwick::AM::SetServices(nullptr);
    }

    FarmController* open() {
        const auto opening = VistasSwitchController::EnterFarm();
        session.runUntil([&] { return opening.isDone(); });
        // The session runs a little longer after the opening is done, before the result is handed
        // out.
        hand.wait(0.6);
        return opening.result();
    }
    // Needs an active farm, since the pointer is dereferenced unchecked.
    FarmController& farm() { return *VistasSwitchController::ActiveFarm(); }
    void give(SkuId sku, std::int64_t amount) {
        game.player.UserInventory().Add(SkuItem(sku, amount), {"test", "test"});
    }
    template <class T>
    void offer(T& service) {
        // T is the lookup key, so offering Manager as IGameManager files it under the interface.
        // The cast crosses from there to its Object base.
        _services[std::type_index(typeid(T))] = dynamic_cast<engine::Object*>(&service);
    }
    int stateOf(const std::string& thing) {
        const auto* state = game.player.VistasState().find(thing);
        // 0 stands both for a thing with no saved state and for one whose stateId is 0.
        return state ? state->stateId : 0;
    }

    std::shared_ptr<engine::Object> GetService(
        const DependencyInjection::ServiceIdentifier& identifier) override {
        const auto found = _services.find(std::type_index(identifier.ServiceType));
        // An empty owner makes this pointer non-owning, so releasing it never deletes the service.
        // An unknown type gives null.
        return {std::shared_ptr<void>(), found == _services.end() ? nullptr : found->second};
    }
    std::vector<std::shared_ptr<engine::Object>> GetServices(
        const DependencyInjection::ServiceIdentifier&) override {
        return {};
    }

    struct Manager final : engine::Object, Tillwick::IGameManager {
        Tillwick::GameMode CurrentGameMode() const override { return mode; }
        Tillwick::GameMode PreviousGameMode() const override { return mode; }
        bool IsDailyChaseActive() const override { return false; }
        bool IsSagaActive() const override { return false; }
        void GameModeTransition(Tillwick::GameMode next, Tillwick::GameModeArguments) override {
            mode = next;
        }
        TillwickShared::Game::WordGame* WordGame() const override { return nullptr; }
        engine::AssetPtr<engine::Sprite> WordGameBackground() const override { return nullptr; }
        engine::AssetPtr<engine::Sprite> SagaBackground() const override { return nullptr; }
        Tillwick::GameMode mode = Tillwick::GameMode::Vistas;
    };

    // Declared first, so it is built before the game and destroyed after it.
    engine::Session session;
    Tillwick::Game game;
    Tillwick::PlacementCollection placements;
    Manager manager;
    Hand hand;

private:
    std::map<std::type_index, engine::Object*> _services;
    engine::Tween _placementSteps;
};

}  // namespace Kestrova::Vistas
