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
    // Saves what has changed, at most once in the cool-down. Each frame.
    void Update();
    // In seconds; below 0 it is one second.
    void SetSaveCooldown(double seconds) { _saveCooldown = seconds < 0 ? 1 : seconds; }
    // Keeps the end of this session in the record, every 20 seconds. Each frame.
    void NoteSessionEnd();
    // Returns when everything is on the disk. A failure is logged, and the next save tries again.
    void SaveNow() { _saves->SaveNow(); }
    void SaveAndLeave() { _saves->SaveAndLeave(); }

private:
    std::shared_ptr<Kestrova::Player2> _core;
    std::unique_ptr<Kestrova::Tillwick::IPlayerWorld> _world;
    std::shared_ptr<Marrowtap::SaveManager> _saves;
    std::shared_ptr<Kestrova::Tillwick::Player> _player;
    double _saveCooldown = 0, _lastSaveTime = 0;
    engine::DateTime _sessionEndTimer;
};
