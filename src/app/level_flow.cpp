/*
 * Runs one word level after another: it creates the level's view, starts the player's next main
 * level, and starts another when the game asks for a different mode. A request that comes while a
 * level is still starting is only recorded; once the start is over, the changed mode shows that
 * the level couldn't be had, and the flow waits before it tries again. Begin has to run first, as
 * it finds the driver that starts the levels.
 */
#include "app/level_flow.h"

#include "app/api/am.h"
#include "engine/assets/assets.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "host/api/placement_collection.h"
#include "hud/level/level_completed.h"
#include "level/word_game.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "puzzle/features/word_game_feature.h"
#include "ui/api/popups.h"

using namespace Kestrova;
using Tillwick::AM;

LevelFlow::LevelFlow() : _sessionId(engine::newId32()) {}

void LevelFlow::Begin() {
    auto& placements = AM::Get<Tillwick::PlacementCollection>();
    for (const char* moment : {"LevelStarted", "LevelFailed", "LevelQuit", "WrongWord", "BoosterUsed"}) {
        placements[moment];
    }
    // The listener holds a plain pointer to the flow, so the flow has to live as long as this
    // placement may fire. Arguments without a result add no action.
    placements["LevelCompleted"].AddListener([this](Tillwick::IUiActionQueue& queue,
                                                    Tillwick::PlacementArgs& args) {
        if (const auto* result = args.ObjectParam<TillwickShared::Game::WordGameResult>(); result) {
            queue.Add(std::make_shared<Tillwick::Presentation::LevelCompletedAction>(*result, args.Funnel()));
        }
    });
    engine::Node* view = engine::findTemplate("level/view");
    if (!view) throw engine::Error::invalidOperation("The level's view is missing.");
    _view = &engine::instantiate(*view);
    _driver = _view->getInChildren<TillwickShared::Game::WordGame>(true);
    PlayNext();
}

// The reference lets the coroutine notice after a wait that the flow has gone; nobody waits for
// its end.
void LevelFlow::PlayNext() {
    Play(engine::Ref(this)).forget();
}

engine::Task<void> LevelFlow::Play(engine::Ref<LevelFlow> self) {
    // Whoever has ended the last level is still at work.
    co_await engine::nextFrame();
    if (!self || !self->_driver) co_return;
    self->_previousMode = self->_mode;
    self->_mode = GameMode::Word;
    // Must be set before the start, or a transition during it would call PlayNext and start a
    // second level on top.
    self->_isStarting = true;
    const int level = AM::Get<Tillwick::Player>().NextLevelIndex();
    co_await self->_driver->StartLevelAsync(Tillwick::LevelType::Main, level, true, true);
    if (!self) co_return;
    self->_isStarting = false;
    // Word was set above, so another mode means that GameModeTransition was called during the
    // start.
    if (self->_mode != GameMode::Word) self->TryAgainAfterMessage();
}

void LevelFlow::GameModeTransition(GameMode mode, Tillwick::GameModeArguments) {
    _previousMode = _mode;
    _mode = mode;
    // A level that couldn't be had isn't asked for again and again.
    if (!_isStarting) PlayNext();
}

// Waits for a popup to close if one is open, and otherwise for five seconds, so that failing
// starts don't follow each other without a pause.
void LevelFlow::TryAgainAfterMessage() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (popups && popups->HasActivePopups()) {
        _messageClosed = popups->PopUpClosed.subscribe([this](Marrowtap::PopupID) {
            // Dropped first, so that closing further popups doesn't start further levels.
            _messageClosed.reset();
            PlayNext();
        });
        return;
    }
    constexpr float seconds = 5;
    engine::glide::call(*this, seconds, [this] { PlayNext(); });
}

// Each picture serves 20 levels, and after the sixth it begins again: with 45 as the last level
// won, 45 / 20 gives 2, "pond"; with 120 it gives 6, and 6 % 6 is 0, "meadow".
engine::AssetPtr<engine::Sprite> LevelFlow::WordGameBackground() const {
    static constexpr const char* backgrounds[] = {"meadow", "orchard", "pond", "field", "autumn", "dusk"};
    constexpr int levelsEach = 20;
    const int number = AM::Get<Tillwick::Player>().LastLevelWon() / levelsEach;
    return engine::Assets::current().find<engine::Sprite>(std::string("backgrounds/") +
                                                          backgrounds[number % std::size(backgrounds)]);
}

std::string LevelFlow::GameModeId() const {
    return Tillwick::HasMode(_mode, GameMode::Level) ? "in_level" : "lobby";
}

void LevelFlow::LogErrorEvent(int code, const std::string& message) {
    engine::logWarning("Error event " + std::to_string(code) + ": " + message);
}

std::string LevelFlow::VersionTag() const {
    return "v" + platform::Services::current().device.version;
}

std::string LevelFlow::PlatformTag() const {
    return platform::Services::current().device.platformName;
}

bool LevelFlow::IsDegraded() const {
    return platform::Services::current().device.isDegraded;
}

engine::Task<std::optional<LevelFlow::WordGameLevelData>> LevelFlow::PickLevelAsync(int level) {
    co_return co_await AM::Get<Tillwick::WordGameFeature>().Levels().GetLevelDataAsync(level);
}

// Gives no level whatever the index is, in keeping with IsSagaActive.
engine::Task<std::optional<LevelFlow::WordGameLevelData>> LevelFlow::GetSagaLevelAsync(int) {
    co_return std::nullopt;
}
