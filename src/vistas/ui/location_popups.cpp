/*
 * Runs two popups for a restored location: one celebrates it with a photo, the other pays out its
 * reward. The payout is a chain of delayed calls: the bar fills, the chest opens, the rewards fly
 * into their slots, then out to their targets, and the popup hides. The flying views go round
 * through one pool, which they leave for a flight and join again at its end. The reward already
 * counts in the inventory when the popup shows, so the counters are set back by it first.
 */
#include "vistas/ui/location_popups.h"

#include <algorithm>

#include "data/api/configuration.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/toolkit/animations_utils.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/location_picture.h"

namespace Kestrova::Tillwick::Presentation {

using engine::formatShown;

namespace {

// None for an unknown location.
const FarmData_SO* FarmOf(const std::string& location) {
    const auto* content = AM::Scene<Vistas::ContentController>();
    if (!content || !content->Farms()) return nullptr;
    const auto farms = content->Farms()->CombinedData();
    const auto found =
        std::ranges::find_if(farms, [&](const auto* farm) { return farm->FindLocation(location); });
    return found == farms.end() ? nullptr : *found;
}

// Without what is still to be handed over, such as the reward of the whole room.
std::int64_t Seen(SkuId sku) {
    // With 500 in the inventory and 100 still on their way, this gives 400.
    return AM::Get<Player>().UserInventory()[sku] - RewardOnItsWay::Amount(sku);
}

}  // namespace

ENGINE_DESCRIBE(LocationRestoredPopup) {
    FIELD(_collectButton);
    FIELD(_locationBackground);
    FIELD(_photo);
    FIELD(_locationRestoredText);
    OPTIONAL(_mainAnimator);
}

void LocationRestoredPopup::created() {
    GenericPopup::created();
    // The node may have no animator either, which is why each use tests the pointer.
    if (!_mainAnimator) _mainAnimator = node().get<engine::Animator>();
    _collectButton->onClick.subscribe(life(), [this] {
        if (IsShowing()) Hide(false, InData());
    });
}

void LocationRestoredPopup::OnShowing(const LocationRestoredPopupInOutData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const auto* configuration = AM::Find<IConfiguration>();
    if (configuration) {
        // The background belongs to the farm of the location, which needn't be the one the player
        // is on. An unknown location falls back to his current farm.
        const FarmData_SO* restored = data ? FarmOf(data->LocationId) : nullptr;
        const std::string farm = restored ? restored->_farmStringType : AM::Get<Player>().CurrentFarm();
        _locationBackground->SetImageUrl(Configuration::GetAssetsUrl(*configuration) + "icons/areaRestored/" +
                                         farm + ".png");
    }
    if (data) {
        // It is taken where the player is, and he may have come back from a room meanwhile.
        const auto* farm = Vistas::VistasSwitchController::ActiveFarm();
        // The next place may have begun, when the game was closed before this one was celebrated.
        _photo->setActive(false);
        // The picture is taken when the component is enabled, so the location has to be set while
        // the photo is off. Were the photo left on, switching it on below would change nothing and
        // the old picture would stay.
        if (auto* picture = _photo->getInChildren<Vistas::LocationPicture>(true))
            picture->Location = data->LocationId;
        // Stays off if the active farm doesn't have this location, since there would be nothing to
        // take a picture of.
        _photo->setActive(farm && farm->TaskGroupsC().GetTaskGroup(data->LocationId));
        SetLocalizedText(_locationRestoredText.get(),
                         formatShown(Localized("location_restored.area_restored", "{0} restored"),
                                     {data->LocationLocalizedName}));
    }
}

void LocationRestoredPopup::OnHiding() {
    GenericPopup::OnHiding();
    if (_mainAnimator) _mainAnimator->play("AreaReestored_Out");
}

ENGINE_DESCRIBE(LocationRewardFlyItem) {
    FIELD(Sku);
    FIELD(FXIn);
    FIELD(FXOut);
    FIELD(_trail);
}

ENGINE_DESCRIBE(LocationRewardPopup) {
    FIELD(_locationName);
    FIELD(_progressBar);
    FIELD(_locationProgressText);
    FIELD(_collectButton);
    OPTIONAL(_mainAnimator);
    FIELD(_layout);
    FIELD(_skusOutCoinsPos);
    FIELD(_skusOutShovelsPos);
    FIELD(_skusOutPosition);
    FIELD(_skusPoolRoot);
    FIELD(_chestTransform);
    FIELD(_skusFlyPoolInstance);
    FIELD(_coinsCounter);
    FIELD(_shovelsCounter);
    FIELD(_rewardShowTime);
    FIELD(_outFlySpeedDelayIncremet);
}

void LocationRewardPopup::created() {
    GenericPopup::created();
    if (!_mainAnimator) _mainAnimator = node().get<engine::Animator>();
    // Listeners hear of the collecting first, then the game goes to the farm, and the popup hides
    // last. Clicks that come when the popup isn't showing are dropped.
    _collectButton->onClick.subscribe(life(), [this] {
        if (!IsShowing()) return;
        Collected.raise();
        if (auto* manager = AM::Find<IGameManager>()) manager->GameModeTransition(GameMode::Vistas);
        Hide(true);
    });
}

// Gives each showing new views, one for each item of the reward, and destroys those that the last
// showing left in the pool. They stay inactive until FlySku takes them.
void LocationRewardPopup::InitSkusPool(int count) {
    for (const FlyItem& item : std::exchange(_trailPool, {})) {
        if (item) item->node().destroy();
    }
    for (int i = 0; i < count; ++i) {
        auto& item = engine::instantiate(*_skusFlyPoolInstance, _skusPoolRoot.get());
        item.node().setActive(false);
        _trailPool.emplace_back(&item);
    }
}

namespace {

// Of a location that is restored. It may belong to a room that the player has left meanwhile.
int TasksCountOf(const std::string& location) {
    // The active farm knows the size of its own task groups. For a location elsewhere, the
    // player's completed tasks are counted instead; that gives the same number, because a restored
    // location has all its tasks done. An unknown location gives 0, and the popup then does
    // without the chest.
    auto* farm = Vistas::VistasSwitchController::ActiveFarm();
    if (farm && farm->TaskGroupsC().GetTaskGroup(location))
        return farm->GetLocationProgress(location, true, false).MaxValue;
    const FarmData_SO* owner = FarmOf(location);
    if (!owner) return 0;
    const auto done = AM::Get<Player>().GetCompletedTaskStatuses(owner->_farmStringType);
    return static_cast<int>(std::ranges::count(done, location, [](const auto& task) { return task->group; }));
}

}  // namespace

void LocationRewardPopup::OnShowing(const LocationRewardPopupInData* data,
                                    engine::Completion<> completionAware) {
    if (data) InitSkusPool(data->Reward.Count());
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data) return;
    _reward = data->Reward;
    for (const auto& name : _locationName) SetLocalizedText(name.get(), data->LocationLocalizedName);
    // The counters begin with what the player had before: 500 seen with 50 of them from this
    // reward start at 450. The gain is added when the item arrives in its slot.
    _coinsCounter->SetValues(Seen(SkuId::Coins) - _reward.GetSkuAmount(SkuId::Coins), 0);
    _shovelsCounter->SetValues(Seen(SkuId::Shovel) - _reward.GetSkuAmount(SkuId::Shovel), 0);
    // With no tasks to count, there is no bar to fill and no chest, so the button is there from
    // the start.
    const int tasks = TasksCountOf(data->LocationId);
    // The way to the farm comes after the chest, if that opens.
    _collectButton->node().setActive(tasks == 0);
    if (tasks > 0) ShowProgress(tasks);
}

void LocationRewardPopup::ShowProgress(int tasksCount) {
    const auto showCount = [this, tasksCount](int done) {
        _locationProgressText->setText(formatShown("{0}/{1}", {done, tasksCount}));
    };
    showCount(tasksCount - 1);
    constexpr float begin = 0.8f;
    _progressBar->setRange(0, static_cast<float>(tasksCount));
    // Text and bar start apart: for 10 tasks the text says "9/10" while the bar stands at 8. That
    // leaves a visible stretch to fill.
    _progressBar->setValue(static_cast<float>(tasksCount) * begin);
    const auto openChest = [this] {
        if (_mainAnimator) _mainAnimator->play("reward_flow");
        constexpr float untilOpen = 122 / 60.0f;
        // The chest is open about 2.03 seconds into the clip; the button appears and the rewards
        // take off together.
        delayedCall(untilOpen, [this] {
            _collectButton->node().setActive(true);
            FlyRewardSkusToPositions(_reward);
        });
        // ClaimReward sends out the views that are back in the pool, so the show time has to
        // outlast the flights into the slots.
        delayedCall(untilOpen + _rewardShowTime, [this] { ClaimReward(); });
    };
    const float untilShown = AnimationTiming::GetClipAnimationTime(_mainAnimator.get(), "in");
    // Waits for the opening clip, so that the bar doesn't fill unseen. The lambdas hold copies of
    // the count and of each other, since they run long after this method has returned.
    delayedCall(untilShown, [this, tasksCount, showCount, openChest] {
        constexpr float fills = 1;
        engine::glide::value<float>(
            *this, [this] { return _progressBar->value(); },
            [this](float value) { _progressBar->setValue(value); }, static_cast<float>(tasksCount), fills);
        // The full count and the chest wait for the second that the bar takes to fill.
        delayedCall(fills, [tasksCount, showCount, openChest] {
            showCount(tasksCount);
            openChest();
        });
    });
}

// Pairs items with slots in their order; items beyond the last slot don't fly. The slots are
// remembered because the flights out begin there.
void LocationRewardPopup::FlyRewardSkusToPositions(const SkuBundle& reward) {
    _positions.clear();
    for (engine::RectTransform* slot : _layout->GetBundlePositions(reward.Count())) {
        _positions.emplace_back(&slot->node());
    }
    std::size_t next = 0;
    for (const SkuItem& item : reward) {
        if (next < _positions.size()) FlySku(item, *_positions[next++]);
    }
}

void LocationRewardPopup::Count(const engine::Ref<UITextCounterEffect>& counter, std::int64_t held,
                                std::int64_t gain) {
    if (!counter) return;
    // For 500 held and a gain of 50, the counter is set to 450 with 50 to go.
    counter->SetValues(held - gain, static_cast<double>(gain));
    counter->Play();
}

void LocationRewardPopup::FlySku(const SkuItem& item, engine::Node& slot) {
    if (_trailPool.empty()) return;
    const FlyItem view = _trailPool.front();
    _trailPool.pop_front();
    if (!view) return;
    view->node().setActive(true);
    if (view->Sku) view->Sku->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    // Remembered on the view, because FlyOutSku no longer has the item and chooses the target by
    // these two marks.
    view->Coins = item.Sku == SkuId::Coins;
    view->Shovels = item.Sku == SkuId::Shovel;
    view->SetTrailVisible(true);
    view->node().setParent(&slot);
    // Set after the change of parent, so that the view takes the scale of its slot.
    view->node().setLocalScale({1, 1, 1});
    if (!view->FXIn) return;
    view->FXIn->SetStartAnchor(_chestTransform.get());
    view->FXIn->SetEndAnchor(&slot);
    // The popup or the view may be gone when the flight ends, hence the references and their test.
    // Joining the pool again is what lets ClaimReward find the view, and the counters move only
    // now, on arrival.
    view->FXIn->OnCompleteAction().Add([self = engine::Ref(this), view, item] {
        if (!self || !view) return;
        self->_trailPool.push_back(view);
        view->SetTrailVisible(false);
        if (view->Coins) Count(self->_coinsCounter, Seen(SkuId::Coins), item.Amount);
        if (view->Shovels) Count(self->_shovelsCounter, Seen(SkuId::Shovel), item.Amount);
    });
    view->FXIn->Play();
}

void LocationRewardPopup::ClaimReward() {
    // Counted now, because the delayed call below empties the pool.
    const auto count = static_cast<float>(_trailPool.size());
    constexpr float untilFlight = 0.6666667f;
    delayedCall(untilFlight, [this] {
        float delay = 0;
        for (std::size_t slot = 0; !_trailPool.empty(); ++slot) {
            const FlyItem item = _trailPool.front();
            _trailPool.pop_front();
            FlyOutSku(item, slot < _positions.size() ? _positions[slot].get() : nullptr, delay);
            // Staggers the departures: with a step of 0.1 the third view leaves after 0.2 seconds.
            delay += _outFlySpeedDelayIncremet;
        }
    });
    // Grows with the number of views, to leave time for the last ones. Three views with a step of
    // 0.1 give (0.3 + 3) * 0.3 + 1.7 = 2.69 seconds, measured from this call and not from the
    // take-off.
    const float untilOut = (_outFlySpeedDelayIncremet * count + count) * 0.3f + 1.7f;
    delayedCall(untilOut, [this] {
        if (_mainAnimator) _mainAnimator->play("out");
    });
    // Hides only when the closing clip has played out.
    delayedCall(untilOut + AnimationTiming::GetClipAnimationTime(_mainAnimator.get(), "out"),
                [this] { Hide(true); });
}

void LocationRewardPopup::FlyOutSku(FlyItem item, engine::Node* slot, float delay) {
    if (!item || !item->FXOut) return;
    item->SetTrailVisible(true);
    const engine::Ref<engine::Node> target = item->Coins     ? _skusOutCoinsPos
                                             : item->Shovels ? _skusOutShovelsPos
                                                             : _skusOutPosition;
    item->FXOut->SetStartAnchor(slot);
    item->FXOut->SetEndAnchor(target.get());
    item->FXOut->SetDelay(delay);
    // The target reacts when the view reaches it. The view goes back into the pool switched off,
    // where InitSkusPool finds and destroys it at the next showing.
    item->FXOut->OnCompleteAction().Add([self = engine::Ref(this), item, target] {
        AnimationsUtils::PlayReactionAnimation(target.get(), 0.33f);
        if (item) item->node().setActive(false);
        if (self) self->_trailPool.push_back(item);
    });
    item->FXOut->Play();
}

}  // namespace Kestrova::Tillwick::Presentation
