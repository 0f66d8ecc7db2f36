/*
 * Shows what a won level brought and takes the player on from there. LevelCompletedAction opens
 * the popup and waits for its choice; the popup first runs an interstitial if asked, then lets the
 * rewards fly, and last offers the next level and the tasks. Every button ends in Choose, which
 * closes the popup with the choice as its result, and the action then goes home or to the next
 * level. Timers, ads and animations are tied to the time the popup is showing, so that closing it
 * ends them.
 */
#include "hud/level/level_completed.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "data/api/configuration.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "features/api/segments.h"
#include "gifts/api/vip_double_reward.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "rewards/api/level_features.h"
#include "store/api/vip_benefits.h"
#include "ui/api/audio.h"
#include "ui/api/give_reward.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "vistas/api/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using TillwickShared::Game::WordGameResult;

// The way on --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(LevelCompletedBottomPanel) {
    FIELD(_bottomPanel);
    FIELD(_wordDefinitionPanel);
    FIELD(_hardBadge);
    FIELD(_toughBadge);
    FIELD(_wordDefinitionTitleText);
    FIELD(_wordDefinitionText);
    FIELD(_nextLevelText);
    FIELD(_nextLevelButton);
}

void LevelCompletedBottomPanel::created() {
    _nextLevelButton->onClick.subscribe(life(), [this] { NextLevelButtonClicked.raise(); });
}

void LevelCompletedBottomPanel::ResetState() {
    _bottomPanel->setActive(false);
}

void LevelCompletedBottomPanel::SetupBottomPanel(const WordGameResult& levelResult, bool isShowDefinition) {
    _bottomPanel->setActive(true);
    const std::string definition = levelResult.lastFoundWordDefinition.value_or("");
    // Kept for later calls of ShowDefinition: when the middle of the popup becomes free again, a
    // word without a definition must not bring up an empty panel.
    _hasDefinition = !definition.empty();
    ShowDefinition(isShowDefinition);
    _wordDefinitionTitleText->setText(levelResult.lastFoundWord.value_or(""));
    _wordDefinitionText->setText(definition);

    const int next = AM::Get<Player>().NextLevelIndex();
    const auto* configuration = AM::Find<IConfiguration>();
    // The comparison is strict: with the fallback of 3, a next level of 3 has no button yet and 4
    // is the first that has one.
    const bool isShown = next > (configuration ? GetMinLevelToShowNextLevelButtonEOL(*configuration) : 3);
    _nextLevelButton->node().setActive(isShown);
    if (isShown) CountUpTo(next);
}

void LevelCompletedBottomPanel::ShowDefinition(bool on) {
    _wordDefinitionPanel->setActive(on && _hasDefinition);
}

// From the level that was won, which bears a check mark: it isn't offered once more.
void LevelCompletedBottomPanel::CountUpTo(int level) {
    // For a next level of 8 the button reads 7 with its check mark for about 1.33 seconds, then
    // changes to 8 with a short punch.
    constexpr float wonLevelSeconds = 4 / 3.0f;
    ShowLevel(level - 1);
    // A count still under way from an earlier call would otherwise put its older level on the
    // button later.
    _count.kill();
    _count = glide::call(*this, wonLevelSeconds, [this, level] {
        ShowLevel(level);
        glide::punchScale(_nextLevelText->node(), {0.2f, 0.2f, 0}, 0.4f, 4);
    });
}

void LevelCompletedBottomPanel::ShowLevel(int level) {
    // Remembered so that a difficulty that arrives late can be matched with the level now on the
    // button.
    _shownLevel = level;
    const bool isWon = level <= AM::Get<Player>().LastLevelWon();
    // The mark depends on the last level won and not on the count, so a level that isn't won yet
    // shows without it.
    const std::string caption =
        isWon ? Localized("level.caption_won", "Level {0} ✓") : Localized("level.caption", "Level {0}");
    _nextLevelText->setText(engine::formatShown(caption, {level}));
    UpdateButtonState(engine::Ref(this), level).forget();
}

// Takes a reference instead of using this, because the panel may be gone by the time the
// difficulty is known. Without a level controller the badges stay as they were.
engine::Task<void> LevelCompletedBottomPanel::UpdateButtonState(engine::Ref<LevelCompletedBottomPanel> self,
                                                                int level) {
    auto* levels = AM::Find<IWordGameLevelController>();
    if (!levels) co_return;
    const auto difficulty = co_await levels->GetLevelDifficultyAsync(level);
    // Another level may have come on the button meanwhile.
    if (!self || self->_shownLevel != level) co_return;
    self->_hardBadge->setActive(difficulty == WordGameLevelDifficultyStates::Hard);
    self->_toughBadge->setActive(difficulty == WordGameLevelDifficultyStates::Extreme);
}

// The popup ---------------------------------------------------------------------------------------------------------

namespace {

// Shows one bundle in one of two ways: up to a multiplier of 1 it flies from the given node, above
// that the VIP action presents it with its multiplier. An empty bundle shows nothing, so callers
// needn't check.
void ShowMultiplied(const SkuBundle& reward, float multiplier, const Tracking::FunnelPtr& funnel,
                    engine::Node* from) {
    if (reward.IsEmpty()) return;
    if (multiplier <= 1) return FlyReward(reward, {.From = from, .Funnel = funnel});
    std::make_shared<VipDoubleRewardPopupAction>(reward, multiplier, nullptr, funnel, false)
        ->InvokeAsync({})
        .forget();
}

}  // namespace

// Shows the level's reward together with the brilliance points that haven't been seen yet. The
// points are taken from their feature even when the reward is empty, so they still get their
// flight.
void ShowLevelReward(SkuBundle reward, const Tracking::FunnelPtr& funnel, engine::Node* from) {
    auto* brilliance = AM::Find<IBrilliancePointsFeature>();
    auto points = brilliance ? brilliance->TakeUnseen() : IBrilliancePointsFeature::Unseen();
    // Their flight holds the counter back from now on: held twice, it would begin too low.
    points.onItsWay.reset();
    auto* vip = AM::Find<IVipBenefitsFeature>();
    const float factor = vip ? vip->WordGameRewardMultiplier() : 1;
    const float pointsFactor = vip ? vip->BrilliancePointsMultiplier() : 1;
    // What a subscription multiplies is shown together.
    if (!reward.IsEmpty() && factor > 1 && pointsFactor > 1) reward.Add(std::exchange(points.points, {}));
    ShowMultiplied(reward, factor, funnel, from);
    ShowMultiplied(points.points, pointsFactor, funnel, from);
}

ENGINE_DESCRIBE(LevelCompletedPopup) {
    FIELD(_bottomPanel);
    FIELD(_backButton);
    FIELD(_repairSign);
    FIELD(_coinCounter);
    FIELD(_shovelCounter);
    FIELD(_titleText);
    FIELD(_chest);
    FIELD(_closedChest);
    FIELD(_openChest);
    OPTIONAL(_promotions);
    FIELD(_won);
    FIELD(_tasks);
    FIELD(_tasksUnderPromotions);
    FIELD(_upperParts);
    FIELD(_closesUpBy);
}

void LevelCompletedPopup::created() {
    GenericPopup::created();
    // The place from the layout, to which update() returns the tasks whenever the middle is free.
    _tasksPlace = _tasks->anchoredPosition();
    // Both buttons go through Choose, as do the tasks, so there is one way out with a choice.
    _backButton->onClick.subscribe(life(), [this] { Choose(NextAction::GotoLobby); });
    _bottomPanel->NextLevelButtonClicked.subscribe(life(), [this] { Choose(NextAction::GotoNextLevel); });
}

void LevelCompletedPopup::OnShowing(const LevelCompletedPopupInData* data,
                                    engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const LevelCompletedPopupInData shown = data ? *data : LevelCompletedPopupInData();
    // Missing data or a missing funnel is replaced by an empty one, so later code can pass _funnel
    // on without a check.
    _funnel = shown.Funnel ? shown.Funnel : std::make_shared<Tracking::Funnel>();
    // What the last showing left behind is hidden first; the sequence below brings each part back
    // when its turn comes.
    _bottomPanel->ResetState();
    _backButton->node().setActive(false);
    _chest->setActive(false);
    if (auto* tasks = _tasks->node().get<IEndLevelTasks>()) tasks->ResetState();
    const auto* farms = AM::Scene<IVistasSwitchController>();
    _repairSign->setActive(farms && farms->CanPayForTask());
    const WordGameResult& result = shown.LevelResult;
    _titleText->setText(
        engine::formatShown(Localized("level.completed", "Level {0} done!"), {result.levelConfigId}));
    const auto& player = AM::Get<Player>();
    // The player's total already holds the reward, so the counter must begin below it for the
    // flight to count up. With 3 shovels for the level, 2 additional and 1 in the chest, a total
    // of 50 starts at 44. If no reward is shown it starts at 50.
    const std::int64_t shovels = result.shovelsReward +
                                 result.additionalRewardBundle.GetSkuAmount(SkuId::Shovel) +
                                 result.chestReward.GetSkuAmount(SkuId::Shovel);
    const std::int64_t shovelsBefore = player.Shovels() - (shown.ShowLevelReward ? shovels : 0);
    // Coins begin at the amount from before the level, say 100 when there are 130 now. If the
    // player has no more than before, or no reward is shown, the counter begins at the present
    // amount.
    const bool countsCoins = shown.ShowLevelReward && player.Coins() > result.orininalCoinsAmount;
    const std::int64_t coinsBefore = countsCoins ? result.orininalCoinsAmount : player.Coins();
    _shovelCounter->SetValues(shovelsBefore, 0);
    _coinCounter->SetValues(coinsBefore, 0);
    ShowRewardSequenceAsync(engine::Ref(this), shown).forget();
}

// Both parameters are held by the coroutine itself, since it goes on after OnShowing has returned.
// After the interstitial it checks that the popup is still there and still the same showing.
engine::Task<void> LevelCompletedPopup::ShowRewardSequenceAsync(engine::Ref<LevelCompletedPopup> self,
                                                                LevelCompletedPopupInData data) {
    auto* ads = AM::Find<IAdsFeature>();
    // Taken before the ad: a token fetched afterwards could belong to a later showing and would
    // not tell that this one has ended.
    const engine::CancelToken showing = self->whileShowing().token();
    if (data.ShowInterstitial && ads && ads->HasAdsData("LevelCompleted")) {
        try {
            co_await ads->ShowInterstitialAsync("LevelCompleted", false);
        } catch (...) {
            // A failed interstitial is only logged; the player still gets to see the rewards and
            // the way on.
            engine::logException(engine::Error::current(), "LevelCompletedPopup");
        }
    }
    if (!self || showing.isCancelled()) co_return;
    self->_hasAd = ads && ads->ShowMRec("LevelCompleted");
    if (self->_hasAd) {
        // It lies where the promotions are.
        if (self->_promotions) self->_promotions->parent()->setActive(false);
        // Undoes both at the end of the showing: the promotions get their place back and the ad is
        // hidden, even if the popup itself is gone.
        self->whileShowing().onEnd([self, ads] {
            if (self) self->_hasAd = false;
            if (self && self->_promotions) self->_promotions->parent()->setActive(true);
            ads->HideMRec();
        });
    }
    // Comes after _hasAd is set, because CloseUp counts the ad as something that fills the middle.
    self->CloseUp(data.LevelResult.lastFoundWordDefinition.value_or("") != "");
    self->ShowRewards(data);
    // The way home is always open.
    self->_backButton->node().setActive(true);
    // An ad gets a moment of its own before the way on is there.
    const auto* configuration = AM::Find<IConfiguration>();
    // The delay applies only with an ad on screen. At 0 or less the way on is there at once,
    // without a timer.
    const float adSeconds =
        self->_hasAd && configuration ? GetLevelCompletedNextButtonDelaySeconds(*configuration) : 0;
    if (adSeconds <= 0) co_return self->ShowNext(data.LevelResult);
    engine::Tween wait = glide::call(
        *self, adSeconds, [popup = self.get(), result = data.LevelResult] { popup->ShowNext(result); });
    // Without this a popup closed during the delay would still set up its tasks and bottom panel.
    self->whileShowing().onEnd([wait]() mutable { wait.kill(); });
}

// Sorts the winnings into three bundles: reward, which a subscription may multiply, found, which
// flies as it is, and inChest, which flies from the chest. Without ShowLevelReward all three stay
// empty, and only unseen brilliance points can still appear.
void LevelCompletedPopup::ShowRewards(const LevelCompletedPopupInData& data) {
    SkuBundle reward, found, inChest;
    if (data.ShowLevelReward) {
        Sound::Play(Sound::AudioIndex::game_end_level_v2);
        const WordGameResult& result = data.LevelResult;
        reward.Add(SkuId::Shovel, result.shovelsReward);
        reward.Add(result.additionalRewardBundle);
        // Coins are taken out here because they are worked out below from what the player really
        // gained; left in, those of the additional reward would count twice.
        reward.Remove(SkuId::Coins);
        inChest = result.chestReward;
        // With 100 coins before, 160 now and 20 in the chest, 40 are left to share out.
        const std::int64_t coins =
            AM::Get<Player>().Coins() - result.orininalCoinsAmount - inChest.GetSkuAmount(SkuId::Coins);
        auto* vip = AM::Find<IVipBenefitsFeature>();
        const bool isMultiplied = vip && vip->WordGameRewardMultiplier() > 1;
        // What lay on the board isn't multiplied, and flies beside what is.
        const std::int64_t extra = result.additionalRewardBundle.GetSkuAmount(SkuId::Coins);
        // Of those 40, with 10 for the level and 5 additional, a subscription multiplies 15 and
        // the other 25 go into found. Without one all 40 stay together. The minimum keeps the
        // shown coins from exceeding what was gained.
        const std::int64_t together = isMultiplied ? std::min(coins, result.levelCoinsAmount + extra) : coins;
        if (together > 0) reward.Add(SkuId::Coins, together);
        if (coins > together) found.Add(SkuId::Coins, coins - together);
    }
    // The bundles are captured by value, since with a chest this runs after ShowRewards has
    // returned.
    const auto fly = [this, reward, found, inChest] {
        ShowLevelReward(reward, _funnel, _won.get());
        FlyReward(found, {.From = _won.get(), .Funnel = _funnel});
        FlyReward(inChest, {.From = _chest.get(), .Funnel = _funnel});
    };
    // Together, since the counters count all that flies.
    inChest.IsEmpty() ? fly() : OpenChest(fly);
    // The flights may have opened popups of their own, which must not outlast this one.
    whileShowing().onEnd([] {
        auto* popups = AM::Find<Marrowtap::IPopupManager>();
        if (!popups) return;
        for (const auto id : {PopupID::non_blocking_reward_popup, PopupID::vip_double_reward_popup})
            popups->HidePopupByID(id, true);
    });
}

// Lets the chest grow, shake, open, stay and shrink, and calls opened at the moment the lid
// changes: after 0.35 + 0.6 = 0.95 seconds. The whole sequence takes 2.55 seconds, the 0.3 of the
// punch included.
void LevelCompletedPopup::OpenChest(std::function<void()> opened) {
    constexpr float comes = 0.35f, shakes = 0.6f, stays = 1.1f, goes = 0.2f;
    _closedChest->setActive(true);
    _openChest->setActive(false);
    // Set to zero before the node is switched on, so the chest doesn't appear at full size for a
    // moment.
    _chest->setLocalScale({0, 0, 1});
    _chest->setActive(true);
    engine::Sequence chest = glide::sequence();
    chest.append(glide::scale(*_chest, 1, comes).ease(engine::Ease::OutBack))
        .append(glide::punchRotation(*_chest, {0, 0, 9}, shakes))
        .append([this, opened = std::move(opened)] {
            _closedChest->setActive(false);
            _openChest->setActive(true);
            opened();
        })
        .append(glide::punchScale(*_chest, {0.2f, 0.2f, 0}, 0.3f, 4))
        .appendWait(stays)
        .append(glide::scale(*_chest, 0, goes).ease(engine::Ease::InBack))
        .append([this] { _chest->setActive(false); });
    chest.boundTo(*this);
    // Stops the chest with the showing, so that none of its steps act on a closed popup.
    whileShowing().onEnd([chest]() mutable { chest.kill(); });
}

void LevelCompletedPopup::UpdateEverySecond() {
    GenericPopup::UpdateEverySecond();
    auto* ads = AM::Find<IAdsFeature>();
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!_hasAd || !ads || !popups) return;
    const APopup* top = popups->ActivePopup();
    // Another popup on top hides the ad, which would otherwise lie over it. The flying rewards are
    // an exception: while non_blocking_reward_popup is active, the ad stays. The check is
    // repeated, so the ad returns once the cover has gone.
    const bool isCovered = top && top != this && !popups->HasActivePopup(PopupID::non_blocking_reward_popup);
    isCovered ? static_cast<void>(ads->HideMRecIfVisible()) : ads->ShowMRecUnsafe();
}

// Brings up the way on: first the tasks, whose buttons call Choose with the task they stand for,
// then the bottom panel, which shows the word's definition only if the middle is free.
void LevelCompletedPopup::ShowNext(const WordGameResult& result) {
    auto* tasks = _tasks->node().get<IEndLevelTasks>();
    if (tasks) {
        tasks->Show([this](NextAction action, std::shared_ptr<Vistas::TaskInfo> task) {
            Choose(action, std::move(task));
        });
    }
    _bottomPanel->SetupBottomPanel(result, !IsMiddleTaken());
}

// Promotions come when their pictures have been loaded, and go when they are sold.
void LevelCompletedPopup::update() {
    GenericPopup::update();
    const bool isTaken = IsMiddleTaken();
    // Acts only when the state changes, so the tasks aren't placed anew each frame.
    if (std::exchange(_wasMiddleTaken, isTaken) == isTaken) return;
    _tasks->setAnchoredPosition(isTaken ? engine::Vec2{0, _tasksUnderPromotions} : _tasksPlace);
    _bottomPanel->ShowDefinition(!isTaken);
}

// The ad and the promotions share the middle with the definition, so either of them pushes the
// tasks down and hides the definition.
bool LevelCompletedPopup::IsMiddleTaken() const {
    return _hasAd || (_promotions && _promotions->isActive());
}

// Moves the upper parts together when nothing fills the middle: no definition, no ad, no
// promotion.
void LevelCompletedPopup::CloseUp(bool hasMeaning) {
    const auto* promotions = _promotions ? _promotions->parent()->get<IEndLevelPromotions>() : nullptr;
    const bool isFull = hasMeaning || _hasAd || (promotions && promotions->HasAny());
    const float distance = isFull ? 0 : _closesUpBy;
    // Moves by the difference to the last time, so repeated showings don't add up. With
    // _closesUpBy at 60, going from 0 to closed gives 0 - 60 = -60, a second closed showing 0, and
    // a full one 60 - 0 = 60, back to the start.
    const engine::Vec2 way{0, std::exchange(_closedUpBy, distance) - distance};
    for (const auto& part : _upperParts) part->setAnchoredPosition(part->anchoredPosition() + way);
}

void LevelCompletedPopup::Choose(NextAction action, std::shared_ptr<Vistas::TaskInfo> task) {
    if (action == NextAction::GotoNextLevel) {
        auto* levels = AM::Find<IWordGameLevelController>();
        // If the next level can't be played yet, the popup stays open and the player may choose
        // again.
        if (levels && !levels->CheckNextLevel()) return;
    }
    // One showing gives one choice: a tap that comes after Hide has no effect.
    if (!IsShowing()) return;
    LevelCompletedPopupOutData choice;
    choice.Funnel = _funnel;
    choice.PlayNextAction = action;
    choice.PlayNextTask = std::move(task);
    Hide(false, choice);
}

// What follows ------------------------------------------------------------------------------------------------------

LevelCompletedAction::LevelCompletedAction(WordGameResult result, Tracking::FunnelPtr funnel,
                                           bool showInterstitial) {
    _data.Funnel = std::move(funnel);
    _data.ShowInterstitial = showInterstitial;
    _data.LevelResult = std::move(result);
}

engine::Task<void> LevelCompletedAction::InvokeAsync(engine::CancelToken token) {
    return Run(_data, std::move(token));
}

// Shows the popup, waits for it to close and then follows the choice. It works on its own copy of
// the data, which is moved into the popup.
engine::Task<void> LevelCompletedAction::Run(LevelCompletedPopupInData data, engine::CancelToken token) {
    using NextAction = LevelCompletedPopupOutData::PlayNextActionType;
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups) co_return;
    engine::CompletionSource<LevelCompletedPopupOutData> chosen;
    Marrowtap::PopupCallbacks callbacks;
    callbacks.CloseCompleted = [chosen](Marrowtap::APopup*, bool cancelled, const std::any&,
                                        const std::any& outData) {
        // A cancelled popup, or one closed without a choice, still completes the wait with a
        // default result; otherwise the action would hang.
        const auto* choice = std::any_cast<LevelCompletedPopupOutData>(&outData);
        chosen.trySetResult(choice && !cancelled ? *choice : LevelCompletedPopupOutData());
    };
    // If the popup isn't shown there will be no closing to wait for, so the action ends here.
    if (!popups->Show(Marrowtap::PopupID::level_complete, std::move(data),
                      {"level_complete", false, "LevelCompletedAction", "auto_opened"},
                      std::move(callbacks))) {
        co_return;
    }
    const LevelCompletedPopupOutData choice =
        co_await engine::withCancellation(chosen.task(), std::move(token));
    if (choice.PlayNextAction == NextAction::GotoNextLevel) co_return co_await GoToNextLevel();
    if (choice.PlayNextAction != NextAction::None) GoHome(choice);
}

// Goes back to where the player came from, the season room or the vistas. A chosen task is handed
// over before the transition, so that it is known on arrival.
void LevelCompletedAction::GoHome(const LevelCompletedPopupOutData& choice) {
    auto* manager = AM::Find<IGameManager>();
    if (!manager) return;
    auto* farms = AM::Scene<IVistasSwitchController>();
    if (choice.PlayNextTask && farms) {
        const bool isPaidByVideo =
            choice.PlayNextAction == LevelCompletedPopupOutData::PlayNextActionType::RunTaskForVideoReward;
        farms->RunTaskOnReturn(choice.PlayNextTask, isPaidByVideo);
    }
    const bool cameFromSeason = manager->PreviousGameMode() == GameMode::SeasonRoom;
    // Nothing comes between the player and his task.
    manager->GameModeTransition(cameFromSeason ? GameMode::SeasonRoom : GameMode::Vistas,
                                {.inAppActions = !choice.PlayNextTask});
}

// Starts the next level after its obstacles, in order: no lives brings up out_of_lives, no word
// game leads to the vistas, and a booster choice is waited for.
engine::Task<void> LevelCompletedAction::GoToNextLevel() {
    const auto* lives = AM::Find<ILivesManagerLogic>();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (lives && !lives->canPlay()) {
        if (popups) {
            popups->Show(Marrowtap::PopupID::out_of_lives, OutOfLivesPopupInData{ScreenSource::Game},
                         {"out_of_lives", false, "LevelCompletedAction", "auto_opened"});
        }
        co_return;
    }
    auto* manager = AM::Find<IGameManager>();
    if (!manager) co_return;
    if (!manager->WordGame()) {
        manager->GameModeTransition(GameMode::Vistas);
        co_return;
    }
    if (auto* boosters = AM::Find<IPreGameBoosterController>()) {
        // As long as this runs, the level that is over doesn't send the player home.
        engine::CompletionSource<> chosen;
        if (boosters->OfferChoice(ScreenSource::Game, false, [chosen] { chosen.trySetResult(); })) {
            co_await chosen.task();
            // Once the choice is made this path ends without PlayLevel; the code below is for when
            // no choice was offered.
            co_return;
        }
        boosters->ActivateUnlimitedPregameBoosters();
    }
    co_await manager->ChangeBackgroundsAsync();
    // Asked for again, because the word game may have gone while the backgrounds changed.
    if (manager->WordGame()) co_await manager->WordGame()->PlayLevel();
}

}  // namespace Kestrova::Tillwick::Presentation
