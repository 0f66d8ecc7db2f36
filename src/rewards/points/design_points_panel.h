#pragma once

#include <vector>

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/slider.h"
#include "features/api/feature_controller.h"
#include "rewards/api/design_points.h"
#include "rewards/points/design_points_feature.h"
#include "ui/api/image_loader.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

// The sign of design points. The running campaign may have its own picture.
class DesignPointsSkuItemController final : public FeatureController<DesignPointsFeature, ImageLoader> {
    ENGINE_TYPE(DesignPointsSkuItemController, engine::Component)

protected:
    void UpdateState() override;
};

// A picture that loses its colour while what it stands for can't be had.
class ImageStateSwitcher final : public engine::Component {
    ENGINE_TYPE(ImageStateSwitcher, engine::Component)

public:
    void SetActiveState(bool isActive) const;

private:
    engine::AssetPtr<engine::Material> _inactiveMaterial;
};

// A gift along the bar.
class DesignPointsGiftView final : public engine::Component {
    ENGINE_TYPE(DesignPointsGiftView, engine::Component)

public:
    void Setup(const DesignPointsProgressRewardDto& reward, int pointsNeeded, bool isClaimed);
    int Percents() const { return _percents; }
    void SetClaimedState();

private:
    engine::Ref<engine::Node> _checkMark, _blueGift, _redGift;
    engine::Ref<engine::Text> _pointsText;
    int _percents = 0;
};

// What the selected look is called, how many points it brings, and the item that comes with them.
class DesignPointsInfoView final : public engine::Component {
    ENGINE_TYPE(DesignPointsInfoView, engine::Component)

public:
    void Show(const IDesignPointsPanel::PreviewedLook& look);

private:
    engine::Ref<engine::Text> _description, _pointsText;
    engine::Ref<engine::Node> _price, _goldFrame, _gift, _bundleBox;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _giftItem;
};

// Points from the bar down at the selected look, also while the row of looks is moved.
class DesignPointsPointer final : public engine::Component {
    ENGINE_TYPE(DesignPointsPointer, engine::Component)

public:
    void SetTarget(const engine::Node& target) { _target = &target; }
    void lateUpdate() override;

private:
    engine::Ref<const engine::Node> _target;
};

class DesignPointsPanel final : public engine::Component, public IDesignPointsPanel {
    ENGINE_TYPE(DesignPointsPanel, engine::Component)

public:
    void Open(const Tracking::FunnelPtr& funnel) override;
    int PointsOf(int place, int cost) const override;
    SkuBundle ExtraOf(int place, int cost) const override;
    bool Preview(const PreviewedLook& look) override;
    engine::Task<void> AwardAsync(ChosenLook look) override { return Award(this, look); }

private:
    void ShowBar(int points);
    void ShowTimeLeft() const;
    // Without colour while a look is chosen that brings no points.
    void SetActiveState(bool isActive) const;
    static engine::Task<void> Award(engine::Ref<DesignPointsPanel> self, ChosenLook look);
    // Moves the bar to where it stands now, and gives what lies on the way.
    static engine::Task<void> MoveOn(engine::Ref<DesignPointsPanel> self);
    engine::Task<void> MoveTo(float share);

    engine::Ref<engine::Node> _root, _gifts;
    engine::Ref<engine::Slider> _progress, _highlight;
    engine::Ref<engine::Text> _countText, _timerText;
    engine::Ref<DesignPointsGiftView> _gift;  // the template
    engine::Ref<DesignPointsInfoView> _infoView;
    engine::Ref<DesignPointsPointer> _pointer;
    std::vector<engine::Ref<DesignPointsGiftView>> _shownGifts;
    Tracking::FunnelPtr _funnel;
    engine::Tween _movement, _countdown;
};

class DesignPointsTaskView final : public engine::Component, public IDesignPointsTaskView {
    ENGINE_TYPE(DesignPointsTaskView, engine::Component)

public:
    void SetViewActive(bool isActive) override;

private:
    engine::Ref<engine::Slider> _progress;
    engine::Ref<engine::Text> _countText, _timerText;
};

}  // namespace Kestrova::Tillwick::Presentation
