#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/api/analytics_event.h"
#include "engine/base/enum.h"
#include "engine/base/event.h"
#include "engine/base/task.h"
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
    bool force = false;        // asks for levels: only the mode changes, nothing starts
    bool inAppActions = true;  // what wants the player's attention may show itself afterwards
    bool dailyChase = false;   // a level of the daily chase
    bool saga = false;         // a level of the saga
    std::vector<Analytics::AnalyticsEventParameter> eventParams =
        {};  // of the event of entering a seasonal room
};

// Leads the game from the farm into levels and seasonal rooms and back.
class IGameManager {
public:
    virtual ~IGameManager() = default;
    virtual GameMode CurrentGameMode() const = 0;
    // Before the last change.
    virtual GameMode PreviousGameMode() const = 0;
    virtual bool IsDailyChaseActive() const = 0;
    virtual bool IsSagaActive() const = 0;
    // Levels may be refused, with a message for the player: then nothing changes.
    virtual void GameModeTransition(GameMode mode, GameModeArguments arguments = {}) = 0;
    // The mode before and the new one, when its scene stands. Levels of the saga aren't announced.
    engine::Event<GameMode, GameMode> GameModSwitched;

    // Every later switch to a seasonal room leads to this one, too.
    virtual void MoveToSeasonalRoom(std::string farmId, bool isOpenFarmNavigationOnReturn,
                                    std::vector<Analytics::AnalyticsEventParameter> eventParams) {}
    virtual engine::Task<void> SwitchToSeasonalRoomAsync(std::string seasonalName, bool runInApps) {
        return engine::doneTask();
    }
    virtual bool IsNeedToOpenFarmNavigation() const { return false; }

    // The sign that something is being loaded.
    virtual void StartLoadingCircle() {}
    virtual void StopLoadingCircle() {}

    // Of the level that is being loaded or played; none on the farm.
    virtual TillwickShared::Game::WordGame* WordGame() const = 0;

    // Pictures behind the levels. Whoever is about to enter one awaits the first of these, or the second for the saga.
    virtual engine::Task<void> ChangeBackgroundsAsync() { return engine::doneTask(); }
    virtual engine::Task<void> PreloadSagaBackgroundAsync() { return engine::doneTask(); }
    // The player has asked for a level that isn't there yet: asking again changes nothing.
    virtual bool IsLevelOnItsWay() const { return false; }
    // Where the player is can still be seen and touched, but he is leaving: nothing begins there any more.
    virtual bool IsLeaving() const { return false; }
    virtual engine::AssetPtr<engine::Sprite> WordGameBackground() const = 0;
    virtual engine::AssetPtr<engine::Sprite> SagaBackground() const = 0;
};

// A window on the farm that is no popup. While it is open, it registers itself, and the back key closes it.
class IFarmWindow {
public:
    virtual ~IFarmWindow() = default;
    virtual void Close() = 0;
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
