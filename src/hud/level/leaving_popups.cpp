/*
 * Runs the two popups around leaving a level: the one after a lost level and the one that asks
 * before quitting. Their buttons lead to a game mode transition or to QuitLevel, and the popup is
 * hidden before either. Both look at the previous game mode to tell whether the way back goes to
 * the season room. Lives and moves decide whether another popup comes up.
 */
#include "hud/level/leaving_popups.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "hud/api/level_screen.h"
#include "hud/popups/level_event.h"
#include "level/word_game.h"
#include "puzzle/api/level_plugins.h"
#include "ui/api/popup_id.h"

namespace Crossloom {

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::CurrentLevel;
using Kestrova::Tillwick::Event;
using Kestrova::Tillwick::IGameManager;
using Kestrova::Tillwick::Presentation::ScreenSource;
using Marrowtap::PopupID;

// After a lost level -------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(LevelFailedPopup) {
    FIELD(_yesButton);
}

void LevelFailedPopup::created() {
    GenericPopup::created();
    _yesButton->onClick.subscribe(life(), [this] { PlayOn(); });
}

void LevelFailedPopup::PlayOn() {
    // Taps count only while the popup is showing, so that one popup doesn't start two transitions.
    if (!IsShowing()) return;
    const auto* level = CurrentLevel();
    // When the level can't be played, this popup isn't hidden: out_of_lives comes up, and the
    // player can tap again afterwards.
    if (level && !level->CanUserPlayLevel()) {
        if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
            popups->Show(PopupID::out_of_lives,
                         Kestrova::Tillwick::Presentation::OutOfLivesPopupInData{ScreenSource::Game},
                         {"out_of_lives", false, "LevelFailed::PlayOn", ""});
        }
        return;
    }
    Hide(false);
    if (auto* manager = AM::Find<IGameManager>())
        manager->GameModeTransition(Kestrova::Tillwick::GameMode::Word);
}

void LevelFailedPopup::OnHideButton() {
    using Kestrova::Tillwick::GameMode;
    if (!IsShowing()) return;
    auto* manager = AM::Find<IGameManager>();
    // Read before Hide and kept for after it. Outside Word mode the popup just closes, with no
    // event and no transition. When this is true manager can't be null, which the last lines rely
    // on.
    const bool isInLevel = manager && manager->CurrentGameMode() == GameMode::Word;
    if (isInLevel) {
        auto event = Event("end_level_lobby");
        Kestrova::TillwickShared::UI::AddLevelParameters(event);
        event.Send();
    }
    Hide(true);
    if (!isInLevel) return;
    const bool isSeasonal = manager->PreviousGameMode() == GameMode::SeasonRoom;
    manager->GameModeTransition(isSeasonal ? GameMode::SeasonRoom : GameMode::Vistas);
}

// Before it is over --------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(QuitGamePopup) {
    FIELD(_quitButton);
    FIELD(_keepButton);
    FIELD(_iconText);
}

void QuitGamePopup::created() {
    GenericPopup::created();
    _quitButton->onClick.subscribe(life(), [this] { Quit(); });
    _keepButton->onClick.subscribe(life(), [this] { OnHideButton(); });
}

void QuitGamePopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Clears the mark of an earlier quit, or OnHiding would skip its check for moves the next
    // time.
    _isLeft = false;
    const auto* lives = AM::Find<Kestrova::Tillwick::Presentation::ILivesManagerLogic>();
    // Hidden when lives are unlimited, since quitting costs nothing then, and also when there is
    // no lives service.
    _iconText->setActive(lives && !lives->IsUnlimitedLives());
}

void QuitGamePopup::Quit() {
    if (!IsShowing()) return;
    // Set before Hide, since OnHiding reads it to tell quitting from playing on.
    _isLeft = true;
    auto* level = CurrentLevel();
    // The event takes its parameters from the level, so it goes out before QuitLevel.
    if (level && level->Game()) {
        auto event = Event("quit_game");
        event.AddParameter("level_df", Kestrova::Tillwick::GetConfig(*level->Game()).Difficulty());
        Kestrova::TillwickShared::UI::AddLevelParameters(event);
        event.Send();
    }
    Hide(false);
    const auto* manager = AM::Find<IGameManager>();
    if (level)
        level->QuitLevel(manager && manager->PreviousGameMode() == Kestrova::Tillwick::GameMode::SeasonRoom);
}

// Closing in another way than Quit with 0 moves left brings up out_of_moves; with 1 left the level
// simply goes on.
void QuitGamePopup::OnHiding() {
    GenericPopup::OnHiding();
    const auto* level = CurrentLevel();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // The level can't go on without more moves.
    if (!_isLeft && popups && level && level->IsLevelInProgress() && level->Game()->TurnsLeft() < 1)
        popups->Show(PopupID::out_of_moves, {}, {"out_of_moves", false, "OutOfLives::RemainingMoves<=0", ""});
}

}  // namespace Crossloom
