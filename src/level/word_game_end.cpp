/*
 * Settles a level that is won, lost or left. CompleteLevel lets the first call through, decides
 * between won and lost, and hands over to the routine for the daily chase, the saga or a main
 * level. For main levels and newly won saga levels, SettleRewards credits the pay and fills
 * `_wordGameResult`, which the windows shown later read, so it has to run before them. The
 * plug-ins of the puzzle hear of each end, through OnLevelComplete or OnLevelQuit. QuitLevel goes
 * its own way: it pays nothing and leaves at once.
 */
#include <algorithm>
#include <climits>
#include <utility>

#include "ads/api/ads_feature.h"
#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "data/api/configuration.h"
#include "engine/base/log.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "level/api/tillwick_puzzle_plugin.h"
#include "level/plugins/save_plugin.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "player/api/save_manager.h"
#include "player/api/sku_costs.h"
#include "puzzle/api/level_messages.h"
#include "puzzle/api/level_plugins.h"
#include "puzzle/api/puzzle_queries.h"
#include "puzzle/api/word_game.h"
#include "seasonal/api/level_features.h"
#include "store/api/vip_benefits.h"
#include "ui/api/canned_popups.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

// How a level ends: won, lost or left.

namespace Kestrova::TillwickShared::Game {

using Tillwick::AM;
using Tillwick::Event;
using Tillwick::ForEachTillwickPlugin;
using Tillwick::GetConfig;
using Tillwick::GetConfigId;
using Tillwick::IGameManager;
using Tillwick::IsInLevel;
using Tillwick::IsSavingEnabled;
using Tillwick::Player;
using Tillwick::TillwickPuzzlePlugin;
namespace Presentation = Tillwick::Presentation;

namespace {

// Without a game manager the answer is no, so the player isn't sent to the season room.
bool CameFromSeasonRoom() {
    const auto* manager = AM::Find<IGameManager>();
    return manager && manager->PreviousGameMode() == Tillwick::GameMode::SeasonRoom;
}

void ForceCloseAllPopups() {
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) popups->ForceCloseAllPopups();
}

// Ends the level for the running campaign as not won; without the feature or a campaign nothing
// happens. Its counterpart is CommitWordGameRelatedFeaturesTransactions, which passes true. Main
// and saga levels call one of the two, never both, and the daily chase calls neither.
void LoseBrilliancePoints(const Tracking::FunnelPtr& funnel) {
    auto* feature = AM::Find<Tillwick::IBrilliancePointsFeature>();
    if (auto* campaign = feature ? feature->CurrentCampaign() : nullptr) campaign->EndLevel(false, funnel);
}

// The window goes through the placements and isn't opened directly, so it takes its turn by
// priority. Without a placement collection it is dropped silently. `inData` is type-erased: the
// compiler won't notice when the type doesn't suit the popup id.
void QueuePopup(PopupID id, std::any inData, int priority) {
    auto* placements = AM::Find<Tillwick::PlacementCollection>();
    if (!placements) return;
    const auto action = std::make_shared<Marrowtap::PopupAction>(id, std::move(inData), nullptr, nullptr);
    action->EventData().TriggerPlace = "WordGame";
    placements->Invoke(action, priority);
}

}  // namespace

// The check matters because CompleteLevel works on `_game` without asking whether there is one.
void WordGame::FailLevel() {
    if (_game) CompleteLevel({.IsGivenUp = true});
}

void WordGame::CompleteLevel(const LevelEnding& ending) {
    if (levelCompleted) {
        engine::logWarning("Level already completed");
        return;
    }
    // Set before anything else runs, so that a plug-in or a message handler that calls back into
    // CompleteLevel is turned away and nothing is paid twice. It also makes IsOutOfMoves false
    // from here on.
    levelCompleted = true;
    // Cleared here because several ends never reach the code that fills it: lost levels, daily
    // chases and saga levels won before. Otherwise they would report the earnings of the previous
    // level.
    _earned = {};
    // A cheat win beats everything: with the moves used up and words left, IsLevelFailed is true,
    // yet the level counts as won. Giving up loses even when the board isn't failed.
    const bool isFailed = (ending.IsGivenUp || IsLevelFailed()) && !ending.IsCheatWin;
    const FunnelPtr funnel = MakeFunnel(isFailed ? "LevelFailed" : "LevelCompleted");
    const auto* manager = AM::Find<IGameManager>();
    // The chase is asked first, so it takes precedence should both modes be active. A missing
    // manager means a main level.
    if (manager && manager->IsDailyChaseActive()) {
        CompleteDailyChaseLevel(funnel);
    } else if (manager && manager->IsSagaActive()) {
        CompleteSagaLevel(funnel, isFailed, ending.PopupDelay);
    } else {
        CompleteMainLevel(funnel, isFailed, ending.PopupDelay);
    }
}

void WordGame::CompleteDailyChaseLevel(const FunnelPtr& funnel) {
    SendLevelCompletedMessage(funnel);
    auto* feature = AM::Find<Tillwick::IDailyChaseFeature>();
    auto* campaign = feature ? feature->CurrentCampaign() : nullptr;
    const std::optional<SkuBundle> reward = campaign ? campaign->TryCollectReward() : std::nullopt;
    // Also without a reward the level is over for all who keep something of it, its save first of all.
    InvokeLevelComplete(funnel);
    // A missing campaign, no reward and an empty bundle all end the same way: no window is queued
    // and the level is left directly.
    if (reward && !reward->IsEmpty()) {
        QueuePopup(PopupID::daily_chase_reward, Tillwick::DailyChaseInGameRewardInData{*reward, funnel}, 0);
    } else {
        GoTo(false);
    }
}

// The order counts. SettleRewards replaces the whole result, so BookMainLevelEnd may add its
// rewards only afterwards, and the save follows both. The window is merely scheduled early and
// reads the result when it opens.
void WordGame::CompleteMainLevel(const FunnelPtr& funnel, bool isFailed, float delayPopup) {
    // Paused before SettleRewards credits the coins, so that the counter on the screen doesn't
    // follow the new balance right away.
    _coinsCounter->PauseUpdate(true);
    auto& player = AM::Get<Player>();
    SettleRewards(isFailed, funnel);
    engine::logInfo("<color=green>LevelComplete: Start Show LevelCompletePopup!</color>");
    // The short delay lets the rest of this method finish first. Shown at once, the window would
    // miss the chest and the extra rewards that BookMainLevelEnd adds further down.
    InThisLevel(0.05f, [this] { ShowLevelCompletePopup(); });
    if (!isFailed) {
        CompletedLevelWon(delayPopup);
        player.SetLastLevelWon(GetConfigId(*_game));
        // The streak grows by one for each main level won, and SettleRewards sets it back to 0 on
        // a loss: after win, win, loss, win it stands at 1.
        player.SetLevelsPassedInARow(player.LevelsPassedInARow() + 1);
        CommitWordGameRelatedFeaturesTransactions(funnel);
    }
    letterWheel->SetLevelCompleted();
    InvokeLevelComplete(funnel);
    BookMainLevelEnd(MakeFunnel("auto_opened"));
    OutOfMovesCounter = 0;
    // By now the pay, the streak, the changes of the plug-ins and the end-level reward are all in
    // place, so one save covers them together.
    if (auto* saves = AM::Find<Marrowtap::SaveManager>()) saves->SaveAndPushToFirebase();
    if (isFailed) {
        CompletedLevelFailed();
        LoseBrilliancePoints(funnel);
    } else if (!_game->IsCompleted()) {
        // This only reports the mismatch. The level has been paid and saved as won by now, and
        // nothing is taken back.
        Logging::UnhandledException(
            Logger(), engine::Error::invalidOperation("The new model state is not completed on level won."));
    }
}

// Rewards -----------------------------------------------------------------------------------------------------------

void WordGame::Credit(SkuItem item, const FunnelPtr& funnel) {
    // The inventory and the message belong together: listeners learn of the reward only through
    // the message.
    AM::Get<Player>().UserInventory().Add(item, {"EarnedInGame", node().name(), funnel});
    Messaging::Messenger::Send(Tillwick::LevelRewardCollectedMessage(SkuBundle(item), funnel));
}

// Pays a won level and writes a fresh result for either outcome. After a loss the earnings stay at
// the zeros CompleteLevel put there. The caller decides whether a level pays at all: the saga
// calls this only for a level won for the first time.
void WordGame::SettleRewards(bool isFailed, const FunnelPtr& funnel) {
    auto& player = AM::Get<Player>();
    if (isFailed) {
        player.SetLevelsPassedInARow(0);
    } else {
        constexpr int leastCoins = 5;
        const Tillwick::WordPuzzleLevelConfigPlugin& config = GetConfig(*_game);
        // A configured 0 means "not set" and falls back to the default, so a level can't be
        // configured to pay no shovels.
        _earned.shovels = config.Shovels() ? config.Shovels() : defaultScreenShovels;
        Credit({SkuId::Shovel, _earned.shovels}, funnel);
        const int coins = config.CalcLevelCoins();
        auto* feature = AM::Find<Tillwick::IWordGameFeature>();
        if (!feature || feature->LevelCoinsRewardEnabled()) {
            // With a default of 5, a configured 0 gives 5, a configured 3 is raised to 5, and 12
            // stays 12. When the feature turns the coins off, this is skipped and the earned coins
            // remain 0.
            _earned.coins = std::max(coins ? coins : defaultScreenCoins, leastCoins);
        }
        Credit({SkuId::Coins, _earned.coins}, funnel);
    }

    WordGameResult result;
    result.levelConfigId = GetConfigId(*_game);
    result.wasLevelCompleted = !isFailed;
    result.failed = isFailed;
    // The coins have been credited above, so they are subtracted to get the balance from before:
    // with 112 coins now and 12 earned, the result says 100. Anything that pays further coins has
    // to come after this line.
    result.orininalCoinsAmount = player.Coins() - _earned.coins;
    result.levelCoinsAmount = result.multipliedLevelCoinReward = _earned.coins;
    result.shovelsReward = _earned.shovels;
    // Null when no word was played; the result then keeps its empty word and definition. The
    // definition is looked up by the word as it stands, not by its upper-case form.
    if (const WordPuzzle::WordPuzzleWord* word = Tillwick::TryGetLastPlayedWord(*_game)) {
        result.lastFoundWord = word->Culture().toUpper(word->WordStr());
        if (const auto* definition = TryGetWordDefinition(word->WordStr()))
            result.lastFoundWordDefinition = definition->def;
    }
    if (auto* vip = AM::Find<Tillwick::IVipBenefitsFeature>(); vip && !isFailed) {
        const SkuBundle levelReward{{SkuId::Shovel, _earned.shovels}, {SkuId::Coins, _earned.coins}};
        result.additionalRewardBundle =
            vip->TryCollectWordGameExtraReward(levelReward, funnel).value_or(SkuBundle());
    }
    _wordGameResult = std::move(result);
    LastLevelCompleted = !isFailed;
}

void WordGame::CompletedLevelWon(float delayPopup) {
    // Levels with a limit of moves show at once what is left of it.
    constexpr int noRealLimit = 200;
    // A level with 30 turns hides the HUD at once; one with 200 or more counts as unlimited and
    // waits for `delayPopup`.
    if (_game->MaxTurns() < noRealLimit) {
        uIGameplayHUD->HideHUD();
    } else {
        InThisLevel(delayPopup, [this] { uIGameplayHUD->HideHUD(); });
    }
}

void WordGame::CompletedLevelFailed() {
    // The event is meant for players who can't start another level, so a loss with lives left
    // sends nothing.
    if (HasMoreLives()) return;
    const auto* costs = AM::Find<ISkuCostProvider>();
    const auto* session = AM::Find<Tillwick::IGameSession>();
    Event("out_of_lives")
        .AddParameter("sku_id", "RefillLives")
        .AddParameter("sku_cost", costs ? costs->GetCost({SkuId::RefillLives, 1}) : 0)
        .AddParameter("sku_amount", 1)
        .AddParameter("level_config_id", GetConfigId(*_game))
        .AddParameter("level_id", _game->Level().LevelId())
        .AddParameter("remaining_moves", _game->TurnsLeft())
        .AddParameter("game_funnel_id", session ? session->GameFunnelID() : std::string())
        .Send();
}

// The quest progress is saved whether or not there is a brilliance campaign. Lobby updates are
// switched off before the campaign ends the level, and only when there is a campaign.
void WordGame::CommitWordGameRelatedFeaturesTransactions(const FunnelPtr& funnel) {
    if (auto* feature = AM::Find<Tillwick::IBrilliancePointsFeature>()) {
        if (auto* campaign = feature->CurrentCampaign()) {
            feature->DisableLobbyUpdates();
            campaign->EndLevel(true, funnel);
        }
    }
    if (auto* quests = AM::Find<Tillwick::ISeasonalQuestFeature>()) quests->SaveLevelProgress();
}

void WordGame::InvokeLevelComplete(const FunnelPtr& funnel) {
    ForEachTillwickPlugin(*_game, [&](TillwickPuzzlePlugin& plugin) {
        plugin.OnLevelComplete(*_game, *wordBoardGrid, funnel);
    });
}

void WordGame::SendLevelCompletedMessage(const FunnelPtr& funnel) {
    if (!_game) return;
    Messaging::Messenger::Send(
        Tillwick::LevelCompletedMessage(GetConfigId(*_game), _game->Level().LevelId(), funnel));
    // Goes out in addition to the ordinary message, not in its place.
    if (Tillwick::GetCountOfWrongWords(*_game) == 0) {
        Messaging::Messenger::Send(Tillwick::LevelCompletedWithoutMistakesMessage());
    }
}

// What follows the level ---------------------------------------------------------------------------------------------

// What others give for a level is saved together with it.
void WordGame::BookMainLevelEnd(const FunnelPtr& funnel) {
    WordGameResult& result = _wordGameResult;
    auto* endLevel = AM::Find<Tillwick::IEndLevelRewardFeature>();
    // Nobody would see it after a lost level.
    if (const auto due = endLevel && !result.failed ? endLevel->TryTakeReward() : std::nullopt) {
        // The filtered bundle is used for the inventory, the message and the window alike, so the
        // player sees just what he was given.
        const SkuBundle reward = due->Reward.Filtered();
        // A reference into the result, so what is added below shows up in the window. A chest has
        // a bundle of its own; other rewards join the VIP extra that SettleRewards may have put
        // there.
        SkuBundle& shown = due->IsChest ? result.chestReward : result.additionalRewardBundle;
        AM::Get<Player>().UserInventory().Add(reward, {"EndLevelReward", node().name(), funnel});
        Messaging::Messenger::Send(Tillwick::LevelRewardCollectedMessage(reward, funnel));
        shown.Add(reward);
        if (auto* vip = AM::Find<Tillwick::IVipBenefitsFeature>())
            shown.Add(vip->TryCollectWordGameExtraReward(reward, funnel).value_or(SkuBundle()));
    }

    if (result.failed) return;
    _movesController->DisableMoves();
    auto* lives = AM::Find<Presentation::ILivesManagerLogic>();
    if (lives && lives->CanAddLives()) lives->refillOneLife(1, false);
    const auto* placements = AM::Find<Tillwick::PlacementCollection>();
    // While a placement is busy its windows are left alone, since closing them by force would cut
    // it short.
    if (!placements || !placements->IsBusy()) ForceCloseAllPopups();
    SendLevelCompletedMessage(funnel);
}

void WordGame::ShowLevelCompletePopup() {
    uIGameplayHUD->HideHUD();
    const WordGameResult& result = _wordGameResult;
    // Not sooner: the window that asked whether he goes on may still be closing.
    if (result.failed) ForceCloseAllPopups();
    auto* placements = AM::Find<Tillwick::PlacementCollection>();
    if (!placements) return;
    // The placement gets a copy of what it needs through its arguments, while the callback holds
    // the id of this game. It leaves the level only if the view still exists, the player is still
    // in a level and the session still carries that id.
    placements->Invoke(result.failed ? "LevelFailed" : "LevelCompleted",
                       Tillwick::PlacementArgs(result, MakeFunnel("auto_opened")),
                       [self = engine::Ref(this), gameId = _game->Id()](bool) {
                           const auto* session = AM::Find<Tillwick::IGameSession>();
                           // The screens may have begun the next level already.
                           if (self && IsInLevel() && session && session->GameFunnelID() == gameId) {
                               self->GoTo(false);
                           }
                       });
}

void WordGame::CompleteSagaLevel(const FunnelPtr& funnel, bool isFailed, float hideHudDelay) {
    _coinsCounter->PauseUpdate(true);
    letterWheel->SetLevelCompleted();
    auto* saga = AM::Find<Tillwick::ISagaFeature>();
    const int level = GetConfigId(*_game);
    // Levels that were won before pay nothing, nor does one that was lost.
    const bool isNewest = !isFailed && saga && saga->Level() < level;
    SkuBundle extraReward;
    if (isNewest) {
        saga->SetLevel(level);
        SettleRewards(false, funnel);
        extraReward = saga->TryCollectLevelReward(level, funnel).value_or(SkuBundle());
    }
    // Called after a loss too, since all it does is hide the HUD.
    CompletedLevelWon(hideHudDelay);
    if (isFailed) {
        LoseBrilliancePoints(funnel);
    } else {
        CommitWordGameRelatedFeaturesTransactions(funnel);
    }
    delayedCall(2.3, [this, game = _game, isFailed, isNewest, extraReward, funnel] {
        // Another level may have begun during the delay; its game differs from the captured one,
        // and the map must not open over it.
        if (game != _game) return;
        const auto* placements = AM::Find<Tillwick::PlacementCollection>();
        // After a loss the windows are closed in any case, after a win only if no placement is
        // busy.
        if (isFailed || !placements || !placements->IsBusy()) ForceCloseAllPopups();
        ShowSagaMap(isNewest, extraReward, funnel);
    });
    InvokeLevelComplete(funnel);
    if (!isFailed) SendLevelCompletedMessage(funnel);
}

void WordGame::ShowSagaMap(bool isNewestLevel, const SkuBundle& extraReward, const FunnelPtr& funnel) {
    SkuBundle levelReward;
    // For a lost or repeated level SettleRewards didn't run, so `_wordGameResult` may still
    // describe an earlier level and must not be read here.
    if (isNewestLevel) {
        levelReward.Add(SkuId::Coins, _wordGameResult.multipliedLevelCoinReward);
        levelReward.Add(SkuId::Shovel, _wordGameResult.shovelsReward);
        levelReward.Add(_wordGameResult.additionalRewardBundle);
    }
    // The smallest possible priority, where the other windows queued here use 0.
    QueuePopup(
        PopupID::saga_main_popup,
        Tillwick::SagaMainPopupInData{levelReward, extraReward, isNewestLevel, GetConfigId(*_game), funnel},
        INT_MIN);
}

// Leaving -----------------------------------------------------------------------------------------------------------

void WordGame::QuitLevel(bool seasonalTransition) {
    // A second tap, before the screen has gone.
    if (std::exchange(_hasQuit, true)) return;
    const FunnelPtr funnel = MakeFunnel("LevelFailed");
    LoseBrilliancePoints(funnel);
    Messaging::Messenger::Send(Tillwick::LevelQuitMessage());
    const auto* manager = AM::Find<IGameManager>();
    const bool isDailyChase = manager && manager->IsDailyChaseActive();
    // Tomorrow's reminder names it, and today's chase is over then.
    if (auto* session = AM::Find<Tillwick::IGameSession>(); session && !isDailyChase)
        session->SetWordGameWord(GetNextWord().value_or(""));
    ForEachTillwickPlugin(
        *_game, [&](TillwickPuzzlePlugin& plugin) { plugin.OnLevelQuit(*_game, *wordBoardGrid, funnel); });
    // A chase never leads to the season room, even when the caller asks for the transition.
    GoTo(seasonalTransition && !isDailyChase);
}

// Picks one of four ways out: an ad for players in the segment, if one can be shown; leaving at
// once when the game is saved and can be resumed; the confirmation of the UI controller when lives
// are limited; otherwise the plain question. With unlimited lives, or no lives manager, it is the
// last one.
void WordGame::BackButtonDailyChase() {
    if (!IsLevelInProgress()) {
        Logging::Info(Logger(), "The game is not active. Settings is blocked. Exiting.");
        return;
    }
    const auto* ads = AM::Find<Tillwick::IAdsFeature>();
    auto* placements = AM::Find<Tillwick::PlacementCollection>();
    if (placements && ads && IsPlayerIn(Tillwick::GetLevelQuitInterstitialSegments) &&
        ads->CanShowInterstitial("LevelQuit", true)) {
        // The level is left once the placement is done, whatever it reports. The view may be gone
        // by then, hence the check of `self`.
        placements->Invoke("LevelQuit", {}, [self = engine::Ref(this)](bool) {
            if (self) self->QuitLevel(CameFromSeasonRoom());
        });
    } else if (IsSavingEnabled(*_game)) {
        QuitLevel(CameFromSeasonRoom());
    } else if (const auto* lives = AM::Find<Presentation::ILivesManagerLogic>();
               lives && !lives->IsUnlimitedLives()) {
        _UIController->BackWithConfirmation();
    } else {
        QueuePopup(PopupID::are_you_sure_popup, Presentation::AreYouSureInData{{}, CameFromSeasonRoom()}, 0);
    }
}

void WordGame::ShowLevelSettings() {
    if (!IsLevelInProgress()) {
        Logging::Info(Logger(), "The game is not active. Settings is blocked. Exiting.");
        return;
    }
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        popups->Show(PopupID::settings_game, {},
                     {"settings_game", false, "WordGame::LevelSettings", "icon_clicked"});
    }
}

void WordGame::UpdateQuitAdsBadge() {
    // Asks for the same segments as BackButtonDailyChase, but not whether an ad is ready, so the
    // badge can show although leaving brings no ad.
    _quitAdsBadge->setActive(IsPlayerIn(Tillwick::GetLevelQuitInterstitialSegments));
}

void WordGame::CompleteLevelSkip() {
    uIGameplayHUD->SkipMoves();
    _movesController->CompleteLevelSkip();
}

void WordGame::CoinCounterAnimate() {
    // With no turns left there is nothing to convert into coins.
    if (_game->TurnsLeft() <= 0) return;
    InThisLevel(0.8f, [this] { _movesController->AnimateConvertExtraMovesToCoins(); });
}

}  // namespace Kestrova::TillwickShared::Game
