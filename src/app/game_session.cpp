/*
 * Answers questions about the running session for analytics, configuration and features, and keeps
 * the length of the session in the preferences. Hardly anything is stored: most answers are read
 * anew from the root, the device facts or a service found through AM. These sources may be missing
 * early or late in the run, so each getter has a fallback instead of failing.
 */
#include "app/game_session.h"

#include "app/start/engine_application_root.h"
#include "engine/base/random.h"
#include "engine/prefs/preferences.h"
#include "features/api/analytics_extensions.h"
#include "host/api/am.h"
#include "host/api/app_identifiers.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "player/api/player_world.h"
#include "seasonal/api/pipkins_pass.h"
#include "ui/api/audio.h"

namespace Kestrova {

using Tillwick::AM;
using Tillwick::GameMode;

namespace {

// The preference is read by others, too.
constexpr const char* lastSessionTimeKey = "LastSessionTime";

const platform::DeviceFacts& Device() {
    return platform::Services::current().device;
}

// None stands for "no manager yet", so callers needn't test for it themselves.
GameMode Mode() {
    const auto* manager = AM::Find<Tillwick::IGameManager>();
    return manager ? manager->CurrentGameMode() : GameMode::None;
}

}  // namespace

// The last session's length is read here, before the first Update can write this session's over it
// under the same key. LastSessionTime therefore stays that of the run before.
GameSession::GameSession(App::EngineApplicationRoot& root)
    : _root(&root),
      _loadingFunnelId(engine::newId32()),
      _lastSessionTime(engine::Preferences::current().getInt(lastSessionTimeKey)) {}

// Adds up frame times and writes about once a second. With frames of 0.4 s the sum goes 0.4, 0.8,
// 1.2: the third frame writes and sets it back to 0, dropping the 0.2. The value written comes
// from the session's own timer, so nothing is lost by that.
void GameSession::Update() {
    _sinceLastNote += engine::Session::current().clock().deltaTime();
    if (_sinceLastNote < 1) return;
    _sinceLastNote = 0;
    const double seconds = _root->SessionInfo().SessionTimer().totalSeconds();
    // Whole seconds, cut and not rounded: 95.8 is noted as 95.
    engine::Preferences::current().noteInt(lastSessionTimeKey, static_cast<int>(seconds));
}

std::string GameSession::GameModeId() const {
    const GameMode mode = Mode();
    // The level is tested with HasMode and comes first; the other two must match exactly. A mode
    // that matches none of them gives an empty text.
    if (HasMode(mode, GameMode::Level)) return "in_level";
    if (mode == GameMode::Vistas) return "lobby";
    return mode == GameMode::SeasonRoom ? "seasonal" : "";
}

std::string GameSession::SessionId() const {
    return _root ? _root->SessionInfo().SessionId() : "";
}
std::string GameSession::PlatformName() const {
    return Device().platformName;
}
std::string GameSession::Idfa() const {
    const auto* identifiers = _root ? _root->Find<App::Identifiers::AppIdentifiers>() : nullptr;
    return identifiers ? identifiers->AdvertisingId().value_or("") : "";
}
// The integer division drops the last digit of the code, whichever source it comes from: 61234
// gives 6123.
int GameSession::VersionCode() const {
    const auto* build = _root ? _root->BuildInfo() : nullptr;
    return (build ? build->VersionCode() : Device().versionCode) / 10;
}
bool GameSession::IsInitialized() const {
    return _root && _root->IsInitialized();
}
// Without build information the game counts as a release, so whatever is kept for development
// stays off when in doubt.
bool GameSession::IsRelease() const {
    const auto* build = _root ? _root->BuildInfo() : nullptr;
    return !build || build->IsRelease();
}
bool GameSession::IsDegradedMode() const {
    return Device().isDegraded;
}
// Sessions are counted from 0. Without a root the answer is no.
bool GameSession::IsFirstRun() const {
    return _root && _root->SessionInfo().SessionIndex() == 0;
}
bool GameSession::IsInLevel() const {
    return HasMode(Mode(), GameMode::Level);
}
std::string GameSession::UserName() const {
    const auto* config = _root ? _root->AppConfig() : nullptr;
    return config ? config->UserName() : "";
}
std::string GameSession::VersionTag() const {
    return _root ? _root->VersionTag() : "";
}
std::string GameSession::PlatformTag() const {
    const auto* config = _root ? _root->AppConfig() : nullptr;
    return config ? config->PlatformTag() : "";
}

std::string GameSession::CurrentFarm() const {
    const auto* player = AM::Find<Tillwick::Player>();
    return player ? player->CurrentFarm() : "";
}
std::string GameSession::CurrentTaskCategory() const {
    const auto* player = AM::Find<Tillwick::Player>();
    return player ? player->CurrentTaskCategory() : "";
}
std::string GameSession::LastTask() const {
    const auto* player = AM::Find<Tillwick::Player>();
    return player ? player->LastTask() : "";
}
bool GameSession::IsPass() const {
    const auto* feature = AM::Find<Tillwick::IPipkinsPassFeature>();
    return feature && feature->IsPass();
}
bool GameSession::StorySkip() const {
    const auto* player = AM::Find<Tillwick::Player>();
    return player && player->ShouldSkipStory();
}
// -1 means that the lives aren't known, which keeps it apart from a player who has 0 left.
int GameSession::Lives() const {
    const auto* lives = AM::Find<Tillwick::ILivesRefill>();
    return lives ? lives->CurrentLives() : -1;
}
bool GameSession::SoundEnabled() const {
    const auto* audio = AM::Find<Sound::IAudioController>();
    return audio && audio->IsSoundEnabled();
}
bool GameSession::MusicEnabled() const {
    const auto* audio = AM::Find<Sound::IAudioController>();
    return audio && audio->IsMusicEnabled();
}

// The same word again raises nothing. The new word is stored before the event, so a listener that
// asks the session already gets it.
void GameSession::SetWordGameWord(std::string word) {
    if (_word == word) return;
    _word = std::move(word);
    WordGameWordChanged.raise(_word);
}

// Written to the log as well, so the error leaves a trace even when there is no analytics
// provider.
void GameSession::LogErrorEvent(int code, const std::string& message) {
    engine::logWarning("Error event " + std::to_string(code) + ": " + message);
    Tillwick::LogErrorEvent(AM::Find<Analytics::IAnalyticsProvider>(), code, message);
}

// Either memory being too small is enough. A size of 0 or less counts as unknown and never makes a
// device weak: (2048, 0) is weak by its memory, (4096, 512) by its graphics memory, (0, 0) isn't.
// The limits themselves are enough, so 2500 and 1024 pass.
bool IsWeakDevice(int memoryMb, int graphicsMemoryMb) {
    constexpr int enough = 2500, enoughForPictures = 1024;
    return (memoryMb > 0 && memoryMb < enough) ||
           (graphicsMemoryMb > 0 && graphicsMemoryMb < enoughForPictures);
}

}  // namespace Kestrova
