#pragma once

#include <cstdint>
#include <string>

#include "engine/base/enum.h"
#include "engine/draw/sprite.h"

namespace Kestrova::TillwickShared::Game {
class WordGame;
}

namespace Kestrova::Tillwick {

// Bits, so that one value can stand for several modes.
ENGINE_ENUM(GameMode, int, None = 0, Vistas = 1, Word = 2, Bonus = 4, Pvp = 8, SeasonRoom = 16,
            Word_Bonus = 6, Level = 14, All = 268435455)

constexpr bool HasMode(GameMode modes, GameMode mode) {
    return (static_cast<int>(modes) & static_cast<int>(mode)) != 0;
}

struct GameModeArguments {
    bool force = false;
    bool inAppActions = true;
    bool dailyChase = false;
    bool saga = false;
};

// Leads the game from the farm into levels and seasonal rooms and back.
class IGameManager {
public:
    virtual ~IGameManager() = default;
    virtual GameMode CurrentGameMode() const = 0;
    virtual GameMode PreviousGameMode() const = 0;
    virtual bool IsDailyChaseActive() const = 0;
    virtual bool IsSagaActive() const = 0;
    virtual void GameModeTransition(GameMode mode, GameModeArguments arguments = {}) = 0;
    // The sign that something is being loaded goes, if it is shown.
    virtual void StopLoadingCircle() {}
    // Of the level that is being loaded or played; none on the farm.
    virtual TillwickShared::Game::WordGame* WordGame() const = 0;
    virtual engine::AssetPtr<engine::Sprite> WordGameBackground() const = 0;
    virtual engine::AssetPtr<engine::Sprite> SagaBackground() const = 0;
};

// What the running game knows of itself beside its services.
class IGameSession {
public:
    virtual ~IGameSession() = default;
    virtual std::string SessionId() const = 0;
    // "in_level", "lobby", "seasonal" or empty.
    virtual std::string GameModeId() const = 0;
    // The flow of the level that is being played or about to begin.
    virtual const std::string& GameFunnelID() const = 0;
    virtual void SetGameFunnelID(std::string id) = 0;
    // Set by whoever has chosen the next level's flow already; the level takes it and clears the flag.
    virtual bool ExternalGameFunnelID() const = 0;
    virtual void SetExternalGameFunnelID(bool isExternal) = 0;
    // The word that a reminder names when the player stays away; empty for none.
    virtual void SetWordGameWord(std::string word) = 0;
    virtual void LogErrorEvent(int code, const std::string& message) = 0;
    virtual bool IsDegraded() const = 0;
};

}  // namespace Kestrova::Tillwick
