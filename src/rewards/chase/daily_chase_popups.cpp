/*
 * Tells players on the farm about the daily chase, leads them into its level and shows what it
 * pays. Placement events reach ShowPopup, which picks the first lesson or the daily tooltip; a tap
 * on either, or on the lobby button, ends in PlayDailyChase. The same swap setting decides which
 * lobby button is shown and on which side the pointers stand. The reward popup shares the screen
 * with an ad and leads back to the farm, while the video popup hands its bees to the plugin of the
 * level being played.
 */
#include "rewards/chase/daily_chase_popups.h"

#include <climits>

#include "ads/api/ads_feature.h"
#include "data/api/configuration.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "level/word_board.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "rewards/chase/daily_chase_plugin.h"
#include "ui/api/early_tap.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using engine::DateTime;
using Marrowtap::PopupID;

namespace {

constexpr const char *LobbyLesson = "daily_chase_lobby", *LastShownKey = "dc_last_time_shown";
constexpr const char* VideoPlacement = "DailyChaseRvPopup";

DailyChaseCampaign* ChaseOfToday() {
    auto* feature = AM::Find<DailyChaseFeature>();
    return feature ? feature->TryGetCampaign() : nullptr;
}

}  // namespace

// Telling of it ---------------------------------------------------------------------------------------------------------

void DailyChasePopupAction::RegisterPlacements(PlacementCollection& placements, DailyChaseFeature& feature) {
    for (const char* placement : {"AppLoaded", "BackToLobby"}) {
        // The listener keeps references, so the collection and the feature must outlive it.
        // ShowPopup may wait for seconds, which is why it runs detached and invokes its popup
        // later instead of adding it to the queue given here.
        placements[placement].AddListener([&placements, &feature](IUiActionQueue&, PlacementArgs& args) {
            ShowPopup(placements, feature, args.Placement()).forget();
        });
    }
}

engine::Task<void> DailyChasePopupAction::ShowPopup(PlacementCollection& placements,
                                                    DailyChaseFeature& feature,
                                                    const Tillwick::Placement* placement) {
    const DailyChaseCampaign* campaign = feature.TryGetCampaign();
    // Waits one second at a time, four at most, for the level data. The campaign is looked up
    // again after each delay, as another may have taken its place or none be left. Data that
    // arrives during the fourth second still counts, because the loop condition is tested before
    // the limit.
    for (int wait = 0; campaign && !campaign->IsLevelDataLoaded(); ++wait) {
        constexpr int longest = 4;
        if (wait == longest) co_return;
        co_await engine::delay(engine::TimeSpan::fromSeconds(1));
        campaign = feature.TryGetCampaign();
    }
    // Tested after the wait, in which the player may have left the farm.
    if (!campaign || campaign->IsCompleted() || !IsOnFarm()) co_return;
    PopupID popup = PopupID::daily_chase_lobby_tutorial_popup;
    if (AM::Get<Player>().DidUserWatchTutorial(LobbyLesson)) {
        // With no stored time, or one that can't be read, this is 0, a day in 1970, so the tooltip
        // counts as not yet shown today.
        const auto lastShown =
            engine::parseInt64(engine::Preferences::current().getText(LastShownKey, "0")).value_or(0);
        // Compares calendar days in UTC, not 24 hours: a tooltip seen at 23:59 may come again at
        // 00:01.
        const bool isShownToday = DateTime::fromUnixSeconds(lastShown).date() == engine::utcNow().date();
        if (!campaign->NeedToShowTooltip() || isShownToday) co_return;
        popup = PopupID::daily_chase_lobby_tooltip_popup;
    } else if (IsSwapButtonEnabled() && IsPlayerIn(GetDailyChaseSwapModeTooltipDisableSegments)) {
        // The lesson stays unwatched for these players, so they don't reach the tooltip branch
        // either.
        co_return;
    }
    // After all others.
    placements.Invoke(
        std::make_shared<DailyChasePopupAction>(popup, placement, std::make_shared<Tracking::Funnel>()),
        INT_MIN);
}

// Opens nothing: it stores the moment that ShowPopup compares with today. The tooltip calls it
// once it is really seen.
void DailyChasePopupAction::ShowTooltip() {
    engine::Preferences::current().setText(LastShownKey, std::to_string(engine::utcNow().toUnixSeconds()));
}

bool DailyChasePopupAction::IsSwapButtonEnabled() {
    return IsPlayerIn(GetVipDailyChaseSwapSegments);
}

// Does nothing once the chase is completed or when there is no campaign, so callers needn't check
// first.
void PlayDailyChase() {
    const DailyChaseCampaign* campaign = ChaseOfToday();
    auto* manager = AM::Find<IGameManager>();
    if (manager && campaign && !campaign->IsCompleted())
        manager->GameModeTransition(GameMode::Word, {.dailyChase = true});
}

ENGINE_DESCRIBE(DailyChaseLobbyPointer) {
    FIELD(_bottomTutorialView);
    FIELD(_sideTutorialView);
    FIELD(_tutorialButton);
    FIELD(_sideTutorialButton);
}
ENGINE_DESCRIBE(DailyChaseLobbyTutorial) {}
ENGINE_DESCRIBE(DailyChaseLobbyTooltip) {
    FIELD(_tooltipTextBottom);
    FIELD(_tooltipTextSide);
}

void DailyChaseLobbyPointer::OnShowing(const Marrowtap::DummyPopupData* data,
                                       engine::Completion<> completionAware) {
    ButtonLesson::OnShowing(data, std::move(completionAware));
    // The player may have left the farm since the popup was asked for. Returning before
    // OnPlayerSees leaves the lesson unwatched, or the day's tooltip unused, so it can come
    // another time.
    if (!IsOnFarm()) return Hide(false), void();
    const bool isAtSide = DailyChasePopupAction::IsSwapButtonEnabled();
    _bottomTutorialView->setActive(!isAtSide);
    _sideTutorialView->setActive(isAtSide);
    OnPlayerSees();
    // Both buttons are wired, though only one of the two views is active. The subscriptions are
    // made anew at each showing and tied to it.
    for (const auto& button : {_tutorialButton, _sideTutorialButton}) {
        button->onClick.subscribe(whileShowing(), [this] {
            Hide(false);
            PlayDailyChase();
        });
    }
}

// Finds whichever of the two lobby buttons has registered itself in OnUpdateState; null when there
// is none.
engine::Node* DailyChaseLobbyPointer::TaughtButton() {
    const auto* button = AM::Scene<DailyChaseLobbyButtonController>();
    return button ? &button->node() : nullptr;
}

void DailyChaseLobbyPointer::PointAt(engine::Vec3 place) {
    // The hidden view is moved too, so this doesn't depend on which side was chosen.
    for (const auto& view : {_bottomTutorialView, _sideTutorialView}) view->setPosition(place);
}

void DailyChaseLobbyTutorial::OnPlayerSees() {
    AM::Get<Player>().SetTutorialWatched(LobbyLesson, true);
}

void DailyChaseLobbyTooltip::created() {
    DailyChaseLobbyPointer::created();
    // The coloured name is built first and then put in place of {0}, so a translation can have it
    // anywhere in the sentence. Both labels get the same text, as the side is only chosen at
    // showing.
    const std::string name = "<color=#da0824><b>" +
                             Localized("daily_chase_bees.lobby_tooltip.name", "Daily Chase") + "</b></color>";
    const std::string text = engine::formatShown(
        Localized("daily_chase_bees.lobby_tooltip", "Try the {0}! Can you catch all the Spelling Bees?"),
        {name});
    for (const auto& label : {_tooltipTextBottom, _tooltipTextSide}) SetLocalizedText(label.get(), text);
}

void DailyChaseLobbyTooltip::OnPlayerSees() {
    DailyChasePopupAction::ShowTooltip();
}

// The button ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(DailyChaseLobbyButtonController) {
    FIELD(_isOriginalButton);
    OPTIONAL(_backgroundImage);
    FIELD(_itemImage);
}

void DailyChaseLobbyButtonController::OnUpdateState(DailyChaseCampaign& campaign) {
    // True for exactly one of the two buttons: with the swap on, the original gives true != true
    // and hides while the other shows; with the swap off it is the other way round.
    const bool isThisOne = DailyChasePopupAction::IsSwapButtonEnabled() != _isOriginalButton;
    const auto* manager = AM::Find<IGameManager>();
    const bool isInSeasonRoom = manager && manager->CurrentGameMode() == GameMode::SeasonRoom;
    if (!isThisOne || isInSeasonRoom || !campaign.IsLevelDataLoaded()) return View()->SetEnabled(false);
    // The button in use takes over the scene entry, so that the lobby pointer finds this one and
    // not its twin.
    if (AM::Scene<DailyChaseLobbyButtonController>() != this)
        AM::Register<DailyChaseLobbyButtonController>(*this);
    LoadImages(campaign);
    const bool isCompleted = campaign.IsCompleted();
    const bool isOver = isCompleted || campaign.IsExpired();
    const bool isVisible = !isOver || campaign.LobbyButtonVisible();
    // Comes before the return for a hidden button, so the next campaign is asked for even when
    // nothing is shown.
    if (isOver) Feature()->StartNewCampaign();
    View()->SetEnabled(isVisible);
    if (!isVisible) return;
    if (!isCompleted) return View()->SetText(Localized("daily_chase.play", "Play"));
    // The timer runs on the active campaign, which needn't be the completed one passed in; without
    // one it shows zero.
    const DailyChaseCampaign* active = Feature()->ActiveCampaign();
    View()->SetTimer(active ? active->TimeLeft() : engine::TimeSpan());
}

void DailyChaseLobbyButtonController::LoadImages(const DailyChaseCampaign& campaign) {
    // Updates come again and again, but the images are requested only once for each button. The
    // background is optional and may be absent, the item image is not.
    if (std::exchange(_preloadStarted, true)) return;
    if (const std::string url = campaign.LobbyButtonIconUrl(); _backgroundImage && !url.empty())
        _backgroundImage->SetImageUrl(url);
    if (const std::string url = campaign.ItemImageUrl(); !url.empty()) _itemImage->SetImageUrl(url);
}

void DailyChaseLobbyButtonController::OnButtonPressed(DailyChaseCampaign& campaign) {
    if (!campaign.IsCompleted()) return PlayDailyChase();
    auto* placements = AM::Find<PlacementCollection>();
    // IsTapEarly gets a way to repeat the press. When it returns true, this call opens nothing.
    if (placements && !IsTapEarly(*this, [this] { View()->Pressed().raise(); })) {
        placements->Invoke(std::make_shared<DailyChasePopupAction>(
            PopupID::daily_chase_completed_popup, nullptr, std::make_shared<Tracking::Funnel>()));
    }
}

ENGINE_DESCRIBE(DailyChaseCompletedPopup) {
    FIELD(_okButton);
    FIELD(_timerText);
}

void DailyChaseCompletedPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                         engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _okButton->onClick.subscribe(whileShowing(), [this] { Hide(true); });
    // Fills in the time at once, rather than leaving the label as it was until the first tick.
    UpdateEverySecond();
}

void DailyChaseCompletedPopup::UpdateEverySecond() {
    // Looked up at every tick, so the countdown follows a campaign that has been replaced. With
    // none, the last text stays.
    const DailyChaseCampaign* campaign = ChaseOfToday();
    if (!campaign) return;
    SetLocalizedText(_timerText.get(),
                     engine::formatShown(Localized("daily_chase.next_in", "The next one begins in {0}"),
                                         {AppTools::GetLocalizedTimerString(campaign->TimeLeft())}));
}

// Rewards ---------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(DailyChaseRewardPopup) {
    FIELD(_collectButton);
    FIELD(_rewards);
    FIELD(_goods);
}

void DailyChaseRewardPopup::OnShowing(const DailyChaseInGameRewardInData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The popup can be shown again, and a flag left over from the last time would make Collect do
    // nothing.
    _isCollected = false;
    if (!data) return;
    // The button grows only after the seconds that Show returns: with 1.5 it starts at 1.5 and is
    // full size at 1.83.
    const float seconds = _rewards->Show(data->Reward);
    engine::Node& button = _collectButton->node();
    button.setLocalScale({0, 0, 1});
    glide::scale(button, 1, 0.33f).delay(seconds).ease(engine::Ease::OutBack);
    _collectButton->onClick.subscribe(whileShowing(), [this] { Collect(); });
    auto* ads = AM::Find<IAdsFeature>();
    _mrecVisible = ads && ads->ShowMRec("LevelCompleted");
    // Called without an ad as well: the empty rectangle puts the goods back where they belong.
    MakeRoomFor(_mrecVisible ? ads->GetMRecRect() : engine::Rect());
}

// An ad lies over everything: what the player has won stands below it.
void DailyChaseRewardPopup::MakeRoomFor(const engine::Rect& ad) {
    constexpr float gap = 20;
    auto* goods = _goods->get<engine::RectTransform>();
    // The original place is remembered once and restored before each shift, so that shifts from
    // several showings don't add up.
    if (!_goodsPlace) _goodsPlace = goods->anchoredPosition();
    goods->setAnchoredPosition(*_goodsPlace);
    if (ad.height <= 0) return;
    const float top = _goodsPlace->y + _rewards->node().get<engine::RectTransform>()->rect().max().y;
    const float lower = engine::Canvas::fromScreen(*_goods->parent(), ad.min()).y - gap;
    // Moves down only, never up. With the goods at 0, their top at 300 and the ad's lower edge at
    // 250, lower is 230 and the goods go to -70. With the edge at 400 the sum would be 80, and the
    // minimum keeps them at 0.
    goods->setAnchoredPosition({_goodsPlace->x, std::min(_goodsPlace->y, _goodsPlace->y + lower - top)});
}

void DailyChaseRewardPopup::UpdateEverySecond() {
    auto* ads = AM::Find<IAdsFeature>();
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!_mrecVisible || !ads || !popups) return;
    // The ad lies above everything: another popup needs its place.
    const Marrowtap::APopup* top = popups->ActivePopup();
    // The small reward popup that doesn't block may lie over this one without the ad being hidden.
    // _mrecVisible stays true while the ad is hidden for another popup, and that is how it comes
    // back afterwards.
    const bool isCovered = top && top != this && top->ID() != PopupID::non_blocking_reward_popup;
    isCovered ? static_cast<void>(ads->HideMRecIfVisible()) : ads->ShowMRecUnsafe();
}

void DailyChaseRewardPopup::OnHiding() {
    // Only an ad that this popup has shown is taken down, and only once.
    if (std::exchange(_mrecVisible, false)) {
        if (auto* ads = AM::Find<IAdsFeature>()) ads->HideMRec();
    }
    GenericPopup::OnHiding();
}

void DailyChaseRewardPopup::Collect() {
    // The button and the hide key both lead here; the flag lets the first through and stops a
    // second payout animation and a second change of mode.
    if (std::exchange(_isCollected, true)) return;
    Collected.raise();
    _rewards->FlyAway(Data() ? Data()->Funnel : nullptr);
    if (auto* manager = AM::Find<IGameManager>()) manager->GameModeTransition(GameMode::Vistas);
    Hide(true);
}

// More bees -------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BeesForRvPopup) {
    FIELD(_watchView);
    FIELD(_playView);
    FIELD(_watchButton);
    FIELD(_playButton);
}

void BeesForRvPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _isWatched = false;
    _watchView->setActive(true);
    _playView->setActive(false);
    _watchButton->onClick.subscribe(whileShowing(), [this] { Watch(this).forget(); });
    _playButton->onClick.subscribe(whileShowing(), [this] { Play(); });
}

// Static, with a reference that can become empty, because the popup may be closed or gone by the
// time the video ends.
engine::Task<void> BeesForRvPopup::Watch(engine::Ref<BeesForRvPopup> self) {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads || !co_await ads->ShowRewardedVideoAsync(VideoPlacement, "bees_for_rv_popup")) co_return;
    // The video is earned but no play button is left to press, so the bees are released at once.
    // Otherwise they wait for Play.
    if (!self || !self->IsShowing()) co_return ReleaseBees();
    self->_isWatched = true;
    self->_watchView->setActive(false);
    self->_playView->setActive(true);
}

void BeesForRvPopup::Play() {
    Hide(false);
    ReleaseBees();
}

// Needs nothing from the popup, which lets Watch call it after the popup has gone. Without a
// level, a game or the chase plugin nothing happens.
void BeesForRvPopup::ReleaseBees() {
    auto* level = CurrentLevel();
    auto* chase =
        level && level->Game() ? level->Game()->Plugins().Find<WordPuzzleGameDailyChasePlugin>() : nullptr;
    if (chase) chase->UnlockAdditionalBees(*level->Game(), level->Board());
}

void BeesForRvPopup::OnHideButton() {
    // What the video has earned isn't lost by closing the window.
    _isWatched ? Play() : GenericPopup::OnHideButton();
}

}  // namespace Kestrova::Tillwick::Presentation
