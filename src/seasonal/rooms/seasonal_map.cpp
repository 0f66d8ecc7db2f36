/*
 * Decides which seasonal rooms the map lists, builds an item for each and keeps the state of the
 * map's indicator. When the tab is enabled, it compares the last level won with MinLevel and shows
 * either the locker or the rooms; for the latter it rebuilds the items, picks the start page and
 * may complete the indicator. The indicator and the tab both ask RoomsOnMap, so they agree on
 * which rooms count. Farms and rooms are passed on as plain pointers, and an item keeps its room's
 * pointer, so the room must outlive it.
 */
#include "seasonal/rooms/seasonal_map.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"
#include "ui/api/popups.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/farm_map.h"

namespace Kestrova::Tillwick {

// The outer loop runs over the farms, so the result follows the order of Seasonals(), and a room
// whose FarmId matches no farm is left out. A room that is no longer active stays in as long as
// HasAnyTasks holds for its farm. Without a content controller or its farms the result is empty,
// which also keeps the indicator off.
std::vector<std::pair<const FarmData_SO*, const SeasonalRoom*>> RoomsOnMap(
    const SeasonalRoomsFeature& feature) {
    std::vector<std::pair<const FarmData_SO*, const SeasonalRoom*>> shown;
    const auto* content = AM::Scene<Vistas::ContentController>();
    if (!content || !content->Farms()) return shown;
    const auto rooms = feature.SeasonalRooms();
    for (const FarmData_SO* farm : content->Farms()->Seasonals()) {
        for (const SeasonalRoom* room : rooms) {
            if (room->FarmId == farm->_farmStringType &&
                (room->IsActive() || AM::Get<Player>().HasAnyTasks(room->FarmId)))
                shown.emplace_back(farm, room);
        }
    }
    return shown;
}

bool IndicatorsController::IsInited(IndicatorType type) const {
    return type == IndicatorType::NewMapSeasonal && _rooms.IsInitializedAndEnabled();
}

// The comparison is strict, unlike the one that unlocks the tab: with a MinLevel of 20 the tab
// opens once level 20 is won, but the indicator waits for level 21.
bool IndicatorsController::IsEnabled(IndicatorType type) const {
    return type == IndicatorType::NewMapSeasonal && AM::Get<Player>().LastLevelWon() > _rooms.MinLevel() &&
           !engine::Preferences::current().has(engine::enumName(type)) && _rooms.SeasonalTabEnabled() &&
           !RoomsOnMap(_rooms).empty();
}

void IndicatorsController::CompleteIndicator(IndicatorType type) {
    // The key's presence is the mark, as IsEnabled asks has() and ignores the 0. It is written
    // before the event is raised, so that a listener who asks IsEnabled at once gets the new
    // answer.
    engine::Preferences::current().setInt(engine::enumName(type), 0);
    _changed.raise();
}

}  // namespace Kestrova::Tillwick

namespace Kestrova::Tillwick::Presentation {

using Vistas::VistasSwitchController;

// A room -------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(SeasonalNavigationItemUI) {
    FIELD(_farmName);
    FIELD(_progressText);
    FIELD(_icon);
    FIELD(_glow);
    FIELD(_enterButton);
    FIELD(_giftButton);
    FIELD(_progressSlider);
    FIELD(_locker);
    FIELD(_cover);
    FIELD(_giftTooltip);
}

// To be called once per item: another call would add second click handlers and a second chain of
// timed updates.
void SeasonalNavigationItemUI::Initialize(const FarmData_SO& farm, const SeasonalRoom& room) {
    _room = &room;
    // Read once here and not renewed by the timed updates. It has to be set before the first of
    // them, because IsGiftButtonEnabled uses it along with _room.
    _progress = AM::Scene<VistasSwitchController>()->FarmTasksProgress(room.FarmId);
    SetLocalizedText(_farmName.get(), Localized(room.FarmId, farm._farmName));
    _glow->setColor(room.GlowColor);
    if (!room.LargeIconUrl.empty()) _icon->SetImageUrl(room.LargeIconUrl);
    _progressSlider->setValue(_progress);
    _progressText->setText(
        _progress >= 1 ? Localized("farm.navigationItem.completed", "Completed")
                       : engine::formatShown("{0}/{1}", {Vistas::TasksUtility::GetCompletedTasksCountForFarm(
                                                             room.FarmId, nullptr),
                                                         farm._tasksCount}));
    _giftButton->onClick.subscribe(life(), [this] {
        _giftTooltip->ShowAt(_room->Reward, _giftButton->node().position());
        Event("map_tooltip_shown")
            .AddParameter("type", "seasonals")
            .AddParameter("seasonal_name", _room->FarmId)
            .Send();
    });
    _enterButton->onClick.subscribe(life(), [this] { Enter(); });
    UpdateSeasonalItemView();
}

void SeasonalNavigationItemUI::UpdateSeasonalItemView() {
    const bool isAvailable = _room->IsAvailable();
    _enterButton->node().setActive(true);
    _enterButton->setInteractable(isAvailable);
    _progressSlider->node().setActive(isAvailable);
    _locker->setActive(!isAvailable);
    _cover->setActive(!isAvailable);
    _giftButton->node().setActive(IsGiftButtonEnabled());
    // Each run books the next one, so a room that opens or ends while the map is up changes its
    // lock and gift button within about five seconds.
    constexpr double interval = 5;
    delayedCall(interval, [this] { UpdateSeasonalItemView(); });
}

void SeasonalNavigationItemUI::Enter() {
    // Copied before the popups close, so that the last call needs neither this item nor its room
    // any more.
    const std::string farm = _room->FarmId;
    Event("map_enter_clicked")
        .AddParameter("type", "seasonals")
        .AddParameter("farm_name_entered", "null")
        .AddParameter("seasonal_name", farm)
        .AddParameter("is_completed", AM::Get<Player>().DidFarmMarkedCompleted(farm) ? 1 : 0)
        .Send();
    AM::Get<Marrowtap::IPopupManager>().ForceCloseAllPopups();
    VistasSwitchController::GoToSeasonalRoom(farm, true);
}

ENGINE_DESCRIBE(SeasonalNavigationItemTransition) {
    FIELD(_glow);
    FIELD(_blocker);
    FIELD(_giftImage);
}

void SeasonalNavigationItemTransition::setCentred(float share) {
    constexpr float asGoodAsThere = 0.9f, smallestGlow = 0.7f, darkestGift = 0.3f;
    const bool isCentred = share >= asGoodAsThere;
    auto* item = node().get<SeasonalNavigationItemUI>();
    // The exchange stores the new state and yields the old one, so OffCenter runs once, on the way
    // out of the centre, and not at every step of a scroll.
    if (std::exchange(_centred, isCentred) && !isCentred && item) item->OffCenter();
    // With a share of 0.5 the glow is held at 0.7, the gift is dimmed to 0.5 and the blocker is
    // half opaque. From 0.9 on the blocker's node is off, though its alpha may still be 0.1.
    const float glow = std::clamp(share, smallestGlow, 1.0f), light = std::clamp(share, darkestGift, 1.0f);
    _glow->setLocalScale({glow, glow, 1});
    _giftImage->setColor({light, light, light, 1});
    _blocker->setAlpha(1 - share);
    _blocker->node().setActive(!isCentred);
}

// All of them ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(SeasonalTabController) {
    FIELD(_seasonalItem);
    FIELD(_seasonalContentParent);
    FIELD(_seasonalTabWindow);
    FIELD(_seasonalLockerWindow);
    FIELD(_scrollSnap);
    FIELD(_lockerLevelText);
}

void SeasonalTabController::enabled() {
    const auto* feature = AM::Find<SeasonalRoomsFeature>();
    if (!feature || !feature->IsInitializedAndEnabled()) return;
    const int level = AM::Get<Player>().LastLevelWon();
    // Winning MinLevel itself is enough. The locker names the level after it, the one being played
    // when the tab opens: 21 for a MinLevel of 20.
    const bool isLocked = level < feature->MinLevel();
    _seasonalTabWindow->setActive(!isLocked);
    _seasonalLockerWindow->setActive(isLocked);
    _lockerLevelText->setText(engine::formatShown(Localized("seasonal.map.locked", "Opens at level {0}"),
                                                  {feature->MinLevel() + 1}));
    if (isLocked) return;
    // The order counts: StartingItem goes through the items just made, and the start page is set
    // before the view is initialized.
    InstantiateSeasonalItems(*feature);
    _scrollSnap->setStartPage(StartingItem(*feature));
    _scrollSnap->initialize();
    // The same strict test as in IsEnabled. A visit at exactly MinLevel leaves the key unwritten,
    // so the indicator can still come on one level later.
    if (level > feature->MinLevel()) {
        if (auto* indicators = dynamic_cast<IndicatorsController*>(AM::Find<IIndicatorsController>()))
            indicators->CompleteIndicator(IndicatorType::NewMapSeasonal);
    }
}

void SeasonalTabController::InstantiateSeasonalItems(const SeasonalRoomsFeature& feature) {
    // Runs again whenever the tab is enabled, so the old items go first; otherwise each room would
    // appear twice.
    for (const auto& item : std::exchange(_items, {})) {
        if (item) item->node().destroy();
    }
    const auto& player = AM::Get<Player>();
    std::ptrdiff_t completed = 0;
    for (const auto& [farm, room] : RoomsOnMap(feature)) {
        auto& item = engine::instantiate(*_seasonalItem, _seasonalContentParent.get());
        item.node().setName(room->FarmId);
        item.Initialize(*farm, *room);
        _items.emplace_back(&item);
        if (player.DidFarmMarkedCompleted(room->FarmId)) ++completed;
    }
    // Open rooms are sent before completed ones: five items with two completed give 3 and 2. An
    // empty map sends nothing.
    if (!_items.empty())
        Vistas::SendMapShown("seasonals_button_clicked", "seasonals", std::ssize(_items) - completed,
                             completed);
}

// The room that runs, or that in which most has been done, as long as something is left to do there.
int SeasonalTabController::StartingItem(const SeasonalRoomsFeature& feature) const {
    const auto& player = AM::Get<Player>();
    const SeasonalRoom* running = feature.ActiveSeasonalRoom();
    // Starting at -1 lets a room with nothing done yet be chosen. Ties keep the earlier item:
    // counts of 3, 7 and 7 give index 1. If each room is completed or unavailable, the first page
    // remains.
    int best = 0, most = -1;
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const SeasonalRoom& room = _items[i]->SeasonalRoomItem();
        if (player.DidFarmMarkedCompleted(room.FarmId) || !room.IsAvailable()) continue;
        if (running && room.FarmId == running->FarmId) return static_cast<int>(i);
        const int done = Vistas::TasksUtility::GetCompletedTasksCountForFarm(room.FarmId, nullptr);
        if (done > most) {
            best = static_cast<int>(i);
            most = done;
        }
    }
    return best;
}

}  // namespace Kestrova::Tillwick::Presentation
