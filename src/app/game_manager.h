#pragma once

#include "app/asset_info.h"
#include "app/curtain.h"
#include "app/level_backgrounds.h"
#include "core/api/disposable.h"
#include "effects/bool_effect_variants.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"
#include "features/api/game_manager.h"
#include "puzzle/api/level_rules.h"

namespace Kestrova {

// Switches the game between the farm, its seasonal rooms and the levels. The farm stays loaded while a level is played; a
// level's view is made anew for each visit, and stays as long as the player goes from level to level.
class GameManager final : public engine::Component, public Tillwick::IGameManager {
    ENGINE_TYPE(GameManager, engine::Component)

public:
    using GameMode = Tillwick::GameMode;
    using GameModeArguments = Tillwick::GameModeArguments;

    // Starts the game's flow on the farm. Ends when the farm is on show, or has led the player on.
    engine::Task<void> Begin();
    // Loading is over: everybody may show what he has for the player.
    void AppLoaded();
    // The back key closes what is open, or asks whether to leave. Before the updates of all components.
    void HandleBackKey();

    GameMode CurrentGameMode() const override { return _currentGameMode; }
    GameMode PreviousGameMode() const override { return _previousGameMode; }
    bool IsDailyChaseActive() const override { return _levelType == LevelType::DailyChase; }
    bool IsSagaActive() const override { return _levelType == LevelType::Saga; }
    void GameModeTransition(GameMode mode, GameModeArguments arguments) override;
    void MoveToSeasonalRoom(std::string farmId, bool isOpenFarmNavigationOnReturn,
                            std::vector<Analytics::AnalyticsEventParameter> eventParams) override;
    engine::Task<void> SwitchToSeasonalRoomAsync(std::string seasonalName, bool runInApps) override;
    bool IsNeedToOpenFarmNavigation() const override { return _isNeedToOpenFarmNavigationPopup; }
    void StartLoadingCircle() override { PlayLoadingCircle(true); }
    void StopLoadingCircle() override { PlayLoadingCircle(false); }
    TillwickShared::Game::WordGame* WordGame() const override;

    engine::Task<void> ChangeBackgroundsAsync() override { return _backgrounds.ChangeAsync(); }
    engine::Task<void> PreloadSagaBackgroundAsync() override { return _backgrounds.PreloadSagaAsync(); }
    bool IsLevelOnItsWay() const override { return _change == Change::ToLevel || _backgrounds.IsChanging(); }
    bool IsLeaving() const override { return _change == Change::Leaving || IsLevelOnItsWay(); }
    engine::AssetPtr<engine::Sprite> WordGameBackground() const override { return _backgrounds.WordGame(); }
    engine::AssetPtr<engine::Sprite> SagaBackground() const override { return _backgrounds.Saga(); }

    void created() override;
    void destroyed() override;

private:
    using SelfRef = engine::Ref<GameManager>;
    using LevelType = Tillwick::LevelType;

    // Where the change of modes stands.
    enum class Change {
        None,     // the player is there, or sees how it is loaded
        Message,  // he is told first why he couldn't enter the last level
        ToLevel,  // until its screen stands
        Leaving,  // the curtain closes over what he leaves
        ToRoom    // until it is loaded
    };
    // Takes the place of the one before. Whoever waits for a part of that knows it by its number, and does nothing more.
    int Begin(Change change);
    bool IsOn(int number) const { return number == _changes; }

    static engine::Task<void> Start(SelfRef self);
    // Tells the player when he can't enter a level now.
    bool CanEnterLevel() const;
    void ReleaseLevelScreen();

    static engine::Task<void> LeaveLevel(SelfRef self, GameModeArguments arguments);
    static engine::Task<void> ShowFarm(SelfRef self, bool runInApps);
    void RunSequencer(bool runInApps);

    // The farm of the room to enter: the one that was chosen last, or that which runs now. Empty for none.
    std::string SeasonalRoom() const;
    static engine::Task<void> ShowSeasonalRoom(SelfRef self, GameModeArguments arguments);
    static engine::Task<void> UntilRoomIsShown(SelfRef self);

    static engine::Task<void> StartLevelInternal(SelfRef self, LevelType levelType);
    void OnLevelScreenLoaded(engine::Node* screen, LevelType levelType);
    static engine::Task<void> TryAgainAfterMessage(SelfRef self, GameModeArguments arguments);
    void PlayLoadingCircle(bool on);

    AssetInfo wordGameAsset;
    engine::Ref<Tillwick::BoolEffectVariants> loadingCircle;
    engine::Ref<Curtain> _curtain;
    engine::Tween _circleWait;
    bool _isCircleShown = false;

    GameMode _currentGameMode = GameMode::None, _previousGameMode = GameMode::None;
    Change _change = Change::None;
    int _changes = 0;
    LevelType _levelType = LevelType::Main;
    bool _levelWasMissing = false;  // the last one that was asked for couldn't be had
    std::string _moveToSeasonalRoom;
    bool _isNeedToOpenFarmNavigationPopup = false;
    double _lastWindowAt = -1;
    LevelBackgrounds _backgrounds;
    std::shared_ptr<IDisposable> _stateMachineHandle;
    engine::CompletionSource<void> _begun;
};

}  // namespace Kestrova
