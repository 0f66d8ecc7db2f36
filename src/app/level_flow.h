/*
 * Declares one object that answers as game manager, session, app info and level controller, so
 * that all four views share one state. Many answers are constants, because there is no saga or
 * daily chase to ask; the others come from the mode, the ids kept here, the player or the device.
 * WordGame gives null until Begin has made the view, so Begin comes before any use of the level.
 */
#pragma once

#include <string>

#include "app/api/game_manager.h"
#include "engine/base/event.h"
#include "engine/base/object.h"
#include "engine/base/scope.h"
#include "engine/base/task.h"
#include "engine/scene/node.h"
#include "features/api/app_info.h"
#include "hud/api/level_screen.h"
#include "puzzle/api/level_bank.h"

namespace Kestrova {
class IPlayer;
namespace Tillwick {
class PlacementCollection;
class Player;
class WordGameFeature;
}  // namespace Tillwick
}  // namespace Kestrova

// Leads the player from level to level. There is no farm yet: whoever wants to go back to it gets the next level.
class LevelFlow final : public engine::Referable,
                        public Kestrova::Tillwick::IGameManager,
                        public Kestrova::Tillwick::IGameSession,
                        public Kestrova::Tillwick::IAppInfo,
                        public Kestrova::Tillwick::Presentation::IWordGameLevelController {
public:
    using GameMode = Kestrova::Tillwick::GameMode;
    using WordGameLevelData = Kestrova::Tillwick::Presentation::WordGameLevelData;

    LevelFlow();

    // Opens the level's view and goes on with the player's next level.
    void Begin();

    // Where the mode changes, in Play and in GameModeTransition, the old one is moved to
    // _previousMode first.
    GameMode CurrentGameMode() const override { return _mode; }
    GameMode PreviousGameMode() const override { return _previousMode; }
    // Goes together with TryGetDailyChaseLevel, which gives nothing for any argument; a change to
    // one needs the other.
    bool IsDailyChaseActive() const override { return false; }
    bool IsSagaActive() const override { return false; }
    void GameModeTransition(GameMode mode, Kestrova::Tillwick::GameModeArguments arguments) override;
    Kestrova::TillwickShared::Game::WordGame* WordGame() const override { return _driver.get(); }
    engine::AssetPtr<engine::Sprite> WordGameBackground() const override;
    // There is no picture of its own for the saga, so it gets the one that the player's progress
    // picks.
    engine::AssetPtr<engine::Sprite> SagaBackground() const override { return WordGameBackground(); }

    std::string SessionId() const override { return _sessionId; }
    std::string GameModeId() const override;
    // Reads the same field as GameFunnelId below, which belongs to another interface and returns a
    // copy; a new id shows in both.
    const std::string& GameFunnelID() const override { return _gameFunnelId; }
    void SetGameFunnelID(std::string id) override { _gameFunnelId = std::move(id); }
    bool ExternalGameFunnelID() const override { return _isExternalFunnel; }
    void SetExternalGameFunnelID(bool isExternal) override { _isExternalFunnel = isExternal; }
    // Loading has no id of its own: its events carry the session's.
    std::string LoadingFunnelId() const override { return _sessionId; }
    std::string GameFunnelId() const override { return _gameFunnelId; }
    std::string PlatformName() const override { return PlatformTag(); }
    std::string Idfa() const override { return {}; }
    int VersionCode() const override { return 0; }
    bool IsInitialized() const override { return true; }
    bool IsRelease() const override { return true; }
    bool IsDegradedMode() const override { return IsDegraded(); }
    bool IsFirstRun() const override { return false; }
    bool IsInLevel() const override { return true; }
    std::string UserName() const override { return {}; }
    std::string VersionTag() const override;
    std::string PlatformTag() const override;
    // The word is dropped, as nothing here makes use of it.
    void SetWordGameWord(std::string) override {}
    void LogErrorEvent(int code, const std::string& message) override;
    bool IsDegraded() const override;

    engine::Task<std::optional<WordGameLevelData>> PickLevelAsync(int level) override;
    engine::Task<std::optional<WordGameLevelData>> GetSagaLevelAsync(int level) override;
    std::optional<WordGameLevelData> TryGetDailyChaseLevel(const std::string&) override {
        return std::nullopt;
    }

private:
    void ShowLevelCompleted();
    void PlayNext();
    // Static, with the reference as a parameter, so that the coroutine's frame holds it and can
    // test it after each wait.
    static engine::Task<void> Play(engine::Ref<LevelFlow> self);
    // Once the player has read why there is no level.
    void TryAgainAfterMessage();

    // Both are empty until Begin; Play tests the driver before it starts a level.
    engine::Ref<engine::Node> _view;
    engine::Ref<Kestrova::TillwickShared::Game::WordGame> _driver;
    GameMode _mode = GameMode::None, _previousMode = GameMode::None;
    // True from just before the driver is asked for a level until it has answered; meanwhile a
    // transition changes the mode but starts nothing.
    bool _isStarting = false;
    // Set only while TryAgainAfterMessage waits for a popup to close.
    engine::Subscription _messageClosed;
    std::string _sessionId, _gameFunnelId;
    bool _isExternalFunnel = false;
};
