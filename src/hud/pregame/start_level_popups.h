#pragma once

#include <vector>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "features/api/game_manager.h"
#include "hud/api/level_screen.h"
#include "hud/pregame/hint_button.h"
#include "ui/api/popup.h"

// What stands between the wish to play and the level.

namespace Kestrova::Tillwick::Presentation {

struct StartLevelPopupInData {
    ScreenSource Source = ScreenSource::None;
    Tillwick::GameMode GameMode = Tillwick::GameMode::All;  // to play in
    bool AllowClosure = false;
};

struct StartLevelPreGameBoosterPopupInData {
    ScreenSource Source = ScreenSource::None;
    bool AllowClosure = false;
    int NextLevel = 0;  // of the saga
    bool IsSagaMode = false;
};

// To the next level of the kind: on the level's screen, if that is open, otherwise from the farm to it.
engine::Task<void> SwitchToWordGame(GameMode mode, bool isSaga);

// Names the level, and begins it.
class StartLevelPopup final : public Marrowtap::GenericPopup<StartLevelPopupInData> {
    ENGINE_TYPE(StartLevelPopup, Marrowtap::APopup)

public:
    void created() override;
    void OnHideButton() override;

protected:
    void OnShowing(const StartLevelPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void PlayGame();

    engine::Ref<engine::Text> _headerText;
    engine::Ref<engine::Button> _playButton, _closePopupButton;
    GameMode modeToStart = GameMode::Word;
};

// Lets the player choose boosters for the level, too.
class StartLevelPreGameBoostersPopup final
    : public Marrowtap::GenericPopup<StartLevelPreGameBoosterPopupInData> {
    ENGINE_TYPE(StartLevelPreGameBoostersPopup, Marrowtap::APopup)

public:
    void created() override;
    void OnHideButton() override;

protected:
    void OnShowing(const StartLevelPreGameBoosterPopupInData* data,
                   engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void InitHintButtons();
    void OnHintClick(HintButton& button);
    void SetSKUAmount(HintButton& button);
    void OnBalanceUpdate();
    static engine::Task<void> UpdateBadgeState(engine::Ref<StartLevelPreGameBoostersPopup> self);
    void PlayGame();

    engine::Ref<engine::Text> headerText;
    std::vector<engine::Ref<HintButton>> hintButtons;
    engine::Ref<engine::Button> _playButton, _closePopupButton;
    engine::Ref<engine::Node> _hardBadge, _toughBadge;
    engine::Ref<PreGameHintsTooltipView> _pregameBoosterActivateTip;
    bool _inSagaMode = false;
};

}  // namespace Kestrova::Tillwick::Presentation
