/*
 * Draws the map of farms and leads the player from the lobby button to the farm he picks. The
 * button shows the popup, the popup chooses a tab and a start page, and the tab makes one item for
 * each farm in the content's list. A click on an item goes back up to the popup, which closes
 * everything and switches farms. Progress is read afresh from the player and the switch controller
 * at each showing; only the button's highlight is stored here, in the preferences.
 */
#include "vistas/ui/farm_map.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/prefs/preferences.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "player/api/player.h"
#include "rewards/api/location_reward.h"
#include "seasonal/api/seasonal_rooms.h"
#include "story/api/tutorials.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/change_choice_controller.h"

namespace Kestrova::Vistas {

using Marrowtap::IPopupManager;
using Tillwick::AM;
using Tillwick::Event;
using Tillwick::GameMode;
using Tillwick::Player;

namespace {

// Empty while the scene has no farm content; the map then has just its closing page. The order
// matters, since the popup uses an index into this list as a page number.
std::vector<Tillwick::FarmData_SO*> AllFarms() {
    const auto* content = AM::Scene<ContentController>();
    return content && content->Farms() ? content->Farms()->Farms() : std::vector<Tillwick::FarmData_SO*>();
}

// Neither a task on the farm that he is on, nor another farm to go on to.
bool HasNothingToDo() {
    const auto& player = AM::Get<Player>();
    const std::string farm = player.CurrentFarm();
    // Leaves at once while a task is available, and also for a farm for which the player has no
    // tasks at all.
    if (!player.HasAnyTasks(farm) || player.HasAvailableTasks(farm)) return false;
    const auto* content = AM::Scene<ContentController>();
    const auto* data = content && content->Farms() ? content->Farms()->Find(farm) : nullptr;
    // The farm has no available task here. A farm that is completed, developed and followed by
    // another one in the configuration gives false, since there is somewhere to go on to. Failing
    // any of these, or without data for the farm, the answer is true.
    return !player.DidFarmMarkedCompleted(farm) || !data || !data->IsFarmDeveloped ||
           !AM::Scene<VistasSwitchController>()->IsNextFarmAvailableInConfig(farm);
}

}  // namespace

ENGINE_DESCRIBE(FarmTransitionIcon) {
    FIELD(FarmName);
    FIELD(TransitionImage);
}
ENGINE_DESCRIBE(FarmTransitionIconsDataSet_SO) {
    FIELD(_transitionIcons);
}

std::map<std::string, engine::AssetPtr<engine::Sprite>>
FarmTransitionIconsDataSet_SO::GetFarmTransitionIcons() const {
    std::map<std::string, engine::AssetPtr<engine::Sprite>> icons;
    for (const auto& icon : _transitionIcons) icons.try_emplace(icon.FarmName, icon.TransitionImage);
    return icons;
}

// One farm

ENGINE_DESCRIBE(NavigationFarmItemUI) {
    FIELD(_farmName);
    FIELD(_progressText);
    FIELD(_iconImage);
    FIELD(_enterButton);
    FIELD(_progressSlider);
    FIELD(_locker);
    FIELD(_cover);
    FIELD(_tasksIcon);
    FIELD(_giftButton);
    FIELD(_giftTooltip);
}

void NavigationFarmItemUI::SetFarmText(const std::string& text) {
    _farmName->setText(text);
}

// Meant for a fresh copy of the template, as each call subscribes to the buttons for the life of
// the item. The id is stored first because the gift and the click both read it.
void NavigationFarmItemUI::Initialize(const Tillwick::FarmData_SO& farm,
                                      engine::AssetPtr<engine::Sprite> icon) {
    _farmId = farm._farmStringType;
    auto& farms = *AM::Scene<VistasSwitchController>();
    const bool isOpen = farms.CheckFarmReady(farm._openStringCondition);
    SetFarmText(Localized(_farmId, farm._farmName));
    // A farm without an icon of its own keeps the template's picture.
    if (icon) _iconImage->setSprite(std::move(icon));
    _locker->setActive(!isOpen);
    _cover->setActive(!isOpen);
    // A locked farm shows its button too, but it doesn't react.
    _enterButton->node().setActive(true);
    _enterButton->setInteractable(isOpen);
    _enterButton->onClick.subscribe(life(), [this] { Enter(); });

    const float progress = farms.FarmTasksProgress(_farmId);
    _progressSlider->node().setActive(isOpen);
    constexpr float seconds = 0.5f;
    // Only the bar glides, from wherever it stands to the new share within half a second. The text
    // below has its final value at once.
    _progress = engine::glide::value<float>(
        *this, [this] { return _progressSlider->value(); },
        [this](float value) { _progressSlider->setValue(value); }, progress, seconds);
    // With 3 of 12 tasks done this reads "3/12"; from a progress of 1 on, a word takes the place
    // of the numbers.
    _progressText->setText(
        progress >= 1
            ? Localized("farm.navigationItem.completed", "Completed")
            : engine::formatShown("{0}/{1}", {TasksUtility::GetCompletedTasksCountForFarm(_farmId, nullptr),
                                              farm._tasksCount}));
    _tasksIcon->setActive(isOpen && progress < 1);
    _giftButton->node().setActive(isOpen && progress < 1);
    if (isOpen && progress < 1) PrepareGift(farm);
}

// Finds the location whose reward is shown: the group of the player's last task on this farm, or
// the farm's first location when there is no such task. Without a reward for it, the button that
// Initialize has just switched on goes off again.
void NavigationFarmItemUI::PrepareGift(const Tillwick::FarmData_SO& farm) {
    auto* rewards = AM::Find<Tillwick::ILocationRewardFeature>();
    const auto last = AM::Get<Player>().LastTaskStatusForFarm(_farmId);
    const auto& locations = farm._locationsDataList;
    const std::string location = last                                      ? last->group
                                 : !locations.empty() && locations.front() ? locations.front()->_locationId
                                                                           : std::string();
    const auto reward = rewards ? rewards->TryGetRewardBundle(location) : std::nullopt;
    _giftButton->node().setActive(reward.has_value());
    if (!reward) return;
    // The reward is copied into the handler, which outlives the local one. The position is read at
    // the click, because the item moves with the pages.
    _giftButton->onClick.subscribe(life(), [this, reward = *reward] {
        _giftTooltip->ShowAt(reward, _giftButton->node().position());
        Event("map_tooltip_shown").AddParameter("type", "farms").AddParameter("seasonal_name", "null").Send();
    });
}

void NavigationFarmItemUI::OffCenter() {
    _giftTooltip->ShowTooltip(false);
}

void NavigationFarmItemUI::Enter() {
    // Reported before the handler runs, since that closes the popup in which this item lives.
    Event("map_enter_clicked")
        .AddParameter("type", "farms")
        .AddParameter("farm_name_entered", _farmId)
        .AddParameter("seasonal_name", "null")
        .AddParameter("is_completed", AM::Get<Player>().DidFarmMarkedCompleted(_farmId) ? 1 : 0)
        .Send();
    if (auto* map = node().getInParents<FarmNavigationPopup>()) map->NavigationButtonClickHandler(_farmId);
}

ENGINE_DESCRIBE(FarmNavigationItemTransition) {
    OPTIONAL(_glow);
    FIELD(_blocker);
}

// The share is 1 in the middle and falls towards the sides. At 0.6 the glow has 0.6 of its size
// and the blocker is on with an alpha of 0.4; at 0.95 the blocker is off altogether, so the farm
// can be touched before the page has quite come to rest.
void FarmNavigationItemTransition::setCentred(float share) {
    constexpr float asGoodAsThere = 0.9f;
    const bool isCentred = share >= asGoodAsThere;
    auto* item = node().get<NavigationFarmItemUI>();
    // The exchange compares with the previous call, so the tooltip is closed once, when the item
    // leaves the middle, and not at each step of the scrolling.
    if (std::exchange(_centred, isCentred) && !isCentred && item) item->OffCenter();
    if (_glow) _glow->setLocalScale({share, share, 1});
    _blocker->setAlpha(1 - share);
    _blocker->node().setActive(!isCentred);
}

// All of them

ENGINE_DESCRIBE(FarmsTabController) {
    FIELD(_farmItem);
    FIELD(_farmContentParent);
    FIELD(_scrollSnap);
    FIELD(_farmTransitionIcons);
}

// Runs at each showing of the popup, so the items of the last time are destroyed before new ones
// are made. Each farm's page has the same index as the farm has in the list; the start page relies
// on that.
void FarmsTabController::Initialize(int startPage) {
    for (const auto& item : std::exchange(_items, {})) {
        if (item) item->node().destroy();
    }
    const auto icons = _farmTransitionIcons->GetFarmTransitionIcons();
    const auto farms = AllFarms();
    for (const auto* farm : farms) {
        auto& item = engine::instantiate(*_farmItem, _farmContentParent.get());
        const auto icon = icons.find(farm->_farmStringType);
        item.node().setName(farm->_farmStringType);
        item.Initialize(*farm, icon == icons.end() ? nullptr : icon->second);
        _items.emplace_back(&item);
    }
    // This copy doesn't go through Initialize: it has no farm id and no click handler, and looks
    // as the template was authored. Being last, it doesn't shift the farms' page numbers.
    auto& more = engine::instantiate(*_farmItem, _farmContentParent.get());
    more.SetFarmText(Localized("farm.navigationItem.coming_soon", "Coming Soon"));
    _items.emplace_back(&more);
    // Comes after all pages have been made, and the start page is set before the view is
    // initialized. Keep this order.
    _scrollSnap->setStartPage(startPage);
    _scrollSnap->initialize();
    ReportShown("lobby_icon_clicked");
}

void FarmsTabController::ReportShown(const char* trigger) const {
    const auto farms = AllFarms();
    const auto& player = AM::Get<Player>();
    const auto completed = std::ranges::count_if(
        farms, [&](const auto* farm) { return player.DidFarmMarkedCompleted(farm->_farmStringType); });
    // Available means not completed, so locked farms count as well: of 10 farms with 3 completed,
    // 7 are reported as available.
    SendMapShown(trigger, "farms", std::ssize(farms) - completed, completed);
}

void SendMapShown(const char* trigger, const char* type, std::ptrdiff_t available, std::ptrdiff_t completed) {
    Event("map_shown")
        .AddParameter("trigger", trigger)
        .AddParameter("type", type)
        .AddParameter("available", available)
        .AddParameter("completed", completed)
        .Send();
}

ENGINE_DESCRIBE(FarmNavigationPopup) {
    FIELD(_farmsTab);
    FIELD(_tabs);
    FIELD(_farmsToggle);
    FIELD(_seasonsToggle);
}

void FarmNavigationPopup::OnShowing(const FarmNavigationInData* data, engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    const auto* rooms = AM::Find<Tillwick::ISeasonalRoomsFeature>();
    const bool hasSeasons = rooms && rooms->IsInitializedAndEnabled() && rooms->SeasonalTabEnabled();
    _tabs->setActive(hasSeasons);
    // Whoever passes data decides on the tab. Without data, the rooms come up when the farms have
    // nothing to offer. If the rooms are disabled or have no tab, the farms open in either case.
    const bool opensSeasons = hasSeasons && (data ? data->OpensSeasons : HasNothingToDo());
    (opensSeasons ? _seasonsToggle : _farmsToggle)->setOn(true);
    const auto& player = AM::Get<Player>();
    const auto& switching = *AM::Scene<VistasSwitchController>();
    const auto farms = AllFarms();
    // The one that the player is at work on.
    const auto current = std::ranges::find_if(farms, [&](const auto* farm) {
        // Completed farms are passed over as long as another follows them. With farms 0 and 1
        // completed and 2 unfinished, the map starts at page 2. The second test stops the search
        // at a completed farm that has no successor, so that a player who has finished everything
        // lands there and not at page 0.
        return !player.DidFarmMarkedCompleted(farm->_farmStringType) ||
               !switching.IsNextFarmAvailableInConfig(farm->_farmStringType);
    });
    _farmsTab->Initialize(current == farms.end() ? 0 : static_cast<int>(current - farms.begin()));
    // Subscribed only after the toggle has been set above, so opening the map isn't reported as a
    // click on the tab as well. The subscription ends with the showing; otherwise each further
    // showing would add a report.
    _farmsToggle->onChanged.subscribe(whileShowing(), [this](bool isOn) {
        if (isOn) _farmsTab->ReportShown("main_button_clicked");
    });
}

// The popups go first, then a seasonal room is left for the farm mode, and only then does the
// switch begin. Nobody waits for its result.
void FarmNavigationPopup::NavigationButtonClickHandler(const std::string& farmId) {
    AM::Get<IPopupManager>().ForceCloseAllPopups();
    auto* game = AM::Find<Tillwick::IGameManager>();
    if (game && game->CurrentGameMode() == GameMode::SeasonRoom) game->GameModeTransition(GameMode::Vistas);
    AM::Scene<VistasSwitchController>()->SwitchFarmsAsync(farmId).forget();
}

// The way to the map

namespace {
// Names a value that is already stored for players; under another key, a highlight that is still
// waiting would be lost.
constexpr const char* highlightKey = "ChangeVistaButtonIsHighlighted";
}

ENGINE_DESCRIBE(OpenFarmNavigationPopupButtonComponent) {
    FIELD(_highlight);
}

// Shows the stored highlight first, as the farm may have been completed in an earlier session. The
// subscriptions last while the button is enabled, so they are made anew each time.
void OpenFarmNavigationPopupButtonComponent::enabled() {
    _highlight->setActive(engine::Preferences::current().getInt(highlightKey, 0) != 0);
    if (auto* button = node().get<engine::Button>()) {
        button->onClick.subscribe(whileEnabled(), [this] { OnOpenPopupClickHandler(); });
    }
    if (auto* loader = AM::Scene<Tillwick::IFarmLoader>()) {
        whileEnabled().add(loader->LoadFarmCompleted.subscribe([this](const auto&) { UpdateHighlight(); }));
    }
    if (auto* farms = AM::Scene<VistasSwitchController>()) {
        whileEnabled().add(farms->NewFarmOpenedEvent.subscribe([this](const auto&) { UpdateHighlight(); }));
    }
}

void OpenFarmNavigationPopupButtonComponent::Highlight(bool isOn) {
    _highlight->setActive(isOn);
    engine::Preferences::current().setInt(highlightKey, isOn ? 1 : 0);
}

// Can only switch the highlight on. It goes off with a click on the button, so a later event that
// doesn't meet the conditions leaves an open invitation alone.
void OpenFarmNavigationPopupButtonComponent::UpdateHighlight() {
    const FarmController* farm = VistasSwitchController::ActiveFarm();
    const auto* content = AM::Scene<ContentController>();
    const auto* data =
        farm && content && content->Farms() ? content->Farms()->Find(farm->FarmType()) : nullptr;
    const auto& player = AM::Get<Player>();
    if (!data || !data->IsFarmDeveloped || !player.DidFarmMarkedCompleted(player.CurrentFarm())) return;
    const auto* tutorials = AM::Find<Tillwick::ITutorialController>();
    const bool isInvited = tutorials && tutorials->IsTutorialRequired(data->OpenNewFarmTutorial());
    if (isInvited || !player.HasAnyTasks("AmusementPark")) Highlight(true);
}

void OpenFarmNavigationPopupButtonComponent::OnOpenPopupClickHandler() {
    // The click itself answers the invitation, even if one of the returns below keeps the map
    // closed.
    Highlight(false);
    const auto* looks = AM::Scene<ChangeChoiceController>();
    if (looks && looks->RechoicesBlokerActive()) return;
    FarmController* farm = VistasSwitchController::ActiveFarm();
    const auto* content = AM::Scene<ContentController>();
    const auto* data =
        farm && content && content->Farms() ? content->Farms()->Find(farm->FarmType()) : nullptr;
    bool startsTutorial = false;
    // The farm reports through the reference whether it starts a tutorial. If so, the tutorial has
    // the screen, and neither the map nor its event follows. Data is found only for an active
    // farm, so the pointer needs no test of its own.
    if (data && data->IsFarmDeveloped) farm->TrackProgress(startsTutorial);
    if (startsTutorial) return;
    AM::Get<IPopupManager>().Show(
        PopupID::farm_navigation, {},
        {.Name = "farm_navigation", .TriggerPlace = "FarmNavigationButton", .Trigger = "icon_clicked"});
    Event("icon_clicked").AddParameter("type", "map").AddParameter("source", "lobby").Send();
}

}  // namespace Kestrova::Vistas
