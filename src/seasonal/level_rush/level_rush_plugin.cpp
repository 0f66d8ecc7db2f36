/*
 * Keeps the countdown and the outcome of one level played during a rush, and tells the campaign
 * whether the streak goes on. OnGameCreated binds the level to the campaign and takes the time
 * from the stage or from a restored state; TickTime counts down, and OnMove settles the win once
 * the game is completed. The record collects bought time, trophies and payout until
 * OnLevelComplete reports them. IsRushOver guards the clock, the payout and the loss of the
 * streak, because the campaign can expire or start anew while the level is open.
 */
#include "seasonal/level_rush/level_rush_plugin.h"

#include "analytics/api/analytics.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "level/api/replayed_level.h"
#include "level/plugins/save_plugin.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LevelRushLevelDataDto) {
    FIELD(s);
    FIELD(sc);
    FIELD(cs);
    FIELD(te);
    FIELD(sid);
    FIELD(rwa);
}
ENGINE_DESCRIBE(WordPuzzleLevelRushPlugin::State) {
    FIELD(sl);
    FIELD(ld);
}

namespace {

constexpr const char* RushTutorial = "LevelRushInLevel";

}  // namespace

void WordPuzzleLevelRushPlugin::OnGameCreated(WordPuzzle::WordPuzzleGame& game) {
    // The row with its clock is there before the board.
    _campaign = IsReplayed(game) ? nullptr : _feature.TryGetCampaign();
    const LevelRushStage* stage = _campaign ? _campaign->CurrentStage() : nullptr;
    if (!stage) {
        // Without a campaign IsRushOver stays true and GetState gives nothing, so the level is
        // left out of the rush to its end.
        _campaign = nullptr;
        return;
    }
    // Tells this rush from a later one of the same campaign object: once ActivateTime differs,
    // IsRushOver cuts the level off.
    _begun = _campaign->ActivateTime();
    _record = _restored ? _restored->ld.value_or(LevelRushLevelDataDto()) : LevelRushLevelDataDto();
    _timeLeft = _restored ? engine::TimeSpan::fromSeconds(_restored->sl) : stage->TimeForLevel;
    // The record and the time are already set, so the icon can show the paused rush, but
    // _isRunning stays false and TickTime takes nothing off.
    if (_feature.IsPaused()) return;
    _record->sid = stage->ID;
    // It may have been closed between its last word and its end.
    _isRunning = !game.IsCompleted() && _record->s != LevelRushLevelState::Fail &&
                 AM::Get<Player>().DidUserWatchTutorial(RushTutorial);
}

void WordPuzzleLevelRushPlugin::OnBoardSetup(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid&) {
    _played = &game;
}

void WordPuzzleLevelRushPlugin::SaveClock() {
    // There is nothing to save before OnBoardSetup has set the game, after the level was left, or
    // once it is completed.
    if (!_played || _played->IsCompleted() || IsRushOver()) return;
    if (auto* save = _played->Plugins().Find<WordPuzzleGameSavePlugin>()) save->Save(*_played);
}

const LevelRushCampaign& WordPuzzleLevelRushPlugin::Campaign() const {
    if (!_campaign) throw engine::Error::invalidOperation("There is no active level rush campaign.");
    return *_campaign;
}

std::optional<WordPuzzleLevelRushPlugin::State> WordPuzzleLevelRushPlugin::GetState() const {
    if (!_campaign || !_record) return std::nullopt;
    State state;
    state.sl = static_cast<int>(_timeLeft.totalSeconds());
    state.ld = _record;
    return state;
}

std::optional<WordPuzzleLevelRushPlugin::Shown> WordPuzzleLevelRushPlugin::TryGetState() const {
    // IsRushOver has to come first: it covers the empty record, which the second test
    // dereferences.
    if (IsRushOver() || _record->s == LevelRushLevelState::Fail) return std::nullopt;
    return Shown{_campaign->CurrentStage()->ID, _feature.IsPaused(),
                 !AM::Get<Player>().DidUserWatchTutorial(RushTutorial), _timeLeft};
}

std::optional<engine::TimeSpan> WordPuzzleLevelRushPlugin::TickTime() {
    if (!_isRunning || IsRushOver()) return std::nullopt;
    _timeLeft -= engine::TimeSpan::fromSeconds(1);
    // Keeps the time from going below zero. A level restored with 0 seconds goes to -1 on its
    // first tick, is set back to 0 and answers zero again, so closing the game doesn't get the
    // player around the popup.
    if (_timeLeft <= engine::TimeSpan::zero()) {
        _timeLeft = engine::TimeSpan::zero();
        _isRunning = false;
    }
    constexpr int secondsBetweenSaves = 10;
    // From 90 seconds it saves at 80, 70 and so on. Zero divides as well, so running out is
    // written at once.
    if (static_cast<int>(_timeLeft.totalSeconds()) % secondsBetweenSaves == 0) SaveClock();
    return _timeLeft;
}

void WordPuzzleLevelRushPlugin::AddExtraTime() {
    if (IsRushOver()) return;
    const LevelRushStage& stage = *_campaign->CurrentStage();
    // Replaces the time instead of adding to it, as the offer is made when nothing is left.
    _timeLeft = stage.ExtraTime;
    _isRunning = true;
    _record->s = LevelRushLevelState::Save;
    ++_record->sc;
    _record->cs += stage.ExtraTimeCost;
    SaveClock();
}

void WordPuzzleLevelRushPlugin::AddTrophies(int count) {
    if (_record) _record->te += count;
}

void WordPuzzleLevelRushPlugin::ResetProgress() {
    if (IsRushOver()) return;
    _campaign->ResetProgress(_feature.CreateFunnel("LevelRushTimeIsUpPopup", "LoseBonusClick"));
    // Set before the save, because OnGameCreated doesn't start the clock of a restored level that
    // has failed.
    _record->s = LevelRushLevelState::Fail;
    SaveClock();
}

void WordPuzzleLevelRushPlugin::OnUserWatchedTutorial() {
    // The mark is kept with the player, so later levels start their clock right in OnGameCreated.
    AM::Get<Player>().SetUserWatchedTutorial(RushTutorial);
    _isRunning = true;
}

void WordPuzzleLevelRushPlugin::OnMove(WordPuzzle::WordPuzzleGame& game,
                                       const WordPuzzle::WordPuzzleMove& move,
                                       WordPuzzle::WordPuzzlePlayer&) {
    // Who plays on knows enough.
    const auto shown =
        move.Input().InputType == WordPuzzle::WordPuzzleInputType::Word ? TryGetState() : std::nullopt;
    // Otherwise the clock would stand still for as long as the tooltip is left open, and the level
    // could be solved without losing a second.
    if (shown && shown->NeedsTutorial && !shown->IsPaused) OnUserWatchedTutorial();
    if (!game.IsCompleted()) return;
    // Stops the countdown before anything else, so the time can't run out on a board that is
    // already solved.
    _isRunning = false;
    // Whose time had run out has won the level, but not for the rush.
    if (IsRushOver() || _record->s == LevelRushLevelState::Fail || _record->rwa > 0) return;
    // A level with bought time stays at Save, which OnLevelComplete counts as a win too.
    if (_record->s == LevelRushLevelState::Started) _record->s = LevelRushLevelState::Pass;
    // An amount above zero also marks the level as paid and stops a second payout above. It is
    // read before AddProgress, which can lead on to another stage.
    _record->rwa = _campaign->CurrentStage()->RewardAmount;
    const Tracking::FunnelPtr funnel = _feature.CreateFunnel(_feature.Tag(), "LevelRushLevelCompleted");
    _feature.RewardPlayer(funnel);
    _campaign->AddProgress(1, funnel);
}

void WordPuzzleLevelRushPlugin::OnLevelQuit(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid&,
                                            const Tracking::FunnelPtr& funnel) {
    // From here on SaveClock does nothing, so a board that has been left isn't saved again.
    _played = nullptr;
    // A level that can be taken up again keeps its clock.
    if (!IsRushOver() && !game.Plugins().Find<WordPuzzleGameSavePlugin>()) _campaign->ResetProgress(funnel);
}

void WordPuzzleLevelRushPlugin::OnLevelComplete(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid&,
                                                const Tracking::FunnelPtr&) {
    _played = nullptr;
    if (!_campaign || !_record) return;
    // Giving up later overwrites Save with Fail, so this holds only for a level that was bought on
    // and not given up.
    const bool isSaved = _record->s == LevelRushLevelState::Save;
    const LevelRushStage& stage = *_campaign->CurrentStage();
    Event("trophy_rush_level_ended")
        .AddParameter("event_ID", game.Id())
        .AddParameter("level_id", game.Level().LevelId())
        .AddParameter("rush_stage", _record->sid)
        .AddParameter("did_win", isSaved || _record->s == LevelRushLevelState::Pass)
        .AddParameter("did_save", isSaved)
        .AddParameter("saves_cnt", _record->sc)
        .AddParameter("saves_coins_spent", _record->cs)
        .AddParameter("rush_streak", _campaign->Streak())
        .AddParameter("rush_reward_type", _campaign->Type() == LevelRushTypes::TROPHY
                                              ? std::string("TROPHY")
                                              : std::string(engine::enumName(stage.Reward.Sku)))
        .AddParameter("level_trophies", _record->te)
        .AddParameter("rush_reward_amount", _record->rwa)
        .Send();
}

}  // namespace Kestrova::Tillwick
