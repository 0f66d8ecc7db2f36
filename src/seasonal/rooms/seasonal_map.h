#pragma once

#include <vector>

#include "engine/base/object.h"
#include "engine/scene/scene_data.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/paged_view.h"
#include "engine/ui/slider.h"
#include "seasonal/rooms/seasonal_rooms_feature.h"
#include "ui/api/image_loader.h"
#include "ui/api/tooltips.h"
#include "vistas/api/farm_assets.h"
#include "vistas/api/indicators.h"

namespace Kestrova::Tillwick::Presentation {

// A room on the map of the farms: how much of it is restored, what that brings, and the way there.
class SeasonalNavigationItemUI final : public engine::Component {
    ENGINE_TYPE(SeasonalNavigationItemUI, engine::Component)

public:
    void Initialize(const FarmData_SO& farm, const SeasonalRoom& room);
    const SeasonalRoom& SeasonalRoomItem() const { return *_room; }
    // There is still a reward to be had in time.
    bool IsGiftButtonEnabled() const { return _room && _room->IsActive() && _progress < 1; }
    // The player has pushed it aside.
    void OffCenter() { _giftTooltip->ShowTooltip(false); }

private:
    void UpdateSeasonalItemView();
    void Enter();

    engine::Ref<engine::Text> _farmName, _progressText;
    engine::Ref<ImageLoader> _icon;
    engine::Ref<engine::Image> _glow;
    engine::Ref<engine::Button> _enterButton, _giftButton;
    engine::Ref<engine::Slider> _progressSlider;
    engine::Ref<engine::Node> _locker, _cover;
    engine::Ref<GenericPrizeTooltip> _giftTooltip;
    const SeasonalRoom* _room = nullptr;
    float _progress = 0;
};

// The one in the middle shines; those beside it can't be touched.
class SeasonalNavigationItemTransition final : public engine::Component, public engine::PageFollower {
    ENGINE_TYPE(SeasonalNavigationItemTransition, engine::Component)

public:
    void setCentred(float share) override;

private:
    engine::Ref<engine::Node> _glow;
    engine::Ref<engine::CanvasGroup> _blocker;
    engine::Ref<engine::Image> _giftImage;
    bool _centred = false;
};

// The rooms that run, and those in which the player has been at work.
class SeasonalTabController final : public engine::Component {
    ENGINE_TYPE(SeasonalTabController, engine::Component)

public:
    void enabled() override;

private:
    void InstantiateSeasonalItems(const SeasonalRoomsFeature& feature);
    int StartingItem(const SeasonalRoomsFeature& feature) const;

    engine::Ref<SeasonalNavigationItemUI> _seasonalItem;  // a template
    engine::Ref<engine::Node> _seasonalContentParent, _seasonalTabWindow, _seasonalLockerWindow;
    engine::Ref<engine::PagedView> _scrollSnap;
    engine::Ref<engine::Text> _lockerLevelText;
    std::vector<engine::Ref<SeasonalNavigationItemUI>> _items;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::Tillwick {

// The rooms that the map shows, each with its farm.
std::vector<std::pair<const FarmData_SO*, const SeasonalRoom*>> RoomsOnMap(
    const SeasonalRoomsFeature& feature);

// A light on the map's button until the player has seen the first room there.
class IndicatorsController final : public engine::Object, public IIndicatorsController {
public:
    explicit IndicatorsController(const SeasonalRoomsFeature& rooms) : _rooms(rooms) {}
    engine::Event<>& Changed() override { return _changed; }
    bool IsInited(IndicatorType type) const override;
    bool IsEnabled(IndicatorType type) const override;
    void CompleteIndicator(IndicatorType type);

private:
    const SeasonalRoomsFeature& _rooms;
    engine::Event<> _changed;
};

}  // namespace Kestrova::Tillwick
