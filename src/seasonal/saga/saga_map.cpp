/*
 * Draws the saga's map as a recycled list of levels and takes the player from a tapped level into
 * the game and back. ShowLevels fills the rows, and a tap runs through LevelClick, with Download
 * if the level isn't there yet, to PlaySagaLevel. After a win, OnShowing opens the map one step
 * behind, and WalkOn, ShowWon and GoOnAfterLevel follow each other by delayed calls, each checking
 * that the popup still shows. They share _current, the level the figure stands at, and _onItsWay,
 * which holds the counters back until a prize flies. The info view is a separate two-page panel.
 */
#include "seasonal/saga/saga_map.h"

#include <cmath>

#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "engine/ui/scroll_view.h"
#include "features/api/config_accessors.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "hud/api/level_completed.h"
#include "hud/pregame/pre_game_booster_controller.h"
#include "hud/pregame/start_level_popups.h"
#include "player/api/player.h"
#include "puzzle/api/level_rules.h"
#include "puzzle/api/word_game.h"
#include "seasonal/saga/saga_lock_screen.h"
#include "store/api/vip_benefits.h"
#include "store/features/vip_benefits_feature.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using engine::TimeSpan;

namespace {

// Where the player's figure stands: neither the way on nor a prize lies there.
constexpr engine::Vec3 BesideLevel{-152, 0, 0};

}  // namespace

ENGINE_DESCRIBE(SagaLevelSlot) {
    FIELD(_slotButton);
    FIELD(_completed);
    FIELD(_current);
    FIELD(_incompleted);
    FIELD(_rewardCanvas);
    FIELD(_mainText);
    FIELD(_reward);
    FIELD(_bundleImageLoader);
    FIELD(_way);
}

// A sine keeps each level within 280 of the middle: level 1 lies at about 219, level 2 at 273,
// level 4 at -124. As it depends on the number alone, rows, way, figure and hand agree on a place
// without asking each other.
float SagaLevelSlot::PlaceOf(int level) {
    return 280 * std::sin(static_cast<float>(level) * 0.9f);
}

void SagaLevelSlot::created() {
    // Reads _level at the time of the click, so this one subscription stays right when the row is
    // set up for another level.
    _slotButton->onClick.subscribe(life(), [this] { SlotClick.raise(_level); });
}

// Runs again whenever a row is filled, so each part is switched on or off outright; anything
// skipped here would still show the level the row had before.
void SagaLevelSlot::Setup(int level, int current, bool isLast, const SagaLevelRewardCampaign* reward) {
    _level = level;
    const float x = PlaceOf(level);
    _slotButton->node().setLocalPosition({x, 0, 0});
    // Those that were won are over.
    _slotButton->setInteractable(level >= current);
    _mainText->setText(std::to_string(level));
    _completed->setActive(level < current);
    _current->setActive(level == current);
    _incompleted->setActive(level > current);
    _rewardCanvas->setActive(reward && level >= current);
    // Several things are shown as one gift, and the server may have a picture for them.
    const bool isGift = reward && (reward->Reward.Count() > 1 || !reward->BundleImageUrl.empty());
    _bundleImageLoader->node().setActive(isGift);
    // The server's picture wins. Without one, a gift is a bundle of several things and gets the
    // common icon.
    if (isGift && !reward->BundleImageUrl.empty()) {
        _bundleImageLoader->SetImageUrl(reward->BundleImageUrl);
    } else if (isGift) {
        _bundleImageLoader->SetSprite(engine::Assets::current().find<engine::Sprite>("icons/gift"));
    }
    // Stays empty for a gift as well as for no reward, which hides the item view and makes
    // ShowReward do nothing.
    _prize = reward && !isGift ? reward->Reward.FirstOrDefault() : SkuItem();
    _reward->node().setActive(!_prize.IsNull());
    ShowReward();
    const float height = node().rectangle()->height();
    for (std::size_t i = 0; i < _way.size(); ++i) {
        // Leaves a gap at both ends, where the level buttons are. With five pieces the shares run
        // from 1.6 / 7.2 = 0.22 to 5.6 / 7.2 = 0.78 of the way to the next level, both sideways
        // and upwards.
        const float share = (static_cast<float>(i) + 1.6f) / (static_cast<float>(_way.size()) + 2.2f);
        _way[i]->setActive(!isLast);
        _way[i]->setLocalPosition({x + (PlaceOf(level + 1) - x) * share, height * share, 0});
    }
}

// The view takes it only once it has been created.
void SagaLevelSlot::ShowReward() {
    if (!_prize.IsNull()) _reward->SetFromSkuAssets(_prize.Sku, static_cast<int>(_prize.Amount));
}

ENGINE_DESCRIBE(SagaInfoView) {
    FIELD(_closeButton);
    FIELD(_leftPanelButton);
    FIELD(_rightPanelButton);
    FIELD(_leftPanelDot);
    FIELD(_rightPanelDot);
    FIELD(_howPlayPanel);
    FIELD(_benefitsPanel);
    FIELD(_howPlayOne);
    FIELD(_howPlayTwo);
}

void SagaInfoView::created() {
    _closeButton->onClick.subscribe(life(), [this] { node().setActive(false); });
    _rightPanelButton->onClick.subscribe(life(), [this] { Turn(true, 0.3f); });
    _leftPanelButton->onClick.subscribe(life(), [this] { Turn(false, 0.3f); });
}

void SagaInfoView::ShowInfo() {
    const std::string twins =
        "<color=#C2362B><b>" + Localized("saga.info.how_play.diamonds", "Twin Letters") + "</b></color>";
    _howPlayOne->setText(engine::formatShown(
        Localized("saga.info.how_play.one", "Find all words that contain the {0}"), {twins}));
    _howPlayTwo->setText(engine::formatShown(
        Localized("saga.info.how_play.two", "Bonus words must contain the {0}"), {twins}));
    node().setActive(true);
    // Zero seconds: the view opens on the first page without a fade, whichever page it was closed
    // on.
    Turn(false, 0);
}

// The page isn't stored anywhere; panels, dots and buttons are all set from the argument. The
// button for the page already open is disabled.
void SagaInfoView::Turn(bool toBenefits, float seconds) {
    glide::fade(*_benefitsPanel, toBenefits ? 1.f : 0.f, seconds);
    glide::fade(*_howPlayPanel, toBenefits ? 0.f : 1.f, seconds);
    _rightPanelDot->setActive(toBenefits);
    _leftPanelDot->setActive(!toBenefits);
    _rightPanelButton->setInteractable(!toBenefits);
    _leftPanelButton->setInteractable(toBenefits);
}

void SagaInfoView::dragEnded(const engine::PointerEvent& event) {
    const engine::Vec2 way = event.position - event.pressPosition;
    // Only a mostly sideways drag counts: (-80, 30) turns to the benefits, (80, 30) back, and (30,
    // -80) does nothing.
    if (std::abs(way.x) > std::abs(way.y)) Turn(way.x < 0, 0.3f);
}

ENGINE_DESCRIBE(SagaMainPopup) {
    FIELD(_counters);
    FIELD(_lesson);
    FIELD(_lessonText);
    FIELD(_lessonButton);
    FIELD(_hand);
    FIELD(_header);
    FIELD(_scrollDirection);
    FIELD(_sagaInfoView);
    FIELD(_sagaScroller);
    FIELD(_avatar);
    FIELD(_locker);
    FIELD(_avatarIconController);
    FIELD(_sagaInfoButton);
    FIELD(_backToCurrentButton);
}

void SagaMainPopup::OnShowing(const SagaMainPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto* saga = AM::Find<SagaFeature>();
    if (!saga || !saga->TryGetCampaign()) return LeaveLevels();
    // Level() is the last one won. After winning level 7 the map opens with 7 as current, and
    // WalkOn moves on to 8; on an ordinary visit it opens at 8 straight away.
    const bool isWalking = data && data->IsNewestLevel && saga->Level() > 0;
    // While the locker is active, OnHideButton does nothing, so the walk and the prizes can't be
    // cut short by it. GoOnAfterLevel decides when it goes.
    _locker->setActive(isWalking);
    const auto& player = AM::Get<Player>().Core();
    _avatarIconController->Show(player.UserId(), player.AvatarIndex(), "saga", nullptr);
    ShowLevels(isWalking ? saga->Level() : saga->Level() + 1);
    _counters->setActive(isWalking);
    _sagaInfoButton->onClick.subscribe(whileShowing(), [this] { _sagaInfoView->ShowInfo(); });
    _backToCurrentButton->onClick.subscribe(whileShowing(), [this] {
        _sagaScroller->scrollTo(_sagaScroller->count() - _current, engine::ListPlace::Center, 0.6f);
    });
    _sagaScroller->scrollView()->onChanged.subscribe(whileShowing(), [this](engine::Vec2) { OnMapMoved(); });
    OnMapMoved();
    if (isWalking) {
        // Until it flies, the counters show what he had before.
        SkuBundle won = data->LevelReward;
        won.Add(data->ExtraReward);
        _onItsWay = std::make_unique<RewardOnItsWay>(won);
        // Closing the popup in the middle of the walk must end the hold on the counters, too.
        whileShowing().onEnd([this] { _onItsWay.reset(); });
        delayedCall(0.9, [this] { WalkOn(); });
    } else if (!saga->PlaySagaLevelTutorialCompleted()) {
        ShowLesson();
    }
}

void SagaMainPopup::ShowLesson() {
    const SagaCampaign& campaign = *AM::Get<SagaFeature>().TryGetCampaign();
    // From here on LevelClick ignores every level but the current one. It is also LevelClick that
    // marks the lesson as done, so neither opening the map nor tapping the lesson's button does.
    _isLesson = true;
    _lessonText->setText(engine::formatShown(
        campaign.IsTrial()
            ? Localized("saga.tuts.saga", "Now and then you get {0} puzzles of the saga for free!")
            : Localized("saga.tuts.all", "All {0} puzzles are open to you!"),
        {campaign.IsTrial() ? campaign.TrialLevelsCount() : campaign.MaxLevel()}));
    _lesson->setActive(true);
    _lessonButton->onClick.subscribe(whileShowing(), [this] {
        _lesson->setActive(false);
        _sagaInfoView->ShowInfo();
        // Placed only now, after ShowLevels has set _current and filled the list that PlaceOnMap
        // asks for its height.
        _hand->setLocalPosition(PlaceOnMap(_current) - engine::Vec3{0, 34, 0});
        _hand->setActive(true);
    });
}

void SagaMainPopup::OnMapMoved() {
    // Above the rows that have come into view.
    _avatar->setAsLastSibling();
    _hand->setAsLastSibling();
    constexpr float fast = 100;
    const auto* map = _sagaScroller->scrollView();
    const bool isFast = std::abs(map->velocity().y) > fast;
    // The exchange lets a fade start only when the speed crosses the limit, not at each scroll
    // event. Going from 40 to 150 fades the title out once; 150 to 200 starts nothing.
    if (isFast != std::exchange(_isScrolling, isFast)) glide::fade(*_header, isFast ? 0.f : 1.f, 0.5f);
    // Turns the current level into a row index: with 100 levels, level 8 is row 92. When all are
    // won, _current is 101 and the result of -1 is clamped to 0, the top row.
    const int place =
        std::clamp(_sagaScroller->count() - _current, 0, std::max(_sagaScroller->count() - 1, 0));
    _backToCurrentButton->node().setActive(!_sagaScroller->cell(place));
    // Row 0 is the highest level, so a smaller index than the first one in view means that the
    // player's level lies further up.
    _scrollDirection->setLocalEuler({0, 0, place < _sagaScroller->firstIndex() ? 90.f : -90.f});
}

// From the bottom of the map to its top.
void SagaMainPopup::ShowLevels(int current) {
    _current = current;
    const int count = AM::Get<SagaFeature>().TryGetCampaign()->MaxLevel();
    // The callback reads _current each time a row is filled, so raising it and calling refresh()
    // is enough to redraw won, current and open levels.
    _sagaScroller->generate(count, [this, count](int index, engine::Node& row) {
        const auto& saga = AM::Get<SagaFeature>();
        const int level = count - index;
        const auto* reward = saga.TryGetLevelReward(level);
        auto& slot = *row.get<SagaLevelSlot>();
        slot.Setup(level, _current, level == count, reward);
        // A row comes here again when it is reused or refreshed. Without clearing, one tap would
        // reach LevelClick several times.
        slot.SlotClick.clear();
        slot.SlotClick.subscribe(whileShowing(), [this](int clicked) { LevelClick(clicked); });
    });
    _sagaScroller->jumpTo(count - current);
    // With every level won, current is count + 1, and there is no row for the figure to stand
    // beside.
    _avatar->setActive(current <= count);
    _avatar->setLocalPosition(PlaceOnMap(current) + BesideLevel);
}

// Sideways from the level's sine, upwards from the list, whose indices run against the levels.
engine::Vec3 SagaMainPopup::PlaceOnMap(int level) const {
    return {SagaLevelSlot::PlaceOf(level), _sagaScroller->placeOf(_sagaScroller->count() - level).y, 0};
}

void SagaMainPopup::WalkOn() {
    const SagaMainPopupInData* data = Data();
    // The call was delayed, so the popup may have been closed since.
    if (!IsShowing() || !data) return;
    // Must come before anything that uses RowOfWonLevel, which counts back from the new current
    // level.
    ++_current;
    _sagaScroller->refresh();
    if (data->ExtraReward.IsEmpty()) {
        ShowWon();
    } else {
        constexpr double untilPrizeHasLeft = 1;
        // The hold on both prizes gives way to one on the level's own reward, so that the counters
        // can take in the extra prize while the rest still waits for ShowWon.
        _onItsWay.reset();
        FlyReward(data->ExtraReward, {.From = RowOfWonLevel(), .Funnel = data->Funnel});
        _onItsWay = std::make_unique<RewardOnItsWay>(data->LevelReward);
        delayedCall(untilPrizeHasLeft, [this] { ShowWon(); });
    }
    // That was the last level: the figure has nowhere to go, and the list nothing to scroll to.
    if (_current > _sagaScroller->count()) {
        _avatar->setActive(false);
    } else {
        glide::moveLocal(*_avatar, PlaceOnMap(_current) + BesideLevel, 0.8f).ease(engine::Ease::InOutSine);
        _sagaScroller->scrollTo(_sagaScroller->count() - _current, engine::ListPlace::Center, 0.8f);
    }
}

engine::Node* SagaMainPopup::RowOfWonLevel() const {
    // The row of _current - 1, so it is right only once WalkOn has moved on: with 100 levels and
    // _current at 8, index 93 is level 7.
    return _sagaScroller->cell(_sagaScroller->count() - _current + 1);
}

void SagaMainPopup::ShowWon() {
    if (!IsShowing() || !Data()) return;
    // Before it is on its way once more: from too little, the counters would count up.
    _onItsWay.reset();
    ShowLevelReward(Data()->LevelReward, Data()->Funnel, RowOfWonLevel());
    delayedCall(1.6, [this] { GoOnAfterLevel(); });
}

// The trial may be over, or the whole saga.
void SagaMainPopup::GoOnAfterLevel() {
    auto* saga = AM::Find<SagaFeature>();
    const SagaCampaign* campaign = saga ? saga->ActiveCampaign() : nullptr;
    // A trial that is over shows itself by a campaign that still runs but whose levels can't be
    // played any more.
    const bool isTrialOver = campaign && !campaign->IsSagaLevelsAccessible();
    const bool isOver = isTrialOver || (campaign && saga->Level() >= campaign->MaxLevel());
    // Stays on when the map is about to close by itself, so that the player can't leave it by the
    // button meanwhile; otherwise he is free again from here.
    _locker->setActive(isOver && IsShowing());
    if (!IsShowing() || !campaign) return;
    // Who can play on may do so while his reward still grows or flies.
    const auto& popups = AM::Get<Marrowtap::IPopupManager>();
    if (popups.HasActivePopup(Marrowtap::PopupID::vip_double_reward_popup) ||
        popups.HasActivePopup(Marrowtap::PopupID::non_blocking_reward_popup)) {
        // Looks again every 0.3 seconds until both reward popups have gone. Each round works
        // everything out afresh, so a change in the campaign in between is noticed.
        delayedCall(0.3, [this] { GoOnAfterLevel(); });
        return;
    }
    if (!isOver) {
        _counters->setActive(false);
        return;
    }
    // Taken before LeaveLevels hides the popup that holds the data.
    const Tracking::FunnelPtr funnel = Data() ? Data()->Funnel : nullptr;
    LeaveLevels();
    auto* placements = AM::Find<PlacementCollection>();
    // Only a trial that has ended leads to the lock screen. Who has won all levels and could still
    // play them just goes home.
    if (isTrialOver && placements) placements->Invoke(std::make_shared<SagaLockScreenAction>(funnel));
}

void SagaMainPopup::LeaveLevels() {
    Hide(false);
    auto* manager = AM::Find<IGameManager>();
    // The map can also be opened from the farm itself, where no change of mode is needed.
    if (manager && manager->CurrentGameMode() != GameMode::Vistas)
        manager->GameModeTransition(GameMode::Vistas);
}

void SagaMainPopup::OnHideButton() {
    if (!IsShowing() || _locker->isSelfActive()) return;
    AM::Get<Marrowtap::IPopupManager>().HidePopupByID(Marrowtap::PopupID::vip_double_reward_popup, true);
    // Asked before LeaveLevels, which may itself bring the player to the farm: the offer is meant
    // for those who were there already.
    const bool isOnFarm = IsOnFarm();
    const Tracking::FunnelPtr funnel = Data() ? Data()->Funnel : nullptr;
    LeaveLevels();
    auto* saga = AM::Find<SagaFeature>();
    auto* vip = AM::Find<VipBenefitsFeature>();
    // TryTriggerOffer stands last, so the offer isn't even tried unless all the other conditions
    // hold.
    if (isOnFarm && saga && saga->LetterWheelTutorialCompleted() && vip &&
        vip->TryTriggerOffer("CLOSE_SAGA_POPUP"))
        OfferSagaSubscription(funnel);
}

void SagaMainPopup::LevelClick(int level) {
    auto* saga = AM::Find<SagaFeature>();
    const SagaCampaign* campaign = saga ? saga->TryGetCampaign() : nullptr;
    // During the lesson a tap on another level is dropped before anything is marked as done.
    if (!campaign || !IsShowing() || (_isLesson && level != _current)) return;
    _isLesson = false;
    _hand->setActive(false);
    saga->SetPlaySagaLevelTutorialCompleted();
    // With 7 levels won, 8 goes on to be played. A tap on 9 or above brings up the subscription
    // during a trial, and otherwise does nothing.
    if (level > saga->Level() + 1) {
        if (campaign->IsTrial()) OfferSagaSubscription(Data() ? Data()->Funnel : nullptr);
        return;
    }
    if (!campaign->IsSagaLevelsAccessible()) return;
    // Without a level store the level counts as present, so Download, which uses Levels()
    // unchecked, isn't reached.
    const bool isThere =
        !saga->Levels() || saga->Levels()->HasDownloadedLevel(AM::Get<Player>().Core().Language(), level);
    if (isThere) return PlaySagaLevel(level);
    Download(this, level).forget();
}

// Static, with a Ref to the popup: it may be closed or gone while the download is awaited, so self
// is tested before it is used again.
engine::Task<void> SagaMainPopup::Download(engine::Ref<SagaMainPopup> self, int level) {
    constexpr double patience = 5;
    const std::string language = AM::Get<Player>().Core().Language();
    AM::Get<IGameManager>().StartLoadingCircle();
    try {
        co_await engine::withTimeout(
            AM::Get<SagaFeature>().Levels()->EnsureLevelIsUpToDate(language, level, {}),
            TimeSpan::fromSeconds(patience));
    } catch (...) {
        // A timeout or an error is only logged. What counts is whether the level is there
        // afterwards, so one that arrived in spite of it is still played.
        engine::logException(engine::Error::current(), "SagaMainPopup");
    }
    // Comes before the test of self: the loading circle has to stop even if the map was closed
    // meanwhile.
    if (auto* manager = AM::Find<IGameManager>()) manager->StopLoadingCircle();
    if (!self || !self->IsShowing()) co_return;
    if (AM::Get<SagaFeature>().Levels()->HasDownloadedLevel(language, level)) {
        self->PlaySagaLevel(level);
    } else {
        Marrowtap::PopupAction::ShowMessageAsync(
            Localized("saga.no_level",
                      "This level couldn't be loaded. Please check your connection and try again."),
            Localized("saga.title", "Pipkin's Saga"))
            .forget();
    }
}

void SagaMainPopup::PlaySagaLevel(int level) {
    // Set before either way into the game, the booster popup or the direct switch.
    AM::Get<SagaFeature>().SetSelectedLevel(level);
    using Boosters = TillwickShared::Controllers::PreGameBoosters::PreGameBoosterController;
    auto& popups = AM::Get<Marrowtap::IPopupManager>();
    popups.HidePopupByID(Marrowtap::PopupID::vip_double_reward_popup, true);
    const auto* levels = AM::Find<IWordGameFeature>();
    const bool isResumed = levels && levels->HasSave(LevelType::Saga);
    // The booster choice is only for a fresh start. A saved saga game is resumed directly, as is a
    // level for players outside the segments or while the boosters aren't ready.
    if (!isResumed && Boosters::IsPreGameBoostersReady() && IsPlayerIn(StartGamePopupEnabledSegments)) {
        StartLevelPreGameBoosterPopupInData choice;
        choice.AllowClosure = true;
        choice.NextLevel = level;
        choice.IsSagaMode = true;
        // The map stays for who thinks better of it.
        Marrowtap::PopupCallbacks callbacks;
        callbacks.Closed = [self = engine::Ref(this)](bool isCancelled, const std::any&) {
            // A cancelled choice leaves the map open; any other result closes it. The Ref covers a
            // map that has gone before the answer comes.
            if (self && !isCancelled) self->Hide(false);
        };
        popups.Show(Marrowtap::PopupID::play_game_pboosters, choice,
                    Marrowtap::PopupEventData{"play_game_pboosters", false, "VistasSwitch::Saga"},
                    std::move(callbacks));
        return;
    }
    Hide(false);
    SwitchToWordGame(GameMode::Word, true).forget();
}

SagaMainPopupAction::SagaMainPopupAction(Tracking::FunnelPtr funnel)
    : PopupAction(Marrowtap::PopupID::saga_main_popup, nullptr, funnel) {
    SagaMainPopupInData data;
    // The base class got a copy of the funnel above, so it can be moved here; moving it there
    // would leave the data without one.
    data.Funnel = std::move(funnel);
    SetInData(std::move(data));
}

}  // namespace Kestrova::Tillwick::Presentation
