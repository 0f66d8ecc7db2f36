/*
 * Brings a word level to the point where it can be played, from a saved game if one fits,
 * otherwise from freshly loaded level data. StartLevelCore drives the start: GetLevelData chooses
 * between TryRestore and LoadLevel with CreatePuzzleGame, and StartLevel then puts the game on the
 * board, the wheel and the counters. Once the board reports that its setup is finished,
 * OnBoardSetupFinished raises LevelStarted and lets the plug-ins place their things. The steps
 * share _game: delayed work keeps a copy of it and gives up when _game has become another one. A
 * start that throws while loading or setting up ends in GiveUpStart, which sends the player to
 * Vistas.
 */
#include "level/word_game.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "core/api/analytics_event.h"
#include "core/api/crash_reporter.h"
#include "core/api/messenger.h"
#include "data/api/configuration.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "level/api/tillwick_puzzle_plugin.h"
#include "level/plugins/save_plugin.h"
#include "player/api/player.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/word_game.h"
#include "seasonal/api/level_features.h"
#include "ui/api/localization.h"
#include "ui/api/popup.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

// How levels begin: from the application's request to the moment when the board can be played.

namespace Kestrova::TillwickShared::Game {

using Logging::Log;
using Logging::LogLevel;
using Tillwick::AM;
using Tillwick::ForEachTillwickPlugin;
using Tillwick::GetConfigId;
using Tillwick::GetLevelLetters;
using Tillwick::GetLevelType;
using Tillwick::IGameManager;
using Tillwick::IGameSession;
using Tillwick::IWordGameFeature;
using Tillwick::PuzzlePluginCatalog;
using Tillwick::WordPuzzleLevelConfigPlugin;
using WordPuzzle::WordPuzzleGameDto;
using WordPuzzle::WordPuzzleGameStatus;
namespace Presentation = Tillwick::Presentation;

// settingsButton is OPTIONAL and is tested before use in enabled(). Fields such as backButton,
// letterWheel and wordBoardGrid are used without a test, so they must be filled before the
// component is enabled.
ENGINE_DESCRIBE(WordGame) {
    FIELD(wordBoardGrid);
    FIELD(letterWheel);
    FIELD(selectedLetters);
    OPTIONAL(extraWords);
    FIELD(setExtraWordsText);
    FIELD(defaultScreenShovels);
    FIELD(defaultScreenCoins);
    FIELD(uIGameplayHUD);
    FIELD(uIHintLayout);
    OPTIONAL(settingsButton);
    FIELD(backButton);
    FIELD(_skuItemTarget);
    FIELD(_collectableItemsTarget);
    OPTIONAL(_audioAdsRoot);
    FIELD(_quitAdsBadge);
    FIELD(delayToFailScreen);
    FIELD(_movesController);
    FIELD(_UIController);
    FIELD(_excellentWordView);
    FIELD(_flyingGiftController);
    FIELD(_coinsCounter);
    FIELD(_dailyChaseController);
    OPERATION(CompleteLevelSkip);
    OPERATION(CoinCounterAnimate);
    OPERATION(ShowLevelSettings);
}

namespace {

// False also when no game manager is registered, so callers need no check of their own.
bool IsDailyChase() {
    const auto* manager = AM::Find<IGameManager>();
    return manager && manager->IsDailyChaseActive();
}

bool IsSaga() {
    const auto* manager = AM::Find<IGameManager>();
    return manager && manager->IsSagaActive();
}

// The state that a plug-in has in a saved game.
template <class State>
std::optional<State> SavedState(const WordPuzzleGameDto& save, std::string_view id) {
    // Three cases give nullopt: the save has no plug-ins, none has this id, or the one found has
    // no state. Callers can't tell them apart.
    if (!save.plugins) return std::nullopt;
    const auto plugin = std::ranges::find(save.plugins->plugins, id, &WordPuzzle::WordPuzzlePluginDto::id);
    if (plugin == save.plugins->plugins.end() || !plugin->state) return std::nullopt;
    return engine::fromJson<State>(*plugin->state);
}

// Without a campaign, or with another one, the level that was saved is gone.
bool IsCurrentDailyChaseCampaign(const WordPuzzleGameDto& save) {
    auto* feature = AM::Find<Tillwick::IDailyChaseFeature>();
    const Tillwick::IDailyChaseCampaign* campaign = feature ? feature->CurrentCampaign() : nullptr;
    if (!campaign || !save.plugins) return false;
    const auto plugin =
        std::ranges::find(save.plugins->plugins, "DailyChase", &WordPuzzle::WordPuzzlePluginDto::id);
    if (plugin == save.plugins->plugins.end()) return false;
    // A plug-in without state is read as an empty object. It then has no text under "fn" and the
    // save counts as current; only a file name that differs from the campaign's rejects it here.
    const engine::Json state = engine::Json::parse(plugin->state.value_or("{}"));
    return !state["fn"].isText() || state["fn"].text() == campaign->LevelFileName();
}

// The order matters: GetLevelDifference computes the value as 1 for another id plus 2 for another
// language, so both together give 3, the last entry. The names also go into the log.
ENGINE_ENUM(SaveAndRealLevelDifference, int, NoDifference, LevelHashIsDifferent, LanguageIsDifferent,
            LanguageAndHashIdIsDifferent)

SaveAndRealLevelDifference GetLevelDifference(const WordPuzzleGameDto& save,
                                              const WordPuzzle::WordPuzzleChunkLevelDto& level) {
    const engine::Culture* culture = Localization::LocalizationProvider::Culture();
    // The hyphen in the prefix test keeps numbers apart. A saved "21" matches "21-6f3b02", but a
    // saved "2" doesn't, because "2-" is no prefix of it.
    const std::string id = level.id.value_or("");
    // Ids were once the level's number alone: "21" is "21-6f3b02" now.
    const bool isOtherId = !save.level || (save.level->id != id && !id.starts_with(save.level->id + "-"));
    // A save without a level, or a missing current culture, counts as another language. A save
    // without a level thus differs in both respects and gives 3.
    const bool isOtherLanguage = !save.level || !culture || save.level->culture != culture->name();
    return static_cast<SaveAndRealLevelDifference>((isOtherId ? 1 : 0) + (isOtherLanguage ? 2 : 0));
}

// Leaves a trail in the crash log. A "starting" without its "done" shows that the start of this
// type and index didn't get through.
void Breadcrumb(const char* moment, Tillwick::LevelType type, int index) {
    if (auto* crashlytics = AM::Find<Support::Crashlytics::ICrashlyticsApi>()) {
        crashlytics->Log(std::string("WordGame.StartLevel ") + moment +
                         " - t=" + std::string(engine::enumName(type)) + " l=" + std::to_string(index));
    }
}

}  // namespace

void WordGame::created() {
    _logger = AM::Get<Logging::ILoggerFactory>().CreateLogger("WordGame");
    // From here on others can reach this level through AM as IRunningLevel.
    AM::Register<IRunningLevel>(*this);
}

void WordGame::enabled() {
    // These subscriptions are bound to whileEnabled() and are made at each enabling, unlike those
    // in Initialize, which are bound to life() and made once.
    if (settingsButton) settingsButton->onClick.subscribe(whileEnabled(), [this] { ShowLevelSettings(); });
    backButton->onClick.subscribe(whileEnabled(), [this] { BackButtonDailyChase(); });
    // With a settings button, exactly one of the two buttons is shown: back in a daily chase or
    // when saves are in use, settings otherwise. Without one, the back button stays as it is.
    if (settingsButton) {
        const auto* feature = AM::Find<IWordGameFeature>();
        const bool showsBack = IsDailyChase() || (feature && feature->IsUsingSaves());
        backButton->node().setActive(showsBack);
        settingsButton->node().setActive(!showsBack);
    }
    wordBoardGrid->BoardSetupStarted.subscribe(whileEnabled(), [this] { BoardSetupStarted.raise(); });
    wordBoardGrid->BoardSetupFinished.subscribe(whileEnabled(), [this] { OnBoardSetupFinished(); });
    UpdateQuitAdsBadge();
}

// Needs created() to have run, since the logger is made there.
Logging::ILogger& WordGame::Logger() {
    return *_logger;
}

void WordGame::destroyed() {
    _game = nullptr;
}

void WordGame::Initialize() {
    // StartLevelCore calls this for each level. Without the guard the wheel's handlers would be
    // subscribed again each time, and one selected word would be handled several times.
    if (std::exchange(isInited, true)) return;
    letterWheel->WordSelected.subscribe(life(),
                                        [this](const std::string& word) { OnWordSelectedEvent(word); });
    letterWheel->SelectedLettersChanged.subscribe(
        life(), [this](const std::string& letters) { selectedLetters->SetSelectedLetters(letters); });
    wordBoardGrid->Initialize();
    letterWheel->Initialize();
    uIHintLayout->Init();
}

engine::Task<void> WordGame::PlayLevel() {
    // Needs a game on the screen, because _game is dereferenced without a test. Saga and daily
    // chase levels have no next level here and throw.
    if (GetLevelType(*_game) != LevelType::Main) {
        throw engine::Error::invalidOperation(
            "The next level functionality is available only in main levels.");
    }
    return StartLevelAsync(LevelType::Main, NextLevelIndex(), true, true);
}

engine::Task<void> WordGame::StartLevelAsync(LevelType levelType, int levelIndex, bool doesCostLife,
                                             bool showHud) {
    // The core gets a Ref instead of using `this`, because the component may be destroyed while
    // the level is loading.
    return StartLevelCore(engine::Ref(this), levelType, levelIndex, doesCostLife, showHud);
}

engine::Task<void> WordGame::StartLevelCore(engine::Ref<WordGame> self, LevelType type, int index,
                                            bool costsLife, bool showHud) {
    // Thrown before the try block, so a second request neither clears the flag of the start that
    // is running nor sends the player away through GiveUpStart.
    if (self->_startLevelInProgress)
        throw engine::Error::invalidOperation("StartLevelAsync is already running.");
    self->_startLevelInProgress = true;
    std::optional<engine::Error> failure;
    try {
        Breadcrumb("starting", type, index);
        const bool isSaga = type == LevelType::Saga;
        const auto* feature = AM::Find<IWordGameFeature>();
        // A saga has its own background. For other levels it is set only if the feature has a
        // current one; otherwise the background remains unchanged.
        if (isSaga) {
            self->_UIController->SetSagaBackground();
        } else if (feature && feature->TryGetCurrentBackground()) {
            self->_UIController->SetWordGameBackground();
        }
        self->Initialize();
        // A saga shows the HUD even if the caller asked for none.
        if (showHud || isSaga) self->uIGameplayHUD->ShowHUD();
        // Set before loading, because SetUpLevel shows the out-of-lives popup only while this is
        // true. GiveUpStart takes it back.
        self->gameInProgress = true;

        WordPuzzleGamePtr game = co_await GetLevelData(self, type, index);
        // The component may have gone during the wait, and from here on its members are used. Any
        // new co_await in this method needs the same test after it.
        if (!self) co_return;
        // A saga costs no life, whatever the caller passed.
        self->StartLevel(std::move(game), costsLife && !isSaga);
        Breadcrumb("done", type, index);
    } catch (...) {
        // The error is kept and handled below, after the test of self, since the component may be
        // gone when loading fails.
        failure = engine::Error::current();
    }
    if (!self) co_return;
    // Cleared on success and on failure alike; otherwise each later start would throw as already
    // running.
    self->_startLevelInProgress = false;
    if (failure) self->GiveUpStart(type, index, *failure);
}

void WordGame::GiveUpStart(LevelType type, int index, const engine::Error& error) {
    Log(Logger(), LogLevel::Error, error,
        "Unable to create word puzzle game for t={LevelType}, l={Level}. Exiting to Vistas.",
        engine::enumName(type), index);
    // Every service used from here on is optional, and the player is sent to Vistas before the
    // event is logged and the popup is shown.
    gameInProgress = false;
    GoTo(false);
    if (auto* session = AM::Find<IGameSession>()) session->LogErrorEvent(14, "Level not loaded yet");
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ShowNextLevelLoadingErrorPopup();
}

// Saved games -------------------------------------------------------------------------------------------------------

engine::Task<WordGame::WordPuzzleGamePtr> WordGame::GetLevelData(engine::Ref<WordGame> self, LevelType type,
                                                                 int index) {
    const auto* configuration = AM::Find<IConfiguration>();
    // Whether a level that has changed since it was saved begins anew.
    const bool isLoadedFirst =
        configuration && Tillwick::GetShouldRejectLevelSaveOnIdOrLanguageChange(*configuration);
    // Without the setting the save is tried first, and a save that fits spares loading the level.
    // No comparison of id or language is made then, as there is nothing to compare with.
    if (!isLoadedFirst) {
        if (WordPuzzleGamePtr game = self->TryRestore(type, index, nullptr)) co_return game;
    }
    const LoadedLevel level = co_await LoadLevel(type, index);
    // The cancellation is caught in StartLevelCore, which then finds self empty and ends without
    // GiveUpStart.
    if (!self) throw engine::Error::cancelled();
    // With the setting the level has to be loaded before the save is tried, because TryRestore
    // compares the save with it.
    if (isLoadedFirst) {
        if (WordPuzzleGamePtr game = self->TryRestore(type, index, &level)) co_return game;
    }
    co_return self->CreatePuzzleGame(level);
}

WordGame::WordPuzzleGamePtr WordGame::TryRestore(LevelType type, int index, const LoadedLevel* loaded) {
    auto* feature = AM::Find<IWordGameFeature>();
    if (!feature) return nullptr;
    // Set by isWanted and read after TryRestoreLevel. It separates a save that is merely not
    // wanted now, which is kept, from one that can't be used any more, which is deleted.
    bool isUseless = false;
    const auto isWanted = [&](const WordPuzzleGameDto& save) {
        if (type == LevelType::DailyChase) {
            isUseless = !IsCurrentDailyChaseCampaign(save);
            if (isUseless) return false;
        } else {
            // Of another level: that one may still be taken up.
            const auto config = SavedState<WordPuzzleLevelConfigPlugin::State>(save, "Config");
            // isUseless stays false here, so the save survives. With a saved cid of 12 and a
            // request for 13, a new game begins and the save of 12 isn't deleted by this method. A
            // save without a "Config" state passes this test.
            if (config && config->cid != index) return false;
        }
        // No loaded level means that the setting is off, so the save is accepted without
        // comparison.
        if (!loaded) return true;
        const auto difference = GetLevelDifference(save, *loaded->Data.LevelData);
        // Any difference, in id or in language, makes the save useless, and it is deleted below.
        isUseless = difference != SaveAndRealLevelDifference::NoDifference;
        if (!isUseless) return true;

        const std::string language =
            save.level ? engine::Culture::get(save.level->culture).twoLetterCode() : "";
        const std::string id = save.level ? save.level->id : "";
        const std::string name(engine::enumName(difference));
        if (auto* session = AM::Find<IGameSession>()) {
            session->LogErrorEvent(22, "Diff: " + name + ". Lang: " + language + ". Id: " + id);
        }
        Log(Logger(), LogLevel::Information, {},
            "Reject level save {Difference}. Level culture: {Culture}, Save config id: {Id}", name, language,
            id);
        return false;
    };
    WordPuzzleGamePtr game = feature->TryRestoreLevel(type, PuzzlePluginCatalog::Current(), isWanted);
    // Deleted only after TryRestoreLevel has returned, not from inside the predicate while the
    // save is still being examined.
    if (isUseless) feature->DeleteSave(type);
    if (game) {
        // The game goes on under its own id, also for those who compare it at the end of the level.
        if (auto* session = AM::Find<IGameSession>()) {
            session->SetGameFunnelID(game->Id());
            // Clears the mark of an id given from outside, so that the next new game doesn't take
            // over the id of this one in CreateGameId.
            session->SetExternalGameFunnelID(false);
        }
    }
    return game;
}

// New games ---------------------------------------------------------------------------------------------------------

engine::Task<WordGame::LoadedLevel> WordGame::LoadLevel(LevelType type, int index) {
    auto* levels = AM::Find<Presentation::IWordGameLevelController>();
    if (!levels) throw engine::Error::invalidOperation("WordGameLevelController is null.");
    std::optional<Presentation::WordGameLevelData> data;
    // Each branch turns missing data into an exception, so the caller either gets a filled
    // LoadedLevel or the start ends in GiveUpStart.
    switch (type) {
        case LevelType::Main:
            data = co_await levels->PickLevelAsync(index);
            if (!data) {
                throw engine::Error::invalidOperation("The received main level data " +
                                                      std::to_string(index) + " is null");
            }
            break;
        case LevelType::Saga:
            data = co_await levels->GetSagaLevelAsync(index);
            if (!data) {
                throw engine::Error::invalidOperation("The received saga level data " +
                                                      std::to_string(index) + " is null");
            }
            break;
        case LevelType::DailyChase: {
            auto* feature = AM::Find<Tillwick::IDailyChaseFeature>();
            const Tillwick::IDailyChaseCampaign* campaign = feature ? feature->CurrentCampaign() : nullptr;
            if (!campaign) throw engine::Error::invalidOperation("There is no daily chase campaign!");
            // Daily chase levels aren't fetched here: the campaign must have its data already, and
            // the level is then looked up by file name without waiting.
            if (!campaign->IsLevelDataLoaded()) {
                throw engine::Error::invalidOperation("There daily chase campaign level data is not loaded.");
            }
            data = levels->TryGetDailyChaseLevel(campaign->LevelFileName());
            if (!data) throw engine::Error::invalidOperation("Unable to get level data for a daily chase!");
            break;
        }
        default:
            throw engine::Error::outOfRange(
                "levelType",
                "Received " + std::to_string(static_cast<int>(type)) + " value is unrecognized.");
    }
    // The type travels with the data, because CreatePuzzleGame treats main levels differently and
    // passes it on to the plug-ins.
    co_return LoadedLevel{std::move(*data), type};
}

WordGame::WordPuzzleGamePtr WordGame::CreatePuzzleGame(const LoadedLevel& level) {
    const engine::Culture* culture = Localization::LocalizationProvider::Culture();
    // Without a culture from the localization the engine's current one is used, so that BuildLevel
    // always gets one.
    if (!culture) culture = &engine::Culture::current();
    const WordPuzzle::WordPuzzleChunkLevelDto& record = *level.Data.LevelData;

    // Keyed by the word as the record spells it, even where the settings are asked for its
    // reversed form. Words without such letters get no entry.
    std::map<std::string, std::vector<int>> revealedLetters;
    const auto* feature = AM::Find<IWordGameFeature>();
    if (level.Type == LevelType::Main && record.ws && feature) {
        for (const WordPuzzle::WordPuzzleChunkLevelWordDto& word : *record.ws) {
            const std::string text = word.w.value_or("");
            // The settings name a word as it is read.
            const bool isReversed = culture->isRightToLeft() && !word.v;
            // Only words of a right-to-left language that have no `v` are turned round, and only
            // for the lookup: a record's "abc" is asked for as "cba" and stored under "abc".
            const std::string reading = isReversed ? WordPuzzle::ReverseWord(text) : text;
            if (auto letters = feature->GetRevealedLetters(reading, level.Data.LevelConfig->id)) {
                revealedLetters.emplace(text, std::move(*letters));
            }
        }
    }
    // Only main levels pass the map, possibly empty; the others pass null.
    const WordPuzzle::WordPuzzleLevelPtr puzzle =
        WordPuzzle::BuildLevel(record, *culture, level.Type == LevelType::Main ? &revealedLetters : nullptr);
    engine::logInfo("[WordGame] Level: " + puzzle->ToString());
    // The plug-ins are made from the same record, configuration and type as the puzzle. The game
    // isn't started here; SetUpLevel does that after the screen is ready.
    WordPuzzleGamePtr game = WordPuzzleGame::Create(
        puzzle, PuzzlePluginCatalog::Current().CreatePlugins({record, *level.Data.LevelConfig, level.Type}),
        CreateGameId());
    engine::logInfo("[WordGame] Game: " + game->ToString());
    return game;
}

std::string WordGame::CreateGameId() {
    auto* session = AM::Find<IGameSession>();
    if (!session) return engine::newId32();
    // An id given from outside is kept and any other is replaced by a new one. Clearing the mark
    // afterwards limits the outside id to one game: the next call makes its own.
    if (!session->ExternalGameFunnelID()) session->SetGameFunnelID(engine::newId32());
    session->SetExternalGameFunnelID(false);
    return session->GameFunnelID();
}

// The level on the screen ---------------------------------------------------------------------------------------------

void WordGame::StartLevel(WordPuzzleGamePtr game, bool doesCostLife) {
    SetUpLevel(std::move(game), doesCostLife);
    _coinsCounter->PauseUpdate(false);
    // Whoever comes from another level has seen his coins arrive.
    _coinsCounter->UpdateCoinsText(false);
}

// Not by the player's way out of them, which may lead out of the level that begins.
static void HideWindowsBeforeLevel() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups) return;
    // He may have begun another level than the one that he was asked about.
    if (popups->HasActivePopup(PopupID::play_game_pboosters))
        popups->HidePopupByID(PopupID::play_game_pboosters, true);
    // Asked after the first popup was told to hide. At most one more window is hidden, and only if
    // the back key could close it.
    if (auto* top = popups->ActivePopup(); top && top->ClosesWithBackKey()) top->Hide(true);
}

// The order matters: windows go first, then _game is replaced, lives are checked, the views are
// set up, listeners are told, and only then is a new game started.
void WordGame::SetUpLevel(WordPuzzleGamePtr game, bool doesCostLife) {
    HideWindowsBeforeLevel();
    // From this moment the delayed calls of the previous level no longer match _game and do
    // nothing.
    _game = std::move(game);
    wordBoardGrid->SetWordGame(_game);
    levelCompleted = _hasQuit = false;
    OutOfMovesCounter = 0;
    _wrongWordCounter = 0;

    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // The level with config id 1 is played without a life; from id 2 on a life is needed and
    // taken.
    if (doesCostLife && GetConfigId(*_game) >= 2) {
        if (!CanUserPlayLevel()) {
            if (gameInProgress && popups) {
                popups->Show(PopupID::out_of_lives,
                             Presentation::OutOfLivesPopupInData{Presentation::ScreenSource::Game},
                             {"out_of_lives", false, "WordGame::StartLevel", ""});
            }
            // Ends the setup before a life is taken, the board is set up or LevelStartedMessage is
            // sent. The game isn't started either.
            return;
        }
        if (auto* feature = AM::Find<IWordGameFeature>()) feature->ChooseLevelSettings();
        if (auto* lives = AM::Find<Presentation::ILivesManagerLogic>()) lives->looseOneLife();
    }
    if (auto* quests = AM::Find<Tillwick::ISeasonalQuestFeature>()) quests->ResetCachedRvProgress();
    auto* session = AM::Find<IGameSession>();
    if (session) session->SetWordGameWord("");
    if (auto* feature = AM::Find<Tillwick::IBrilliancePointsFeature>()) {
        if (auto* campaign = feature->CurrentCampaign())
            campaign->BeginLevel(std::make_shared<Tracking::Funnel>());
    }
    GetWordDefinitions();

    wordBoardGrid->Setup();
    selectedLetters->SetSelectedLetters("");
    OnExtraWordFound();
    // The last argument is false in a saga and true in other levels.
    letterWheel->Setup(GetLevelLetters(*_game), true, !IsSaga());
    _UIController->OnNewLevelStarted();
    UpdateRemainingMovesUI();

    // The game and its plug-ins are there, with all that a saved one holds. But a new one hasn't started, so its plug-ins
    // may still put things on its letters, and the board is empty.
    Messaging::Messenger::Send(Tillwick::LevelStartedMessage(NextLevelIndex(), _game->Level().LevelId(),
                                                             MakeFunnel("LevelStarted")));
    auto* analytics = AM::Find<Analytics::IAnalyticsProvider>();
    GetEventBuilder(analytics, "level_x_dialog_ok")
        .AddParameter("level_config_id", GetConfigId(*_game))
        .Send();

    auto* chase = AM::Find<Tillwick::IDailyChaseFeature>();
    // The campaign stays null unless a daily chase is active, so the rest is skipped for other
    // levels.
    if (auto* campaign = chase && IsDailyChase() ? chase->CurrentCampaign() : nullptr;
        campaign && campaign->IsLevelDataLoaded()) {
        if (auto* placements = AM::Find<Tillwick::PlacementCollection>();
            placements && placements->IsBusy()) {
            // Whatever the placements are busy with is cancelled before the daily chase sets up
            // its tutorial.
            placements->Cancel();
        }
        _dailyChaseController->Initialize(*campaign);
        _dailyChaseController->InitializeTutorial(*selectedLetters, *wordBoardGrid, *letterWheel);
    }
    if (auto* run = AM::Find<Presentation::IRunWordGameState>(); run && run->TakeStartedWithSession()) {
        GetEventBuilder(analytics, "start_from_level")
            .AddParameter("session_id", session ? session->SessionId() : std::string())
            .AddParameter("game_funnel_id", _game->Id())
            .Send();
    }
    // A restored game that has already left Created isn't started a second time. This has to come
    // after LevelStartedMessage, whose listeners may still put things on the letters of a new
    // game.
    if (_game->State() == WordPuzzleGameStatus::Created) StartGame();
    startRoutine(DelayedStart());
}

// The level can be played also when one of its plug-ins fails.
void WordGame::StartGame() {
    try {
        _game->Start(0);
    } catch (...) {
        // Still in Created, the game can't be played, so the error goes up to StartLevelCore and
        // ends in GiveUpStart. In any later state only a part of the start failed: it is logged
        // and play goes on.
        if (_game->State() == WordPuzzleGameStatus::Created) throw;
        Logging::UnhandledException(Logger(), engine::Error::current(), "StartGame");
    }
}

engine::Routine WordGame::DelayedStart() {
    // This copy tells the levels apart after each wait. If another level begins meanwhile, this
    // routine ends and the one started for the new level takes over.
    const WordPuzzleGamePtr game = _game;
    co_await engine::waitSeconds(1.5);
    if (game != _game) co_return;
    // The gift comes after 1.5 seconds; the placements follow at 3 seconds at the earliest, or
    // later if a lesson is still shown.
    _flyingGiftController->RunFlyingGift();
    co_await engine::waitSeconds(1.5);
    while (game == _game && IsLessonShown()) co_await engine::waitFrame();
    // The level may have been replaced or completed during the waits, and then nothing should be
    // invoked for it.
    if (game != _game || levelCompleted) co_return;
    // The player has seen the board, knows what is new and plays: now things may ask for his attention.
    if (auto* placements = AM::Find<Tillwick::PlacementCollection>()) {
        placements->Invoke("LevelStarted", Tillwick::PlacementArgs(this));
    }
}

void WordGame::OnBoardSetupFinished() {
    InThisLevel(0.2f, [this] { CheckTutorials(); });
    // The board stands and can be played. What lies on its letters is shown by the plug-ins right after.
    LevelStarted.raise(GetConfigId(*_game));
    ForEachTillwickPlugin(*_game, [this](Tillwick::TillwickPuzzlePlugin& plugin) {
        plugin.OnBoardSetup(*_game, *wordBoardGrid);
    });
    // What the plug-ins have put on the board is no longer in their stock.
    if (auto* save = _game->Plugins().Find<Tillwick::WordPuzzleGameSavePlugin>();
        save && !Tillwick::IsGameRestored(*_game))
        save->Save(*_game);
    if (auto* boosters = AM::Find<Presentation::IPreGameBoosterController>()) boosters->GameStartedHandler();
    // It was closed between its last word and its end.
    if (_game->IsCompleted()) InThisLevel(2, [this] { CompleteLevel(); });
}

void WordGame::InThisLevel(float seconds, std::function<void()> call) {
    // The call holds the game that was current when it was requested and is dropped if _game has
    // changed by the time it runs.
    engine::glide::call(*this, seconds, [this, game = _game, call = std::move(call)] {
        if (game == _game) call();
    });
}

engine::Task<void> WordGame::ShowPreLevelInterstitialsAsync(LevelType levelType) {
    // Makes its own logger and uses no member of the component, so it doesn't depend on created()
    // having run.
    const std::unique_ptr<Logging::ILogger> logger =
        AM::Get<Logging::ILoggerFactory>().CreateLogger("WordGame");
    const bool isDailyChase = levelType == LevelType::DailyChase;
    const std::string placement = isDailyChase ? "PreDailyChaseStarted" : "PreLevelStarted";
    auto* ads = AM::Find<Tillwick::IAdsFeature>();
    if (!ads || !ads->HasAdsData(placement)) {
        Logging::Trace(*logger, "No ads data for a " + placement + ". Skipping.");
        co_return;
    }
    const auto* chase = AM::Find<Tillwick::IDailyChaseFeature>();
    // Concerns daily chases only. If the feature isn't registered, this test is passed over and
    // the ads can still be shown.
    if (isDailyChase && chase && !chase->IsTutorialLevelCompleted()) {
        Log(*logger, LogLevel::Trace, {},
            "The tutorial for a {LevelType} is not finished. Skipping the {Placement} ads.",
            engine::enumName(levelType), placement);
        co_return;
    }
    // Asked last, so a start that has left above doesn't call TakeSkipPreLevelAds.
    if (auto* run = AM::Find<Presentation::IRunWordGameState>(); run && run->TakeSkipPreLevelAds()) {
        Logging::Trace(*logger, "Start from word game action. Skipping the " + placement + " ads.");
        co_return;
    }
    co_await ads->ShowInterstitialAsync(placement, false);
}

void WordGame::ShowHud() {
    letterWheel->node().setActive(true);
    uIGameplayHUD->ShowHUD();
}

bool WordGame::CanUserPlayLevel() const {
    const auto* lives = AM::Find<Presentation::ILivesManagerLogic>();
    // Without a lives manager every level can be played.
    return !lives || lives->canPlay();
}

bool WordGame::IsLevelInProgress() const {
    // True only while the game is being played. IsLevelStarted also accepts the states after
    // Started; both need a board that is ready.
    return _game && _game->State() == WordPuzzleGameStatus::Started && wordBoardGrid->IsReadyToUse();
}

bool WordGame::IsLevelStarted() const {
    // Relies on the order of WordPuzzleGameStatus: everything above Created counts as started, so
    // a completed game can still pass.
    return _game && _game->State() > WordPuzzleGameStatus::Created && wordBoardGrid->IsReadyToUse();
}

int WordGame::NextLevelIndex() const {
    // The index comes from the player, not from the game on the screen.
    return AM::Get<Tillwick::Player>().NextLevelIndex();
}

bool WordGame::HasRemainingWords() const {
    return _game && _game->Words().UnrevealedCount() > 0;
}

bool WordGame::IsFirstLevel() const {
    // Config id 1 is also the level that SetUpLevel lets begin without a life.
    return _game && GetConfigId(*_game) == 1;
}

WordGame::FunnelPtr WordGame::MakeFunnel(const std::string& trigger) const {
    auto funnel = std::make_shared<Tracking::Funnel>();
    // Without a session the source keeps its default, and the funnel is still returned.
    if (const auto* session = AM::Find<IGameSession>()) funnel->Source = session->GameModeId();
    funnel->Trigger = trigger;
    funnel->Type = "WordGame";
    return funnel;
}

void WordGame::GoTo(bool seasonRoom) {
    if (auto* manager = AM::Find<IGameManager>()) {
        // False leads to Vistas, which is where GiveUpStart sends the player. Without a game
        // manager nothing happens.
        manager->GameModeTransition(seasonRoom ? Tillwick::GameMode::SeasonRoom : Tillwick::GameMode::Vistas);
    }
}

}  // namespace Kestrova::TillwickShared::Game
