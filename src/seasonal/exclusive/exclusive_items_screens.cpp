/*
 * Shows the collections on the farm and in a panel, and answers the placements that announce new
 * items and full sets. On the farm, a controller loads the places of valid collections and gives
 * each item its look, but passes over locked ones. These appear through a queued action, which
 * takes the lock away and lets the controller play the change. A click on a place's progress opens
 * the panel, which reads the collection and changes nothing in it. What can't be shown at the
 * moment waits for the return to the lobby: items stay locked, and rewards go into a list.
 */
#include "seasonal/exclusive/exclusive_items_screens.h"

#include <algorithm>
#include <utility>

#include "engine/assets/assets.h"
#include "engine/base/enum.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/draw/sprite.h"
#include "engine/input/input_module.h"
#include "engine/prefs/preferences.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "lobby/api/in_app_messages.h"
#include "seasonal/api/seasonal_rooms.h"
#include "seasonal/rooms/seasonal_room_actions.h"
#include "ui/api/actions.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"
#include "vistas/camera/roll_camera_action.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Tillwick::Presentation {

// Pictures

ENGINE_DESCRIBE(ExclusiveItemItemController) {
    FIELD(_targetImage);
    // These two may be missing from a view, so they are tested before use.
    OPTIONAL(_imageLoader);
    OPTIONAL(_boughtMark);
}

void ExclusiveItemItemController::SetExclusiveItemId(int id) {
    // Noted before anything else, because a picture still loading for an earlier id compares
    // itself with it.
    _exclusiveItemId = id;
    const auto* feature = AM::Find<ExclusiveItemsFeature>();
    const ExclusiveItem* item = feature ? feature->TryGetExclusiveItem(id) : nullptr;
    if (!item) return;
    if (_boughtMark) _boughtMark->setActive(item->IsBought());
    // An address goes before a picture that ships with the game. With neither, the view keeps the
    // picture it has.
    if (_imageLoader && !item->ImageUrl().empty()) return _imageLoader->SetImageUrl(item->ImageUrl());
    if (item->Picture().empty()) return;
    auto picture = engine::Assets::current().load<engine::Sprite>(item->Picture());
    // By the time the picture is there, the view may be gone or show something else: if id 6 is
    // set while the picture of 5 loads, that of 5 is dropped. The handle is released in either
    // case.
    picture.whenDone([self = engine::Ref(this), picture, id]() mutable {
        if (self && self->_exclusiveItemId == id && picture.result())
            self->_targetImage->setSprite(picture.result());
        picture.release();
    });
}

// The panel

ENGINE_DESCRIBE(ExclusiveItemPanel) {
    FIELD(_title);
    FIELD(_timerText);
    FIELD(_sliderText);
    FIELD(_setIndex);
    FIELD(_setCounter);
    FIELD(_slider);
    FIELD(_itemsContainer);
    FIELD(_itemTemplate);
    FIELD(_nextButton);
    FIELD(_previousButton);
    FIELD(_closeButton);
    FIELD(_infoButton);
    FIELD(_tooltipButton);
    FIELD(_mainRewardTooltipButton);
    FIELD(_boxBundleTooltip);
    FIELD(_mainBoxBundleTooltip);
}

// The buttons read the collection, so Setup must have run before one is pressed. Going one step
// too far does no harm, as SwitchToPanel brings the index back into range.
void ExclusiveItemPanel::created() {
    AM::Register<IFarmWindow>(*this);
    _nextButton->onClick.subscribe(life(), [this] { SwitchToPanel(_currentPanelIndex + 1); });
    _previousButton->onClick.subscribe(life(), [this] { SwitchToPanel(_currentPanelIndex - 1); });
    _closeButton->onClick.subscribe(life(), [this] { Close(); });
    _infoButton->onClick.subscribe(life(), [this] {
        if (auto* messages = AM::Find<IInAppMessages>())
            messages->RunImmediate(
                _collection->InfoMessage(),
                AM::Get<ExclusiveItemsFeature>().CreateFunnel(_collection->Name(), "info_button"), true);
    });
    _tooltipButton->onClick.subscribe(life(), [this] { _boxBundleTooltip->ShowTooltip(true); });
    _mainRewardTooltipButton->onClick.subscribe(life(), [this] { _mainBoxBundleTooltip->ShowTooltip(true); });
}

// Close is the counterpart that shows the HUD again, so the panel has to be left that way.
void ExclusiveItemPanel::enabled() {
    if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->HideHUD();
}

// Keeps the address of the collection, which must therefore outlive the panel. The overall
// progress is written here once; switching between sets renews only what belongs to the set.
void ExclusiveItemPanel::Setup(const ExclusiveItemCollection& collection) {
    _collection = &collection;
    SetLocalizedText(_title.get(), Localized("exclusive_items." + collection.Name(), collection.Name()));
    _infoButton->node().setActive(collection.InfoMessage() > 0);
    _mainBoxBundleTooltip->SetSkuBundle(collection.Reward());
    _slider->setValue(collection.Progress().Normalized());
    _sliderText->setText(collection.Progress().ToString());
    // The first set that still misses something.
    const auto& sets = collection.ItemsSets();
    // With sets 0 and 1 full and set 2 at 1 of 3, the panel opens on set 2. When all are full, or
    // there are none, it opens on 0.
    const auto open = std::ranges::find_if_not(sets, &ExclusiveItemsSet::IsCompleted);
    SwitchToPanel(open == sets.end() ? 0 : open->Index);
}

void ExclusiveItemPanel::SwitchToPanel(int index) {
    // Without sets this is -1. The upper limit is then raised to 0, since clamp needs one that
    // isn't below the lower, and both buttons are off because 0 > 0 and 0 < -1 are false.
    const int last = static_cast<int>(_collection->ItemsSets().size()) - 1;
    _currentPanelIndex = std::clamp(index, 0, std::max(0, last));
    _previousButton->setInteractable(_currentPanelIndex > 0);
    _nextButton->setInteractable(_currentPanelIndex < last);
    UpdateSetState();
}

void ExclusiveItemPanel::UpdateSetState() {
    for (engine::Node* item : _itemsContainer->children()) item->destroy();
    const ExclusiveItemsSet* set = _collection->TryGetSetByIndex(_currentPanelIndex);
    // Happens for a collection without sets; the list is already empty then.
    if (!set) return;
    // Indices start at 0, but players count from 1: index 0 is shown as "Set 1" with the text
    // given here.
    SetLocalizedText(_setIndex.get(),
                     engine::formatShown(Localized("exclusive_items.set", "Set {0}"), {set->Index + 1}));
    _setCounter->setText(Primitives::IntProgress{set->ProgressInt(), set->Count()}.ToString());
    _boxBundleTooltip->SetSkuBundle(set->Reward);
    for (const ExclusiveItem& item : set->Items) {
        engine::Node& view = engine::instantiate(*_itemTemplate, _itemsContainer.get());
        view.get<ExclusiveItemItemController>()->SetExclusiveItemId(item.Id());
    }
}

// Closes when the collection ends or the player leaves its segments. The limit for getting items
// doesn't close it, and the timer runs to the end of the collection, not to that limit.
void ExclusiveItemPanel::update() {
    if (!_collection) return;
    if (!_collection->IsActive()) return Close();
    _timerText->setText(AppTools::GetLocalizedTimerString(_collection->TimeLeft()));
}

void ExclusiveItemPanel::Close() {
    if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->ShowHUD();
    node().destroy();
}

// On the farm

ENGINE_DESCRIBE(ExclusiveItemProgress) {
    FIELD(_progressText);
    FIELD(_panelTemplate);
}

// The text is a snapshot, so this has to be called again when an item is revealed.
void ExclusiveItemProgress::SetCollection(const ExclusiveItemCollection& collection) {
    _collection = &collection;
    _progressText->setText(collection.Progress().ToString());
}

void ExclusiveItemProgress::pointerClick(const engine::PointerEvent& event) {
    if (!engine::uiHits(event.position).empty()) return;  // that was meant
    const auto* placements = AM::Find<PlacementCollection>();
    auto* hud = AM::Scene<Vistas::UIVistasHUD>();
    if (!_collection || !hud || (placements && placements->IsBusy())) return;
    // The panel becomes a neighbour of the HUD, not its child, because it hides the HUD. Setup
    // follows at once, as the panel has no collection until then.
    engine::instantiate(*_panelTemplate, hud->node().parent()).get<ExclusiveItemPanel>()->Setup(*_collection);
}

ENGINE_DESCRIBE(ExclusiveLocationTitle) {
    FIELD(_titleAnimation);
    FIELD(_titleText);
    OPTIONAL(_locationBehavior);
}

void ExclusiveLocationTitle::created() {
    // Starts invisible. The first appearance grows in width and height, later ones only in width,
    // since disappearing leaves the height at 1.
    _titleText->node().setLocalScale({0, 0, 1});
    _titleAnimation->visibilityChanged.subscribe(life(), [this](bool isVisible) {
        const auto* feature = AM::Find<ExclusiveItemsFeature>();
        const auto* collection = feature && feature->IsInitializedAndEnabled()
                                     ? feature->GetExclusiveCollection(_locationBehavior->Id())
                                     : nullptr;
        // The old repetition has to end first, or coming back into view would start a second one
        // beside it.
        stopRoutine(_repeating);
        if (isVisible && collection && collection->IsActive()) {
            if (isActive()) _repeating = startRoutine(Repeat(*collection));
        } else {
            Play("disappear", 0);
        }
    });
}

// With 2 appearances, 3 seconds to stay and 5 to stay away, the name comes after 1 and 9 seconds,
// goes after 4 and 12, and the routine ends after 17. With 0 appearances it stays hidden.
engine::Routine ExclusiveLocationTitle::Repeat(const ExclusiveItemCollection& collection) {
    SetLocalizedText(_titleText.get(), Localized("exclusive_items." + collection.Name(), collection.Name()));
    co_await engine::waitSeconds(1);
    for (int i = 0; i < collection.TitleAppearTimes(); ++i) {
        Play("appear", 1);
        co_await engine::waitSeconds(collection.TitleAppearSec());
        Play("disappear", 0);
        co_await engine::waitSeconds(collection.TitleDelaySec());
    }
}

// The scale is 1 to appear and 0 to disappear, and it also decides the delay: growing starts after
// 0.15 seconds and is done after 0.5, while shrinking starts at once and takes 0.35. Without an
// animation state, only the text moves.
void ExclusiveLocationTitle::Play(const char* animation, float textScale) {
    if (_titleAnimation->state()) _titleAnimation->state()->setAnimation(0, animation, false);
    constexpr float seconds = 0.35f;
    engine::glide::scale(_titleText->node(), {textScale, 1, 1}, seconds).delay(textScale * 0.15f);
}

ENGINE_DESCRIBE(ExclusiveItemsIdReferencePair) {
    FIELD(Id);
    FIELD(PrefabLoader);
}
ENGINE_DESCRIBE(ExclusiveItemsVistasController) {
    FIELD(_exclusiveItems);
}

// Null when no farm is active or the farm has no such controller; callers take that as nothing to
// show.
ExclusiveItemsVistasController* ExclusiveItemsVistasController::OfActiveFarm() {
    const auto* farm = Vistas::VistasSwitchController::ActiveFarm();
    return farm ? farm->node().getInChildren<ExclusiveItemsVistasController>() : nullptr;
}

void ExclusiveItemsVistasController::created() {
    // Subscribed before the first update below, so that places loaded by it get their items, too.
    for (const auto& [id, loader] : _exclusiveItems)
        loader->Instantiated.subscribe(life(), [this, loader = loader.get()] { ShowItems(*loader); });
    if (auto* feature = AM::Find<ExclusiveItemsFeature>())
        feature->Changed.subscribe(life(), [this] { UpdateState(); });
    UpdateState();
}

// Brings each place in line with the feature: it is released, refreshed or loaded. The enum names
// of the places must equal the names of the collections, or a place isn't found among the valid
// ones and is released.
void ExclusiveItemsVistasController::UpdateState() {
    const auto* feature = AM::Find<ExclusiveItemsFeature>();
    const std::vector<std::string> names =
        feature ? feature->GetValidExclusiveItems() : std::vector<std::string>();
    for (const auto& [id, loader] : _exclusiveItems) {
        if (std::ranges::find(names, engine::enumName(id)) == names.end()) {
            loader->TryRelease();
        } else if (loader->Go()) {
            ShowItems(*loader);
        } else {
            // Nothing to fill yet; ShowItems runs when the loader reports the instance.
            loader->TryLoad();
        }
    }
}

void ExclusiveItemsVistasController::ShowItems(const PrefabLoader& loader) const {
    engine::Node* place = loader.Go();
    auto* location = place ? place->get<Vistas::LocationBehaviour>() : nullptr;
    if (!location) return;
    const auto* feature = AM::Find<ExclusiveItemsFeature>();
    const ExclusiveItemCollection* collection =
        feature ? feature->GetExclusiveCollection(location->Id()) : nullptr;
    // The same rule as for the valid names, asked again because the collection may have ended
    // while its place was loading.
    const bool isShown =
        collection && collection->IsActive() && (collection->IsAnyItemBought() || collection->CanPurchase());
    place->setActive(isShown);
    if (!isShown) return;
    for (const ExclusiveItem& item : collection->Items()) {
        // A locked item keeps its present look, so that the reveal still has a change to play.
        if (!item.Locked) location->SetState({item.Name(), item.IsBought() ? 1 : 0}, false);
    }
    if (auto* progress = place->getInChildren<ExclusiveItemProgress>(true))
        progress->SetCollection(*collection);
}

// Null for an unknown name and also while the place isn't loaded.
Vistas::LocationBehaviour* ExclusiveItemsVistasController::TryGetLocation(
    const std::string& collection) const {
    for (const auto& [id, loader] : _exclusiveItems) {
        if (engine::enumName(id) == collection)
            return loader->Go() ? loader->Go()->get<Vistas::LocationBehaviour>() : nullptr;
    }
    return nullptr;
}

// False means that nothing was started and the completion wasn't passed on, so the caller has to
// complete the wait itself.
bool ExclusiveItemsVistasController::PlayExclusiveItemRevealed(const ExclusiveItem& item,
                                                               engine::Completion<> completed) {
    auto* location = TryGetLocation(item.Collection().Name());
    if (!location || !location->node().isActive()) return false;
    location->SetState({item.Name(), 1}, true, std::move(completed));
    // The count already includes this item, because its id was added before it was locked.
    if (auto* progress = location->node().getInChildren<ExclusiveItemProgress>(true))
        progress->SetCollection(item.Collection());
    return true;
}

// Placements

namespace {

// Lets one item after the other appear, also those that the player gets meanwhile.
class ExclusiveItemRevealAction final : public PlacementAction {
public:
    ExclusiveItemRevealAction(ExclusiveItemCollection& collection, const Tillwick::Placement* placement,
                              Tracking::FunnelPtr funnel)
        : PlacementAction(placement, std::move(funnel)), _collection(collection) {}

    engine::Task<void> InvokeAsync(engine::CancelToken token) override {
        return RevealAll(_collection, std::move(token));
    }

private:
    static engine::Task<void> RevealAll(ExclusiveItemCollection& collection, engine::CancelToken token) {
        for (ExclusiveItem& item : collection.Items()) {
            // After a cancellation the remaining items stay locked, and the next reveal takes them
            // up.
            if (token.isCancelled()) co_return;
            // The lock goes before the animation starts, so the item isn't revealed a second time,
            // even if it can't be played now.
            if (!std::exchange(item.Locked, false)) continue;
            engine::CompletionSource<void> done;
            const auto complete = [done] { done.trySetResult(); };
            auto* farm = ExclusiveItemsVistasController::OfActiveFarm();
            // Without a farm or a loaded place nobody would call back, and the wait below wouldn't
            // end.
            if (!farm || !farm->PlayExclusiveItemRevealed(item, complete)) complete();
            co_await done.task();
        }
    }

    ExclusiveItemCollection& _collection;
};

// "Stickers2021" gives "Stickers2021CameraLocation"; the camera's target has to bear exactly that
// name.
std::string CameraPlace(const ExclusiveItemCollection& collection) {
    return collection.Name() + "CameraLocation";
}

// Dolls and stickers live in a seasonal room. Those without a room of their own share that of the dolls.
std::string RoomOf(const ExclusiveItemCollection& collection) {
    constexpr const char* dolls = "DollsCollection";
    // Empty means that the collection lies on the farm itself, and the camera can roll there.
    if (collection.Name().find(dolls) == std::string::npos && collection.Name() != "Stickers2021") return {};
    const auto* rooms = AM::Find<ISeasonalRoomsFeature>();
    // "Stickers2021" gives its own name if there is such a room, otherwise "DollsCollection". The
    // latter is also the answer when there is no feature for rooms.
    return rooms && rooms->GetSeasonalRoomItemByFarmId(collection.Name()) ? collection.Name() : dolls;
}

bool IsInRoomOf(const ExclusiveItemCollection& collection) {
    const auto* manager = AM::Find<IGameManager>();
    const auto* room = ExclusiveItemsVistasController::OfActiveFarm();
    // The mode tells only that this is some seasonal room; that the place is loaded in it tells
    // that it is the right one.
    return manager && manager->CurrentGameMode() == GameMode::SeasonRoom && room &&
           room->TryGetLocation(collection.Name());
}

// Their order is what counts: first the way there, then the item's appearance, then the reward.
constexpr int CameraPriority = -10, RevealPriority = -20, RewardPriority = -30;

}  // namespace

// The listeners keep the address of this object, so it has to live as long as the placements can
// call them.
ExclusiveItemAction::ExclusiveItemAction(PlacementCollection& placements, ExclusiveItemsFeature& feature)
    : _feature(feature) {
    // Answers whether a camera roll was queued, which the daily check below depends on.
    const auto leadThere = [this](IUiActionQueue& queue, PlacementArgs& args) {
        const auto* collection =
            _feature.IsInitializedAndEnabled() ? _feature.GetExclusiveItemForCameraRollSegmented() : nullptr;
        if (collection)
            queue.Add(std::make_shared<Vistas::RollCameraAction>(CameraPlace(*collection), *args.Placement(),
                                                                 args.Funnel()));
        return collection != nullptr;
    };
    // Whoever comes back on the same day wants to see where he works.
    placements["AppLoaded"].AddListener([leadThere](IUiActionQueue& queue, PlacementArgs& args) {
        constexpr const char* lastDayKey = "exclusive_items.shown_on";
        const std::string today = engine::toText(engine::utcNow(), "yyyy-MM-dd");
        auto& preferences = engine::Preferences::current();
        // The day is noted only when a roll was queued. If there is nothing to show at the first
        // start, a later start on the same day tries again. The day changes at midnight UTC.
        if (preferences.getText(lastDayKey) != today && leadThere(queue, args))
            preferences.setText(lastDayKey, today);
    });
    // Messages lead there, too.
    placements["ExclusiveItem"].AddListener(leadThere);
    placements["ExclusiveItemReceived"].AddListener(
        [this](IUiActionQueue& queue, PlacementArgs& args) { Reveal(queue, args); });
    placements["ExclusiveSetCompleted"].AddListener([this](IUiActionQueue& queue, PlacementArgs& args) {
        const auto* completed = args.ObjectParam<ExclusiveSetCompletedArgs>();
        // The feature has booked the reward before this placement, so here it is only shown. If
        // the collection or the set isn't found, nothing appears.
        const auto* collection =
            completed ? _feature.TryGetExclusiveItemCollection(completed->CollectionId) : nullptr;
        if (const auto* set = collection ? collection->TryGetSetByIndex(completed->SetIndex) : nullptr)
            ShowReward(set->Reward, queue, args);
    });
    placements["ExclusiveCollectionCompleted"].AddListener(
        [this](IUiActionQueue& queue, PlacementArgs& args) {
            if (const auto* collection = _feature.TryGetExclusiveItemCollection(args.IntParam()))
                ShowReward(collection->Reward(), queue, args);
        });
    placements["BackToLobby"].AddListener([this](IUiActionQueue& queue, PlacementArgs& args) {
        Reveal(queue, args);
        // The list is emptied before the loop, because ShowReward puts a reward back when the
        // player still isn't on the farm, and a list must not grow while it is being walked
        // through.
        for (const SkuBundle& reward : std::exchange(_waiting, {})) ShowReward(reward, queue, args);
    });
}

// Goes through all collections, not just that of the item received last, so items left from
// earlier come along. One without locked items queues nothing.
void ExclusiveItemAction::Reveal(IUiActionQueue& queue, PlacementArgs& args) {
    for (const auto& collection : _feature.Collections()) {
        if (!collection->IsActive() || std::ranges::none_of(collection->Items(), &ExclusiveItem::Locked))
            continue;
        const std::string room = RoomOf(*collection);
        // Who is in a level, or in another room, sees it when he comes home.
        if (!IsOnFarm() && !IsInRoomOf(*collection)) continue;
        // Either way has to come before the reveal, which plays only on the active farm or room
        // and only if the place is loaded there.
        ActionPtr way;
        if (room.empty()) {
            way = std::make_shared<Vistas::RollCameraAction>(CameraPlace(*collection), *args.Placement(),
                                                             args.Funnel());
        } else {
            way = std::make_shared<SwitchToSeasonalRoomAction>(room, args.Placement(), args.Funnel());
        }
        queue.Add(std::move(way), CameraPriority);
        queue.Add(std::make_shared<ExclusiveItemRevealAction>(*collection, args.Placement(), args.Funnel()),
                  RevealPriority);
    }
}

// Shows the reward now or keeps a copy for the return to the lobby. The waiting list holds only
// what is still to be shown, not what is still to be paid.
void ExclusiveItemAction::ShowReward(const SkuBundle& reward, IUiActionQueue& queue, PlacementArgs& args) {
    if (reward.IsEmpty()) return;
    if (!IsOnFarm()) {
        _waiting.push_back(reward);
        return;
    }
    SkuBundleRewardAction::Options options;
    options.AutoCollect = true;
    queue.Add(std::make_shared<SkuBundleRewardAction>(reward, args.Placement(), args.Funnel(), options),
              RewardPriority);
}

}  // namespace Kestrova::Tillwick::Presentation
