/*
 * Turns the events of one word level into analytics events and measures the time played. The watch
 * is started by OnGameStarted and OnBoardSetup and stopped by OnLevelQuit and OnLevelComplete,
 * which do so before they send the total time. GetState gives the mode and the seconds so far, and
 * the constructor takes them back, so the time carries on in a restored game. Most details are
 * worked out from the game and its move history at the moment of sending; features that may be
 * absent are looked up each time and replaced by an empty or default value.
 */
#include "level/plugins/analytics_plugin.h"

#include <algorithm>

#include "analytics/api/milestone_events.h"
#include "analytics/api/singular.h"
#include "core/api/analytics_event.h"
#include "engine/base/clock.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "hud/api/level_screen.h"
#include "level/plugins/save_plugin.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "puzzle/api/beetles.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/product_triggers.h"
#include "puzzle/api/puzzle_queries.h"
#include "puzzle/api/tiles.h"
#include "rewards/api/level_features.h"
#include "seasonal/api/level_features.h"
#include "store/api/vip_benefits.h"
#include "tournaments/api/tournament.h"
#include "vistas/api/vistas_switch_controller.h"

namespace Kestrova::Tillwick {

using WordPuzzle::WordPuzzleCell;
using WordPuzzle::WordPuzzleGame;
using WordPuzzle::WordPuzzleMove;
using WordPuzzle::WordPuzzleWord;

ENGINE_DESCRIBE(WordGameAnalyticsPlugin::State) {
    FIELD(cgm);
    FIELD(ssp);
}

namespace {

bool IsDailyChallenge(const WordPuzzleGame& game) {
    return GetLevelType(game) == LevelType::DailyChase;
}

// None outside of a chase.
std::optional<int> ChasedItems(const WordPuzzleGame& game) {
    // No chase feature and a level of another type give the same answer: no value, rather than
    // zero.
    const auto* chase = AM::Find<IDailyChaseFeature>();
    return chase && IsDailyChallenge(game) ? chase->CollectedItemsCount() : std::nullopt;
}

std::string Flag(bool on) {
    return on ? "True" : "False";
}

std::string VipInfo(const WordPuzzleGame& game) {
    const std::string isSaga = "is_vip_level:" + Flag(GetLevelType(game) == LevelType::Saga) + ";";
    // A missing benefits feature counts as no active subscription.
    const auto* vip = AM::Find<IVipBenefitsFeature>();
    return isSaga + "is_active_vip:" + Flag(vip && vip->IsVipSubscriptionActive()) + ";" + isSaga +
           "vip_level:" + std::to_string(GetConfigId(game)) + ";";
}

std::optional<int> QuestItems() {
    const auto* quests = AM::Find<ISeasonalQuestFeature>();
    return quests ? quests->TryGetCollectedItemsCount() : std::nullopt;
}

// Whether there is one for the player, and one for his team.
std::vector<bool> RunningTournaments() {
    // One entry per tournament service, in the order the services are listed. OnLevelComplete
    // relies on that order, as it looks at the first entry only.
    std::vector<bool> running;
    if (auto* services = AM::Services()) {
        for (const auto* each : services->GetAll<Tournaments::ITrophyTournaments>())
            running.push_back(each->Current() != nullptr);
    }
    return running;
}

// By which boosters the letters of a word came to be seen.
struct ShownByBoosters {
    int hammer = 0, fireworks = 0, wands = 0, crossings = 0;

    // Each cell is credited to the first move in the history that revealed it, so a later move
    // that lists the same cell changes nothing.
    ShownByBoosters(const WordPuzzleGame& game, const WordPuzzleWord& word) {
        for (const WordPuzzleCell* cell : word.Cells()) {
            const auto move = std::ranges::find_if(game.History(), [&](const auto& each) {
                return std::ranges::find(each->Result().CellsRevealed, cell) !=
                       each->Result().CellsRevealed.end();
            });
            // A cell that no move has revealed is credited to nobody.
            if (move == game.History().end()) continue;
            // The trigger may be null; the casts below then give null and count nothing.
            const auto* trigger = (*move)->Input().Trigger.get();
            const int before = hammer + fireworks + wands;
            hammer += dynamic_cast<const WordPuzzle::WordPuzzlePlayHammerTrigger*>(trigger) ? 1 : 0;
            fireworks += dynamic_cast<const WordPuzzle::WordPuzzlePlayFireworksTrigger*>(trigger) ? 1 : 0;
            wands += dynamic_cast<const WordPuzzle::WordPuzzlePlayMagicWandTrigger*>(trigger) ? 1 : 0;
            // The sum grows only if one of the three boosters revealed this very cell. If a hammer
            // showed two letters of a word and one of them lies on a crossing, hammer is 2 and
            // crossings is 1.
            crossings += hammer + fireworks + wands > before && IsCross(*cell) ? 1 : 0;
        }
    }
};

void SendWordFound(const WordPuzzleGame& game, const WordPuzzleWord& word) {
    std::string visible;
    // Hidden cells add nothing, not even a gap: if the first and third letters of CAT are
    // revealed, the text is "CT".
    for (const WordPuzzleCell* cell : word.Cells()) visible += cell->IsRevealed() ? cell->LetterStr() : "";
    const ShownByBoosters shown(game, word);
    Event("word_found")
        .AddParameter("game_type", "word")
        .AddParameter("level_config_id", GetConfigId(game))
        .AddParameter("level_id", game.Level().LevelId())
        .AddParameter("remaining_moves", game.TurnsLeft())
        .AddParameter("remaining_words", GetRemainingWordsAsString(game))
        .AddParameter("word", word.WordStr())
        .AddParameter("visible_letters", visible)
        .AddParameter("wrong_moves", GetCountOfWrongWords(game))
        .AddParameter("visible_chars_by_hammer", shown.hammer)
        .AddParameter("visible_chars_by_fireworks", shown.fireworks)
        .AddParameter("visible_chars_by_magic_wands", shown.wands)
        .AddParameter("visible_cross_chars_by_hint", shown.crossings)
        .AddParameter("game_funnel_id", game.Id())
        .AddParameter("iw", IsIsland(word))
        .AddParameter("items_amount", QuestItems())
        .Send();
}

}  // namespace

// The watch does not run yet; only the seconds of earlier sessions are taken over.
WordGameAnalyticsPlugin::WordGameAnalyticsPlugin(State state)
    : TillwickPuzzlePlugin("WordGameAnalytics"), _gameMode(state.cgm), _played(state.ssp) {}

WordGameAnalyticsPlugin::State WordGameAnalyticsPlugin::GetState() const {
    // The fraction is cut off, so 61.9 seconds are kept as 61. The watch goes on running, which
    // lets a save happen in the middle of play.
    return {_gameMode, static_cast<int>(TotalElapsedTime().totalSeconds())};
}

engine::TimeSpan WordGameAnalyticsPlugin::TotalElapsedTime() const {
    // Focused time stands still while the application is in the background. With 40 seconds played
    // before, a start at 100 and a clock now at 115, the total is 55.
    const double now = engine::Session::current().clock().focusedTime();
    return engine::TimeSpan::fromSeconds(_played + (_startedAt ? now - *_startedAt : 0));
}

void WordGameAnalyticsPlugin::StartWatch() {
    // Starting again while the watch runs moves the start forward without adding the stretch in
    // between to the played seconds. Call StopWatch first if that stretch has to count.
    _startedAt = engine::Session::current().clock().focusedTime();
}

void WordGameAnalyticsPlugin::StopWatch() {
    // The total needs the start time, so it is stored before the start is cleared. A second stop
    // adds nothing.
    _played = TotalElapsedTime().totalSeconds();
    _startedAt.reset();
}

std::optional<std::string> WordGameAnalyticsPlugin::SeasonalRoom() const {
    // No value means another mode. In the season room itself the result is always a value, though
    // it may be an empty string when the farm is not known.
    if (_gameMode != static_cast<int>(GameMode::SeasonRoom)) return std::nullopt;
    const auto* farms = AM::Scene<IVistasSwitchController>();
    return farms ? farms->SeasonalRoomFarmType().value_or("") : "";
}

void WordGameAnalyticsPlugin::OnGameStarted(WordPuzzleGame& game) {
    StartWatch();
    // Read once, before the event is put together, and used for the tournament parameter at its
    // end.
    const auto running = RunningTournaments();
    auto event = Event("level_started");
    event.AddParameter("level_config_id", GetConfigId(game))
        .AddParameter("level_id", game.Level().LevelId())
        .AddParameter("level_df", GetConfig(game).Difficulty());
    const auto* chosen = AM::Find<Presentation::IPreGameBoosterController>();
    const auto& inventory = AM::Get<Player>().UserInventory();
    // Each row pairs a booster with its unlimited variant. The name is the prefix of the parameter
    // for the ordinary one; the unlimited one is reported under its enum name.
    constexpr struct {
        SkuId sku, unlimited;
        const char* name;
    } boosters[] = {{SkuId::Ant, SkuId::AntUnlimited, "ant"},
                    {SkuId::Pecker, SkuId::PeckerUnlimited, "pecker"},
                    {SkuId::PreGameMagicWand, SkuId::PreGameMagicWandUnlimited, "PreGameMagicWand"},
                    {SkuId::PreGameFireworks, SkuId::PreGameFireworksUnlimited, "PreGameFireworks"}};
    // An unlimited booster is in force as long as its timer has time left.
    const auto isUnlimited = [&](SkuId sku) { return inventory.GetSkuTimer(sku) > engine::TimeSpan(); };
    for (const auto& [sku, unlimited, name] : boosters) {
        // A booster chosen while its unlimited variant runs is not reported as an ordinary one.
        // For the ant this means false here and true for the unlimited ant in the next loop.
        event.AddParameter(std::string(name) + "_activated",
                           chosen && chosen->IsPreGameBoosterActivated(sku) && !isUnlimited(unlimited));
    }
    for (const auto& [sku, unlimited, name] : boosters)
        event.AddParameter(std::string(engine::enumName(unlimited)) + "_activated", isUnlimited(unlimited));
    event.AddParameter("game_funnel_id", game.Id())
        .AddParameter("is_daily_challenge", IsDailyChallenge(game))
        .AddParameter("vip_info", VipInfo(game))
        .AddParameter("challenge_rating", ChasedItems(game))
        .AddParameter("seasonal_name", SeasonalRoom())
        // Nothing is said outside of tournaments.
        .AddParameter("is_tournament",
                      std::ranges::count(running, true) > 0 ? std::optional(true) : std::nullopt)
        .Send();
}

void WordGameAnalyticsPlugin::OnBoardSetup(WordPuzzleGame& game, Crossloom::WordBoardGrid&) {
    // A restored game needs its watch started here as well, on top of the seconds it brought
    // along.
    StartWatch();
    // A new game has nothing to resume, so only the watch is started for it.
    if (!IsGameRestored(game)) return;
    Event("level_resumed")
        .AddParameter("game_funnel_id", game.Id())
        .AddParameter("pause_num", GetSaveGeneration(game))
        .AddParameter("total_time", TotalElapsedTime())
        .Send();
}

void WordGameAnalyticsPlugin::OnMove(WordPuzzleGame& game, const WordPuzzleMove& move,
                                     WordPuzzle::WordPuzzlePlayer&) {
    // One move can complete several words at once, for example where they cross, and each gets its
    // own event.
    for (const WordPuzzleWord* word : move.Result().WordsRevealed) SendWordFound(game, *word);
    // The extra word is read only under this status.
    if (move.Result().Status != WordPuzzle::WordPuzzleMoveResultStatus::ExtraWordFound) return;
    Event("extra_word_found")
        .AddParameter("level_config_id", GetConfigId(game))
        .AddParameter("level_id", game.Level().LevelId())
        .AddParameter("remaining_moves", game.TurnsLeft())
        .AddParameter("remaining_words", GetRemainingWordsAsString(game))
        .AddParameter("word", move.Result().ExtraWord->WordStr())
        .AddParameter("game_funnel_id", game.Id())
        .Send();
}

void WordGameAnalyticsPlugin::OnLevelQuit(WordPuzzleGame& game, Crossloom::WordBoardGrid&,
                                          const Tracking::FunnelPtr&) {
    // Stopped first, so that the total below is final and no longer grows.
    StopWatch();
    // A level that cannot be saved cannot be resumed either, so it is reported as quit and not as
    // paused, without a pause number or time.
    if (!IsSavingEnabled(game)) return Event("level_quit").Send();
    Event("level_paused")
        .AddParameter("game_funnel_id", game.Id())
        .AddParameter("pause_num", GetSaveGeneration(game) + 1)
        .AddParameter("total_time", TotalElapsedTime())
        .Send();
}

void WordGameAnalyticsPlugin::OnLevelComplete(WordPuzzleGame& game, Crossloom::WordBoardGrid&,
                                              const Tracking::FunnelPtr&) {
    StopWatch();
    const auto* level = CurrentLevel();
    // Without a current level the earnings are those of a default Earnings object.
    const auto earned = level ? level->LevelEarnings() : TillwickShared::Game::WordGame::Earnings();
    // Outside of a chase the rating is 0 here, while the start event passes on that there is no
    // value.
    const int chased = ChasedItems(game).value_or(0);
    // Only the first tournament decides here, whereas the start event is marked when any of them
    // is running. The check for an empty list must come before front().
    if (const auto running = RunningTournaments(); !running.empty() && running.front()) {
        Event("level_ended_tournament")
            .AddParameter("event_ID", game.Id())
            .AddParameter("level_id", game.Level().LevelId())
            .AddParameter("is_tournament", true)
            .Send();
    }
    Event("level_ended_a")
        .AddParameter("event_ID", game.Id())
        .AddParameter("level_config_id", GetConfigId(game))
        .AddParameter("level_id", game.Level().LevelId())
        .AddParameter("moves_used", game.TurnId())
        .AddParameter("coins_earned", earned.coins)
        .AddParameter("shovels_earned", earned.shovels)
        .AddParameter("game_funnel_id", game.Id())
        .AddParameter("is_daily_challenge", IsDailyChallenge(game))
        .AddParameter("challenge_rating", chased)
        .AddParameter("pause_num", GetSaveGeneration(game))
        .AddParameter("total_time", TotalElapsedTime())
        .Send();

    // A time that was never set becomes 0 instead of the Unix seconds of the default date.
    const auto seconds = [](engine::DateTime time) {
        return time == engine::DateTime() ? std::int64_t{0} : time.toUnixSeconds();
    };
    const auto* tiles = AM::Find<ITileFeature>();
    // The selected tile is asked for only when the feature is ready; until then the id is 0.
    const int tile = tiles && tiles->IsReady() ? tiles->SelectedTile().Id() : 0;
    // Further values packed into one parameter as "key:value;" pairs. Each pair ends with its own
    // semicolon, so optional ones can simply be appended.
    std::string more = "mistakes:" + std::to_string(GetCountOfWrongWords(game)) +
                       ";tile_id:" + std::to_string(tile) +
                       ";is_daily_challenge:" + Flag(IsDailyChallenge(game)) +
                       ";challenge_rating:" + std::to_string(chased) +
                       ";beetles_used:" + std::to_string(GetBeetlesUsedCount(game)) + ";";
    // These pairs are left out altogether when there is no value, so a missing count can be told
    // from a count of 0.
    if (const auto items = QuestItems()) more += "items_amount:" + std::to_string(*items) + ";";
    if (const auto room = SeasonalRoom()) more += "seasonal_name:" + *room + ";";
    // The second half of the report on the end of the level. It carries the same event id as the
    // first half, the game's id, by which the two can be joined.
    Event("level_ended_b")
        .AddParameter("event_ID", game.Id())
        .AddParameter("hammers_used", GetCountOfMovesWith<WordPuzzle::WordPuzzlePlayHammerTrigger>(game))
        .AddParameter("fireworks_used", GetCountOfMovesWith<WordPuzzleInGameFireworksTrigger>(game))
        .AddParameter("bomb_used", GetCountOfMovesWith<WordPuzzle::WordPuzzlePlayBombTrigger>(game))
        .AddParameter("ingame_pecker_used", GetCountOfMovesWith<WordPuzzleInGameWoodpeckerTrigger>(game))
        .AddParameter("ants_used", GetCountOfMovesWith<WordPuzzle::WordPuzzlePlayAntTrigger>(game))
        .AddParameter("woodpeckers_used", GetCountOfMovesWith<WordPuzzlePreGameWoodpeckerTrigger>(game))
        .AddParameter("pregame_fireworks_used", GetCountOfMovesWith<WordPuzzlePreGameFireworksTrigger>(game))
        .AddParameter("pregame_magic_wand_used", GetCountOfMovesWith<WordPuzzlePreGameMagicWandTrigger>(game))
        .AddParameter("magic_wands_used", GetCountOfMovesWith<WordPuzzleInGameMagicWandTrigger>(game))
        .AddParameter("level_start_ts", seconds(game.StartTime()))
        .AddParameter("level_end_ts", seconds(game.EndTime()))
        .AddParameter("game_funnel_id", game.Id())
        .AddParameter("vip_info", VipInfo(game))
        .AddParameter("extra_params", more)
        .Send();

    // The attribution provider is optional. It gets the level-up for each completed level, and the
    // first-level event in addition when the config id is below 2.
    if (auto* attribution = AM::Find<Analytics::Singular::SingularAnalyticsProvider>()) {
        Analytics::Events::LevelUpEvent::SendLevelUp(*attribution, GetConfigId(game));
        if (GetConfigId(game) < 2)
            Analytics::Events::FirstLevelPassedEvent::SendFirstLevelPassed(*attribution);
    }
}

}  // namespace Kestrova::Tillwick
