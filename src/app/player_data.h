#pragma once

#include <memory>

#include "player/api/player.h"
#include "player/api/player_world.h"
#include "player/api/save_manager.h"

// The player of this device: his record, what the game keeps beside it, and the file that both are saved in. Loaded when
// it is made.
class PlayerData final {
public:
    explicit PlayerData(const std::string& appVersion);

    const std::shared_ptr<Kestrova::Player2>& Core() const { return _core; }
    const std::shared_ptr<Kestrova::Tillwick::Player>& Player() const { return _player; }
    const std::shared_ptr<Marrowtap::SaveManager>& Saves() const { return _saves; }

    // Loading is over: changes are saved from now on.
    void Begin() { _saves->UnsetInitFlag(); }
    // Saves what has changed. Each frame.
    void Update();
    // Returns when everything is on the disk.
    void SaveNow() { _saves->SaveNow(); }

private:
    std::shared_ptr<Kestrova::Player2> _core;
    std::unique_ptr<Kestrova::Tillwick::IPlayerWorld> _world;
    std::shared_ptr<Marrowtap::SaveManager> _saves;
    std::shared_ptr<Kestrova::Tillwick::Player> _player;
};
