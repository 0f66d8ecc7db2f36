#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/draw/text.h"
#include "engine/scene/scene_data.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/paged_view.h"
#include "engine/ui/slider.h"
#include "engine/ui/toggle.h"
#include "ui/api/popup.h"
#include "ui/api/tooltips.h"
#include "vistas/api/farm_assets.h"

namespace Kestrova::Vistas {

struct FarmTransitionIcon {
    ENGINE_RECORD(FarmTransitionIcon)
    std::string FarmName;  // its id
    engine::AssetPtr<engine::Sprite> TransitionImage;
};
// The picture that stands for each farm.
class FarmTransitionIconsDataSet_SO final : public engine::DataAsset {
    ENGINE_TYPE(FarmTransitionIconsDataSet_SO, engine::DataAsset)

public:
    // The first one of a farm counts.
    std::map<std::string, engine::AssetPtr<engine::Sprite>> GetFarmTransitionIcons() const;

private:
    std::vector<FarmTransitionIcon> _transitionIcons;
};

// A farm on the map: how much of it is restored, and the way there. As it is authored, it isn't open.
class NavigationFarmItemUI final : public engine::Component {
    ENGINE_TYPE(NavigationFarmItemUI, engine::Component)

public:
    void Initialize(const Tillwick::FarmData_SO& farm, engine::AssetPtr<engine::Sprite> icon);
    void SetFarmText(const std::string& text);
    // The player has pushed it aside.
    void OffCenter();

private:
    void Enter();
    void PrepareGift(const Tillwick::FarmData_SO& farm);

    engine::Ref<engine::Text> _farmName, _progressText;
    engine::Ref<engine::Image> _iconImage;
    engine::Ref<engine::Button> _enterButton;
    engine::Ref<engine::Slider> _progressSlider;
    engine::Ref<engine::Node> _locker, _cover;  // seen while the farm isn't open
    // Seen while there is something to do there; the gift tells what the present location pays.
    engine::Ref<engine::Node> _tasksIcon;
    engine::Ref<engine::Button> _giftButton;
    engine::Ref<Tillwick::Presentation::GenericPrizeTooltip> _giftTooltip;
    std::string _farmId;
    engine::Tween _progress;
};

// The farm in the middle of the map stands out; those beside it can't be touched.
class FarmNavigationItemTransition final : public engine::Component, public engine::PageFollower {
    ENGINE_TYPE(FarmNavigationItemTransition, engine::Component)

public:
    void setCentred(float share) override;

private:
    engine::Ref<engine::Node> _glow;
    engine::Ref<engine::CanvasGroup> _blocker;
    bool _centred = false;
};

// Reports that the player sees the farms or the rooms.
void SendMapShown(const char* trigger, const char* type, std::ptrdiff_t available, std::ptrdiff_t completed);

// All farms in their order, and after them the promise of more.
class FarmsTabController final : public engine::Component {
    ENGINE_TYPE(FarmsTabController, engine::Component)

public:
    void Initialize(int startPage);
    void ReportShown(const char* trigger) const;

private:
    engine::Ref<NavigationFarmItemUI> _farmItem;  // a template
    engine::Ref<engine::Node> _farmContentParent;
    engine::Ref<engine::PagedView> _scrollSnap;
    engine::Ref<FarmTransitionIconsDataSet_SO> _farmTransitionIcons;
    std::vector<engine::Ref<NavigationFarmItemUI>> _items;
};

struct FarmNavigationInData {
    bool OpensSeasons = false;  // the seasonal rooms in place of the farms
};

// The map, from which the player travels to his farms, and to seasonal rooms when he is shown any.
class FarmNavigationPopup final : public Marrowtap::GenericPopup<FarmNavigationInData> {
    ENGINE_TYPE(FarmNavigationPopup, Marrowtap::APopup)

public:
    void NavigationButtonClickHandler(const std::string& farmId);

protected:
    void OnShowing(const FarmNavigationInData* data, engine::Completion<> completion) override;

private:
    engine::Ref<FarmsTabController> _farmsTab;
    engine::Ref<engine::Node> _tabs;
    engine::Ref<engine::Toggle> _farmsToggle, _seasonsToggle;
};

// Opens the map. When a farm has been completed, it invites the player to look there.
class OpenFarmNavigationPopupButtonComponent final : public engine::Component {
    ENGINE_TYPE(OpenFarmNavigationPopupButtonComponent, engine::Component)

public:
    void UpdateHighlight();

    void enabled() override;

private:
    void OnOpenPopupClickHandler();
    // Kept over restarts.
    void Highlight(bool isOn);

    engine::Ref<engine::Node> _highlight;
};

}  // namespace Kestrova::Vistas
