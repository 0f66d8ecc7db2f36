/*
 * Runs the two dialogs that stand before a level, and the switch from them to the level itself. On
 * showing, both read the player's next level index, set the header and begin a new game funnel.
 * Their play buttons hide the popup and hand over to SwitchToWordGame(), which goes on in the open
 * word game or asks the game manager for a transition. The booster dialog keeps the choices in
 * PreGameBoosterController: its buttons show what the controller answered, and the choices must be
 * cleared before the buttons are set up.
 */
#include "hud/pregame/start_level_popups.h"

#include "core/api/analytics_event.h"
#include "data/api/configuration.h"
#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/links.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "hud/pregame/pre_game_booster_controller.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/level_plugins.h"
#include "seasonal/api/level_features.h"
#include "ui/api/localization.h"

namespace Kestrova::Tillwick::Presentation {

using TillwickShared::Controllers::PreGameBoosters::PreGameBoosterController;

namespace {

void SetLevelHeader(const engine::Ref<engine::Text>& header, int level) {
    if (header)
        header->setText(Localized("play_level.popup.level_id", "Level") + " " + std::to_string(level));
}

// The level that is about to begin belongs to the flow that begins here.
void BeginGameFunnel(int level) {
    // The id goes into the session before the event is built, because the event reads it back from
    // there. Level 1 has an event name of its own and carries no level_config_id.
    auto* session = AM::Find<IGameSession>();
    if (!session) return;
    session->SetGameFunnelID(engine::newId32());
    session->SetExternalGameFunnelID(true);
    auto event = Event(level == 1 ? "level_1_dialog_shown" : "level_x_dialog_shown");
    if (level != 1) event.AddParameter("level_config_id", AM::Get<Player>().NextLevelIndex());
    event.AddParameter("game_funnel_id", session->GameFunnelID()).Send();
}

// Both popups call this from OnHiding(), so the event doesn't tell whether the player pressed play
// or closed the dialog.
void SendDialogClosed() {
    Event("level_x_dialog_close").AddParameter("level_config_id", "none").Send();
}

bool IsNextLevelThere() {
    // Without a level controller the answer is true, so its absence doesn't keep the player from
    // playing.
    auto* levels = AM::Find<IWordGameLevelController>();
    return !levels || levels->CheckNextLevel();
}

// Gives None when there is no manager. A caller that gets Word back therefore knows that the
// manager exists.
GameMode CurrentMode() {
    const auto* manager = AM::Find<IGameManager>();
    return manager ? manager->CurrentGameMode() : GameMode::None;
}

}  // namespace

engine::Task<void> SwitchToWordGame(GameMode mode, bool isSaga) {
    auto* manager = AM::Find<IGameManager>();
    // A second request while a level is on its way is dropped, so two levels can't be started over
    // each other.
    if (!manager || manager->IsLevelOnItsWay()) co_return;
    // From the end of a level, the next one begins on the same screen.
    if (manager->CurrentGameMode() == GameMode::Word && mode == GameMode::Word && manager->WordGame() &&
        manager->WordGame()->Game()) {
        const auto* saga = AM::Find<ISagaFeature>();
        // If the saga was asked for but its feature isn't there, the other branch plays the
        // ordinary next level.
        if (isSaga && saga) {
            co_await manager->WordGame()->StartLevelAsync(LevelType::Saga, saga->SelectedLevel(), false,
                                                          true);
        } else {
            co_await manager->ChangeBackgroundsAsync();
            // The word game is looked up again because it may have gone while the backgrounds were
            // changing.
            if (manager->WordGame()) co_await manager->WordGame()->PlayLevel();
        }
        co_return;
    }
    // Coming from another mode, the background is awaited first, so the transition doesn't begin
    // before that is done. In Word mode without a running game, the transition starts at once.
    if (manager->CurrentGameMode() != GameMode::Word) {
        if (isSaga) {
            co_await manager->PreloadSagaBackgroundAsync();
        } else {
            co_await manager->ChangeBackgroundsAsync();
        }
    }
    manager->GameModeTransition(mode, {.saga = isSaga});
}

// Without boosters --------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(StartLevelPopup) {
    FIELD(_headerText);
    FIELD(_playButton);
    FIELD(_closePopupButton);
}

void StartLevelPopup::created() {
    GenericPopup::created();
    _playButton->onClick.subscribe(life(), [this] { PlayGame(); });
    _closePopupButton->onClick.subscribe(life(), [this] { OnHideButton(); });
}

void StartLevelPopup::OnShowing(const StartLevelPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const auto& player = AM::Get<Player>();
    const int level = player.NextLevelIndex();
    SetLevelHeader(_headerText, level);
    // All is the default of the data and names no mode to start in, so it becomes Word, as does
    // missing data. Any other value is kept.
    modeToStart = data && data->GameMode != GameMode::All ? data->GameMode : GameMode::Word;
    const bool allowsClosure = data && data->AllowClosure;
    // One answer rules the back key and the close button alike. Without data the popup can't be
    // closed, which leaves only the play button.
    _isDissmissable = canAndroidBackClosePopup = allowsClosure;
    _closePopupButton->node().setActive(allowsClosure);
    BeginGameFunnel(level);
}

void StartLevelPopup::OnHiding() {
    GenericPopup::OnHiding();
    SendDialogClosed();
}

void StartLevelPopup::PlayGame() {
    if (!IsShowing()) return;
    Hide(false);
    // The popup is hidden before this check: if there is no next level, it closes and nothing
    // begins. The booster popup checks first and stays open instead.
    if (!IsNextLevelThere()) return;
    auto* boosters = AM::Find<PreGameBoosterController>();
    // Only for players who don't choose boosters before levels. For the others, InitHintButtons()
    // and OnHintClick() settle what is active.
    if (boosters && !PreGameBoosterController::IsPreGameBoostersReady() &&
        IsPlayerIn(GetUnlimitedBoostersWithoutPopupSegments)) {
        boosters->ActivateUnlimitedPregameBoosters();
    }
    const auto* manager = AM::Find<IGameManager>();
    // CurrentMode() is Word only if a manager was found, so the pointer can be used here without
    // another check. The event describes the game that is still open, and so it has to be sent
    // before the switch replaces that game.
    const auto* level = CurrentMode() == GameMode::Word ? manager->WordGame() : nullptr;
    if (level && level->Game()) {
        Event("level_restarted")
            .AddParameter("level_config_id", GetConfigId(*level->Game()))
            .AddParameter("level_id", level->Game()->Level().LevelId())
            .AddParameter("game_funnel_id", level->Game()->Id())
            .Send();
    }
    SwitchToWordGame(modeToStart, false).forget();
}

void StartLevelPopup::OnHideButton() {
    if (!IsShowing()) return;
    Hide(false);
    auto* manager = AM::Find<IGameManager>();
    // Leads to the vistas from any other mode; a player who is already there just sees the popup
    // go.
    if (manager && manager->CurrentGameMode() != GameMode::Vistas)
        manager->GameModeTransition(GameMode::Vistas, {.force = true});
}

// With boosters -----------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(StartLevelPreGameBoostersPopup) {
    FIELD(headerText);
    FIELD(hintButtons);
    FIELD(_playButton);
    // The layout may leave this button out, so created() connects it only when it is there.
    OPTIONAL(_closePopupButton);
    FIELD(_hardBadge);
    FIELD(_toughBadge);
    FIELD(_pregameBoosterActivateTip);
}

void StartLevelPreGameBoostersPopup::created() {
    GenericPopup::created();
    _playButton->onClick.subscribe(life(), [this] { PlayGame(); });
    if (_closePopupButton) _closePopupButton->onClick.subscribe(life(), [this] { OnHideButton(); });
    const auto* costs = AM::Find<SkuCostProvider>();
    for (const auto& button : hintButtons) {
        if (!button) continue;
        // A button shows only if a cost is known for its booster. Without a cost provider, all of
        // them are hidden.
        button->node().setActive(costs && costs->TryGetCostInfo(button->Sku));
        if (button->MainButton()) {
            button->MainButton()->onClick.subscribe(
                life(), [this, pressed = button.get()] { OnHintClick(*pressed); });
        }
    }
}

void StartLevelPreGameBoostersPopup::OnShowing(const StartLevelPreGameBoosterPopupInData* data,
                                               engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Choices of an earlier showing must go before InitHintButtons() makes new ones; cleared
    // later, the new ones would be lost too.
    if (auto* boosters = AM::Find<PreGameBoosterController>()) boosters->ResetPickedBoosters();
    // An award may be of the counted booster or of its unlimited form, and the same button shows
    // both. The subscription ends with the showing, and OnShowing() makes a new one each time.
    AM::Get<Player>().UserInventory().ItemAwarded.subscribe(
        whileShowing(), [this](const SkuItemAwardedEventArgs& awarded) {
            for (const auto& button : hintButtons) {
                if (button && (button->Sku == awarded.Sku || button->SkuUnlimited == awarded.Sku))
                    SetSKUAmount(*button);
            }
        });
    const auto& player = AM::Get<Player>();
    const int level = player.NextLevelIndex();
    _inSagaMode = data && data->IsSagaMode;
    const auto* saga = AM::Find<ISagaFeature>();
    SetLevelHeader(headerText, _inSagaMode && saga ? saga->SelectedLevel() : level);
    _isDissmissable = canAndroidBackClosePopup = data && data->AllowClosure;
    InitHintButtons();
    BeginGameFunnel(level);
    // Not awaited: the popup appears at once, and the badges follow when the difficulty is known.
    UpdateBadgeState(engine::Ref(this)).forget();
}

void StartLevelPreGameBoostersPopup::InitHintButtons() {
    auto* boosters = AM::Find<PreGameBoosterController>();
    if (!boosters) return;
    const bool isManual = IsPlayerIn(GetManuallyEnabledUnlimitedBoostersSegments);
    const auto& inventory = AM::Get<Player>().UserInventory();
    const auto* configuration = AM::Find<IConfiguration>();
    const int mostTips = configuration ? GetPregameBoosterHintShowCount(*configuration) : 3;
    auto& preferences = engine::Preferences::current();
    for (const auto& button : hintButtons) {
        if (!button) continue;
        button->Updated = false;
        // Unlimited use lasts as long as time is left on its timer. It is then chosen by itself,
        // unless the player belongs to those who switch it by hand: for them the stored setting
        // decides, with 1 as the default. Time left, manual and a stored 0 thus give an unchosen
        // button, while a booster without time left starts unchosen in every case.
        const bool isUnlimited = inventory.GetSkuTimer(button->SkuUnlimited) > engine::TimeSpan();
        const bool isWanted =
            isUnlimited && (!isManual || preferences.getInt(engine::enumName(button->SkuUnlimited), 1) == 1);
        button->SetLocked(false);
        // The controller's answer is kept rather than the wish, so the button can't show a choice
        // that the controller didn't take.
        button->Picked = boosters->PreGameBoostersPick(button->Sku, isWanted);
        // Read anew for each button, since the count grows within this loop. With a limit of 3 and
        // a stored 2, the first unlimited button that is switched off shows the tip and stores 3;
        // the next one shows none.
        const int tips = preferences.getInt("pregame_boosters_tip_shown");
        if (isUnlimited && isManual && !button->Picked && tips < mostTips) {
            _pregameBoosterActivateTip->ShowTooltip(button->Sku, "Tap the booster to activate",
                                                    "play_level.popup.hint_tooltip.press_to_activate");
            preferences.setInt("pregame_boosters_tip_shown", tips + 1);
        }
        SetSKUAmount(*button);
    }
}

// Passes Picked on to the button, so callers must set that first.
void StartLevelPreGameBoostersPopup::SetSKUAmount(HintButton& button) {
    const auto& inventory = AM::Get<Player>().UserInventory();
    button.SetAmount(inventory.GetSkuAmount(button.Sku), inventory.GetSkuTimestamp(button.SkuUnlimited),
                     button.Picked);
}

void StartLevelPreGameBoostersPopup::OnHintClick(HintButton& button) {
    auto* boosters = AM::Find<PreGameBoosterController>();
    // What goes off by itself can't be switched.
    const bool isUnlimited =
        AM::Get<Player>().UserInventory().GetSkuTimer(button.SkuUnlimited) > engine::TimeSpan();
    if (!boosters || (isUnlimited && !IsPlayerIn(GetManuallyEnabledUnlimitedBoostersSegments))) return;
    // Clears marks from before this tap, so that OnBalanceUpdate() animates only the buttons
    // marked since.
    for (const auto& each : hintButtons) {
        if (each) each->Updated = false;
    }
    // Runs after the offer has closed, when this popup or the button may be gone, hence the
    // checks. The last argument skips the popup: a player who bought nothing isn't offered the
    // same again.
    const auto purchased = [self = engine::Ref(this), pressed = engine::Ref(&button)] {
        auto* controller = AM::Find<PreGameBoosterController>();
        if (!self || !pressed || !controller) return;
        pressed->Picked = controller->PreGameBoostersPick(pressed->Sku, true, {}, true);
        self->SetSKUAmount(*pressed);
        self->OnBalanceUpdate();
    };
    // The opposite of the present state is asked for, and the answer may differ from it, as when
    // the player has none and gets an offer first.
    button.Picked = boosters->PreGameBoostersPick(button.Sku, !button.Picked, purchased);
    // Only the choice of an unlimited booster is remembered, and InitHintButtons() reads it at the
    // next showing. Other choices last for this showing.
    if (isUnlimited)
        engine::Preferences::current().setInt(engine::enumName(button.SkuUnlimited), button.Picked ? 1 : 0);
    SetSKUAmount(button);
    _pregameBoosterActivateTip->HideTooltip();
}

void StartLevelPreGameBoostersPopup::OnBalanceUpdate() {
    for (const auto& button : hintButtons) {
        // The mark is taken back as it is read, so one change plays the animation once.
        if (button && std::exchange(button->Updated, false)) button->PurchaseAnimationPlay();
    }
}

// Static and with a reference of its own, so that after the wait it can tell whether the popup
// still exists. Without a level controller the badges stay as they are.
engine::Task<void> StartLevelPreGameBoostersPopup::UpdateBadgeState(
    engine::Ref<StartLevelPreGameBoostersPopup> self) {
    auto* levels = AM::Find<IWordGameLevelController>();
    if (!levels) co_return;
    const StartLevelPreGameBoosterPopupInData* data = self->Data();
    const auto difficulty = co_await (
        self->_inSagaMode && data ? levels->GetSagaLevelDifficultyAsync(data->NextLevel)
                                  : levels->GetLevelDifficultyAsync(AM::Get<Player>().NextLevelIndex()));
    if (!self) co_return;
    // At most one badge shows: Hard lights the first, Extreme the second, and any other difficulty
    // hides both.
    self->_hardBadge->setActive(difficulty == WordGameLevelDifficultyStates::Hard);
    self->_toughBadge->setActive(difficulty == WordGameLevelDifficultyStates::Extreme);
}

void StartLevelPreGameBoostersPopup::OnHiding() {
    GenericPopup::OnHiding();
    SendDialogClosed();
}

void StartLevelPreGameBoostersPopup::PlayGame() {
    // After a level there is nothing behind it: he stays until the next one can begin.
    if (!IsShowing() || (!_inSagaMode && !IsNextLevelThere())) return;
    Hide(false);
    SwitchToWordGame(GameMode::Word, _inSagaMode).forget();
}

void StartLevelPreGameBoostersPopup::OnHideButton() {
    if (!IsShowing()) return;
    Hide(true);
    auto* manager = AM::Find<IGameManager>();
    // Only a player who came from the end of an ordinary level is sent elsewhere, to the season
    // room if that was the mode before, otherwise to the vistas. In the saga, or when the popup
    // was opened outside the word game, hiding it is enough.
    if (!manager || _inSagaMode || CurrentMode() != GameMode::Word) return;
    const bool cameFromSeason = manager->PreviousGameMode() == GameMode::SeasonRoom;
    manager->GameModeTransition(cameFromSeason ? GameMode::SeasonRoom : GameMode::Vistas);
}

}  // namespace Kestrova::Tillwick::Presentation
