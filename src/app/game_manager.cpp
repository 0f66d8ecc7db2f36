/*
 * Moves the game between the farm, seasonal rooms and levels. GameModeTransition checks a request,
 * records the new mode at once and starts a coroutine: StartLevelInternal towards a level, or
 * LeaveLevel, which goes on to ShowFarm or ShowSeasonalRoom. These wait for the curtain, ads or
 * loading, so a newer request can overtake them. A change therefore takes a number from
 * Begin(Change) and gives up after a wait when IsOn denies that number; ShowFarm compares the mode
 * instead. Start runs the state machine first and then makes the first transition, to the farm.
 */
#include "app/game_manager.h"

#include <limits>

#include "ads/api/ad_block.h"
#include "analytics/api/event_manager.h"
#include "core/api/messenger.h"
#include "data/api/connection_status.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "host/api/window_pause.h"
#include "host/states/app_state_machine.h"
#include "hud/api/level_screen.h"
#include "hud/api/level_states.h"
#include "hud/api/messages.h"
#include "level/word_game.h"
#include "lobby/api/lobby_states.h"
#include "player/api/player.h"
#include "seasonal/api/level_features.h"
#include "seasonal/api/seasonal_rooms.h"
#include "seasonal/rooms/seasonal_room_buttons.h"
#include "story/api/tutorials.h"
#include "ui/api/audio.h"
#include "ui/api/loading_screen.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova {

using Marrowtap::IPopupManager;
using States::AppStateMachineWrapper;
using Tillwick::AM;
using Tillwick::Event;
using Tillwick::PlacementArgs;
using Tillwick::PlacementCollection;
using Vistas::VistasSwitchController;

ENGINE_DESCRIBE(GameManager) {
    FIELD(wordGameAsset);
    FIELD(loadingCircle);
    FIELD(_curtain);
}

namespace {

Tracking::FunnelPtr NewFunnel(std::string trigger) {
    auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Trigger = std::move(trigger);
    return funnel;
}

template <class TState>
void PushState() {
    engine::guarded("The game's flow", [] { AM::Get<AppStateMachineWrapper>().ForcePushState<TState>(); });
}

}  // namespace

void GameManager::created() {
    _backgrounds.Begin(lifeToken());
    // The mode turns to Word before there is a level, so the level counts as beginning until its
    // game exists and the curtain is open. The hook may outlive this object and so holds only a
    // reference that can be tested.
    Tillwick::WindowPause::Current().IsLevelBeginning = [self = SelfRef(this)] {
        if (!self || self->_currentGameMode != GameMode::Word) return false;
        const auto* level = self->WordGame();
        return self->_curtain->IsClosed() || !level || !level->Game();
    };
}

// The task ends when the first attempt to show the farm is over, and fails when the state machine
// can't be started.
engine::Task<void> GameManager::Begin() {
    wordGameAsset.Preload();
    Start(this).forget();
    return _begun.task();
}

engine::Task<void> GameManager::Start(SelfRef self) {
    std::shared_ptr<IDisposable> handle;
    try {
        handle =
            co_await AM::Get<AppStateMachineWrapper>().StartStateMachine(*AM::Services(), self->lifeToken());
    } catch (...) {
        if (self) self->_begun.trySetError(engine::Error::current());
        co_return;
    }
    // Nobody is left to keep the handle, so it is disposed of here; otherwise the state machine
    // would run on without an owner.
    if (!self) {
        handle->Dispose();
        co_return;
    }
    self->_stateMachineHandle = std::move(handle);
    self->GameModeTransition(GameMode::Vistas, {.force = true});
}

void GameManager::destroyed() {
    if (const auto handle = std::exchange(_stateMachineHandle, nullptr)) handle->Dispose();
    _backgrounds.End();
}

void GameManager::AppLoaded() {
    if (auto* events = AM::Find<Tillwick::KSEventManager>()) events->UpdatePlayerData();
    // Nobody runs out of lives.
    AM::Get<Tillwick::Player>().UserInventory().Add(
        SkuItem{SkuId::LivesUnlimited, std::numeric_limits<std::int64_t>::max()},
        {.BonusType = "", .Sender = "GameManager", .Flags = SkuTransactionFlags::Cheat});
    // The message and the placement share one funnel, so that what they open counts as the same
    // flow.
    const Tracking::FunnelPtr funnel = NewFunnel("auto_opened_upload");
    Messaging::Messenger::Send(Tillwick::LoginMessage(funnel));
    AM::Get<PlacementCollection>().Invoke("AppLoaded", PlacementArgs(funnel),
                                          [](bool) { Event("appload_popups_sequence_completed").Send(); });
}

void GameManager::HandleBackKey() {
    auto* popups = AM::Find<IPopupManager>();
    if (!popups) return;
    constexpr double betweenWindows = 0.5;
    // Needed in each frame, with or without a key press, as the time at which a window was last
    // open is noted below. With that time at 10.0, a press at 10.3 is ignored and one at 10.6
    // counts.
    const double now = engine::Session::current().clock().unscaledTime();
    const bool isOpen = popups->HasActivePopups();
    if (isOpen) _lastWindowAt = now;
    if (!engine::Input::current().wasBackPressed()) return;
    if (isOpen) {
        popups->CloseActivePopup();
        return;
    }
    // The key was meant for a window that has just gone, and another one may follow it.
    if (now - _lastWindowAt < betweenWindows) return;
    if (auto* window = AM::Scene<Tillwick::IFarmWindow>()) return window->Close();
    if (_currentGameMode == GameMode::SeasonRoom) {
        if (auto* back = AM::Scene<Tillwick::Presentation::SeasonalRoomReturnButton>()) back->Press();
        return;
    }
    const auto* level = WordGame();
    // A lesson covers the buttons that lead out of the level, so the key does no more than they.
    const auto* lessons = AM::Scene<Tillwick::IInGameTutorialController>();
    const bool isTaught = lessons && lessons->IsTutorialActive();
    // On the farm the question may always be asked. In a level it needs a running game that is
    // neither the first level nor under a lesson.
    const bool mayAsk = !level || (!level->IsFirstLevel() && level->IsLevelInProgress() && !isTaught);
    const PopupID question = level ? PopupID::settings_game : PopupID::exit_game;
    if (mayAsk && popups->IsExists(question)) popups->Show(question);
}

void GameManager::PlayLoadingCircle(bool on) {
    const auto* cover = AM::Scene<Tillwick::ILoadingScreen>();
    // Only turning it on is held back by the loading screen. Turning it off goes through, so a
    // circle that was started before the screen came still stops.
    if (on && cover && cover->IsShown()) return;
    // What is over at once shows nothing.
    _circleWait.kill();
    if (on) {
        // When it is turned off within this tenth of a second, the pending call is killed and
        // `_isCircleShown` is still false, so the circle isn't touched at all.
        _circleWait = engine::glide::call(*this, 0.1f, [this] {
            _isCircleShown = true;
            loadingCircle->Play(true);
        });
    } else if (std::exchange(_isCircleShown, false)) {
        loadingCircle->Play(false);
    }
}

// None as long as the screen has no copy. Other methods use this to tell whether there is a level
// to leave.
TillwickShared::Game::WordGame* GameManager::WordGame() const {
    engine::Node* screen = wordGameAsset.Instance();
    return screen ? screen->getInChildren<TillwickShared::Game::WordGame>(true) : nullptr;
}

void GameManager::ReleaseLevelScreen() {
    // Noted before the release, because the level can't be asked afterwards. A screen without a
    // game means that the level couldn't be had, and GameModeTransition then delays the next try.
    if (const auto* level = WordGame()) _levelWasMissing = !level->Game();
    wordGameAsset.Release();
}

// Switching

bool GameManager::CanEnterLevel() const {
    auto* popups = AM::Find<IPopupManager>();
    const auto* connection = AM::Find<Http::IHttpConnectionStatusProvider>();
    // Without a connection service the player counts as offline. The check applies only to players
    // of the configured segments and shows its popup itself, so callers just stop.
    if (IsPlayerIn(Tillwick::GetNoInternetPlaySegments) &&
        !(connection && connection->IsConnectionAvailable())) {
        if (popups) popups->ShowNoInternetPopup();
        return false;
    }
    const auto* adBlock = AM::Find<Tillwick::IAdBlockTracker>();
    // Here a missing tracker counts as no ad blocker, the other way round than with the connection
    // above.
    if (IsPlayerIn(Tillwick::GetAdBlockPlaySegments) && adBlock && adBlock->IsAdBlockDetected()) {
        if (popups) popups->ShowAdBlockPopup();
        return false;
    }
    return true;
}

// Each call makes the numbers handed out before it outdated, even with Change::None. That is how a
// coroutine that still waits is called off.
int GameManager::Begin(Change change) {
    _change = change;
    return ++_changes;
}

void GameManager::GameModeTransition(GameMode mode, GameModeArguments arguments) {
    // Any new request ends the wait for a message. The retry itself comes through here too; the
    // flag was cleared when it was put off, so it isn't put off again.
    if (_change == Change::Message) Begin(Change::None);
    const bool isLevel = HasMode(mode, GameMode::Level);
    // The flag is tested last, since the exchange clears it: a forced request or one made during
    // another change leaves it for later.
    if (isLevel && !arguments.force && _change == Change::None && std::exchange(_levelWasMissing, false)) {
        return TryAgainAfterMessage(this, std::move(arguments)).forget();
    }
    if (isLevel && !CanEnterLevel()) return;
    // Word_Bonus is refused as well: its value 6 contains the bit 4 of Bonus.
    if (HasMode(mode, GameMode::Bonus) || HasMode(mode, GameMode::Pvp))
        throw engine::Error(engine::ErrorKind::NotImplemented, "There are no such levels.");
    if (mode == GameMode::SeasonRoom && SeasonalRoom().empty()) {
        engine::logWarning("There is no seasonal room now: the player goes to his farm.");
        mode = GameMode::Vistas;
    }
    const bool isChange = mode != _currentGameMode;
    // Asking for the current mode again keeps the previous one, so that still names the place the
    // player really came from.
    if (isChange) _previousGameMode = std::exchange(_currentGameMode, mode);
    _levelType = arguments.saga         ? LevelType::Saga
                 : arguments.dailyChase ? LevelType::DailyChase
                                        : LevelType::Main;
    auto* popups = AM::Find<IPopupManager>();

    if (mode == GameMode::Word) {
        if (_change == Change::ToLevel) return;  // a second tap
        // LeaveLevel is still waiting for the curtain and will give up once the number changes.
        // The old screen has to go here, or the new request would be given the old copy.
        if (_change == Change::Leaving) ReleaseLevelScreen();
        Begin(Change::None);
        // Only the farm is left in this case; no level is loaded.
        if (arguments.force) return VistasSwitchController::LeaveFarm();
        Sound::Play(Sound::AudioIndex::level_loading);
        if (popups) popups->PrepareForGameMode(mode);
        return StartLevelInternal(this, _levelType).forget();
    }
    // Coming to the farm from the farm brings up nothing, whereas a seasonal room may be entered
    // anew from a room.
    arguments.inAppActions = arguments.inAppActions && (isChange || mode == GameMode::SeasonRoom);
    // A LeaveLevel that is under way reads the mode after its wait and so leads to the newest
    // goal, though with the arguments of the first request.
    if (_change != Change::Leaving) LeaveLevel(this, std::move(arguments)).forget();
}

engine::Task<void> GameManager::LeaveLevel(SelfRef self, GameModeArguments arguments) {
    const bool isBetweenFarms =
        self->_currentGameMode == GameMode::SeasonRoom || self->_previousGameMode == GameMode::SeasonRoom;
    const int change = self->Begin(Change::Leaving);
    // With no level screen and no seasonal room involved, as at the start of the game, there is
    // nothing to hide and the curtain stays as it is.
    if (self->WordGame() || isBetweenFarms) co_await self->_curtain->Close();
    // The player may have turned back to the levels meanwhile.
    if (!self || !self->IsOn(change)) co_return;
    self->Begin(Change::None);
    self->ReleaseLevelScreen();
    const GameMode mode = self->_currentGameMode;
    if (auto* popups = AM::Find<IPopupManager>()) popups->PrepareForGameMode(mode);
    // In a frame of its own, as it takes as long as one.
    engine::Session& session = engine::Session::current();
    session.queue().postAfterFrame(session.clock().frame(), engine::releaseUnusedTemplates);
    if (mode == GameMode::Vistas) ShowFarm(self, arguments.inAppActions).forget();
    if (mode == GameMode::SeasonRoom) ShowSeasonalRoom(self, std::move(arguments)).forget();
}

// To the farm

engine::Task<void> GameManager::ShowFarm(SelfRef self, bool runInApps) {
    try {
        co_await VistasSwitchController::EnterFarm();
    } catch (...) {
        // The player has been told, and can still play levels.
        engine::logException(engine::Error::current(), "The farm can't be shown");
    }
    // Also after a failure, so that whoever waits for Begin isn't held up. On later visits the
    // task is complete already and this changes nothing.
    if (self) self->_begun.trySetResult();
    // When the mode has changed meanwhile, the curtain belongs to the newer transition, which
    // opens it itself.
    if (self && self->_currentGameMode == GameMode::Vistas) self->_curtain->Open();
    // The farm may have led on to a level already.
    if (!self || self->_currentGameMode != GameMode::Vistas) co_return;
    PushState<Tillwick::LobbyRootState>();
    self->GameModSwitched.raise(self->_previousGameMode, GameMode::Vistas);
    self->RunSequencer(runInApps);
}

void GameManager::RunSequencer(bool runInApps) {
    // At the start of the game, "AppLoaded" does the same.
    if (_previousGameMode == GameMode::None || _previousGameMode == GameMode::Vistas) return;
    const Tracking::FunnelPtr funnel = NewFunnel("auto_opened_btl");
    if (runInApps) {
        AM::Get<PlacementCollection>().Invoke("BackToLobby",
                                              PlacementArgs(static_cast<int>(_previousGameMode), funnel));
    }
    // Sent even when the placement above is left out.
    Messaging::Messenger::Send(Tillwick::BackToLobbyMessage(funnel));
}

// To a seasonal room

std::string GameManager::SeasonalRoom() const {
    // A room asked for by its id goes before the active one. An empty result makes
    // GameModeTransition choose the farm.
    if (!_moveToSeasonalRoom.empty()) return _moveToSeasonalRoom;
    const auto* rooms = AM::Find<Tillwick::ISeasonalRoomsFeature>();
    const auto* room = rooms && rooms->IsInitializedAndEnabled() ? rooms->ActiveSeasonalRoom() : nullptr;
    return room ? room->FarmId : std::string();
}

void GameManager::MoveToSeasonalRoom(std::string farmId, bool isOpenFarmNavigationOnReturn,
                                     std::vector<Analytics::AnalyticsEventParameter> eventParams) {
    // Set before the transition, which looks up the room at once. Unlike
    // SwitchToSeasonalRoomAsync, this also works from inside a room and then leads to another one.
    _moveToSeasonalRoom = std::move(farmId);
    _isNeedToOpenFarmNavigationPopup = isOpenFarmNavigationOnReturn;
    GameModeTransition(GameMode::SeasonRoom, {.force = true, .eventParams = std::move(eventParams)});
}

engine::Task<void> GameManager::SwitchToSeasonalRoomAsync(std::string seasonalName, bool runInApps) {
    if (_currentGameMode == GameMode::SeasonRoom) return engine::doneTask();
    _moveToSeasonalRoom = std::move(seasonalName);
    GameModeTransition(GameMode::SeasonRoom, {.force = true, .inAppActions = runInApps});
    return UntilRoomIsShown(this);
}

engine::Task<void> GameManager::UntilRoomIsShown(SelfRef self) {
    // Covers both stages, leaving the old place and loading the room. The end says only that the
    // change is over: the player may have turned to a level or been sent back to the farm.
    while (self && (self->_change == Change::Leaving || self->_change == Change::ToRoom))
        co_await engine::nextFrame();
}

engine::Task<void> GameManager::ShowSeasonalRoom(SelfRef self, GameModeArguments arguments) {
    const int change = self->Begin(Change::ToRoom);
    PushState<Tillwick::AppStateMachineIdleState>();
    const auto funnel = NewFunnel("BackToSeasonalRoom");
    funnel->Source = "SeasonRoom";
    // Stays null when entering fails, which is handled below, after the check that this change
    // still counts.
    Vistas::FarmController* room = nullptr;
    try {
        room = co_await VistasSwitchController::EnterSeasonalRoom(self->SeasonalRoom());
    } catch (...) {
        engine::logException(engine::Error::current(), "The seasonal room can't be shown");
    }
    if (!self || !self->IsOn(change)) co_return;
    self->Begin(Change::None);
    self->_curtain->Open();
    if (!room) {
        // Forgotten, so that the next visit doesn't try the same room again but takes the active
        // one.
        self->_moveToSeasonalRoom.clear();
        co_return self->GameModeTransition(GameMode::Vistas, {.inAppActions = false});
    }
    if (!arguments.eventParams.empty()) {
        auto opened = Event("seasonal_room_opened");
        for (const auto& parameter : arguments.eventParams) {
            // The visit passes each value on in its own type, so numbers don't become text.
            std::visit([&](const auto& value) { opened.AddParameter(parameter.Name(), value); },
                       parameter.GetValue());
        }
        opened.Send();
    }
    self->GameModSwitched.raise(self->_previousGameMode, GameMode::SeasonRoom);
    Messaging::Messenger::Send(Tillwick::BackToSeasonRoomMessage(arguments.inAppActions, funnel));
    AM::Get<PlacementCollection>().Invoke("EnteredSeasonal");
}

// To a level

engine::Task<void> GameManager::TryAgainAfterMessage(SelfRef self, GameModeArguments arguments) {
    // The message comes after the switch back to the farm.
    const int change = self->Begin(Change::Message);
    // Gives the message time to appear; without the delay the loop below could find no popup yet
    // and end at once.
    co_await engine::delay(engine::TimeSpan::fromMilliseconds(500));
    auto* popups = AM::Find<IPopupManager>();
    while (self && popups && popups->HasActivePopups()) co_await engine::nextFrame();
    if (self && self->IsOn(change)) self->GameModeTransition(GameMode::Word, std::move(arguments));
}

engine::Task<void> GameManager::StartLevelInternal(SelfRef self, LevelType levelType) {
    const int change = self->Begin(Change::ToLevel);
    try {
        co_await TillwickShared::Game::WordGame::ShowPreLevelInterstitialsAsync(levelType);
        // The player may have turned back meanwhile.
        if (!self || !self->IsOn(change)) co_return;
        co_await self->_curtain->Close();
    } catch (...) {
        if (!self) co_return;
        // Without this, the change would stay at ToLevel and each further tap would be taken for a
        // second one and ignored. A newer change is left alone.
        if (self->IsOn(change)) self->Begin(Change::None);
        throw;
    }
    if (!self || !self->IsOn(change)) co_return;
    self->wordGameAsset.LoadInstance(nullptr, [self, levelType, change](engine::Node* screen) {
        if (!self || !self->IsOn(change)) return;
        // The change is closed first, because OnLevelScreenLoaded may start a transition of its
        // own, back to the farm.
        self->Begin(Change::None);
        self->OnLevelScreenLoaded(screen, levelType);
        // When the level couldn't be loaded, the mode is no longer Word, and ShowFarm opens the
        // curtain once the farm is there.
        if (self && self->_currentGameMode == GameMode::Word) self->_curtain->Open();
    });
}

void GameManager::OnLevelScreenLoaded(engine::Node* screen, LevelType levelType) {
    auto* level = WordGame();
    if (!screen || !level) {
        GameModeTransition(GameMode::Vistas, {});
        if (auto* popups = AM::Find<IPopupManager>()) popups->ShowNextLevelLoadingErrorPopup();
        return;
    }
    // The farm is left only now that the level's screen exists, so a failed load finds it still in
    // place.
    VistasSwitchController::LeaveFarm();
    screen->setActive(true);
    PushState<Tillwick::LevelRootState>();
    if (levelType == LevelType::Saga) {
        const auto& saga = AM::Get<Tillwick::ISagaFeature>();
        level->StartLevelAsync(levelType, saga.SelectedLevel(), false, true).forget();
        return;
    }
    auto* ui = level->Find<Crossloom::IUIController>();
    // A level that can't be had takes its screen away inside the call.
    const engine::Ref levelLeft(level);
    if (ui && ui->OnMainScreenPlayClicked() && levelLeft) levelLeft->ShowHud();
    // The call above may have led the player away again, and then the switch to the level must not
    // be announced.
    if (_currentGameMode != GameMode::Word) return;
    GameModSwitched.raise(_previousGameMode, GameMode::Word);
    Messaging::Messenger::Send(Tillwick::WordModeChanged());
}

}  // namespace Kestrova
