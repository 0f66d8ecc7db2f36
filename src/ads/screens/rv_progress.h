#pragma once

#include "ads/policy/rv_progress_bar_feature.h"
#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "features/api/feature_controller.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick {

// The day's goal of videos: a bar that runs from what the player has seen of it to where he is now.
class RvProgressBarView final : public engine::Component {
    ENGINE_TYPE(RvProgressBarView, engine::Component)

public:
    engine::Event<> WatchButtonPressed;

    // `ended` is called when the bar has arrived.
    void Show(const RvProgressBarCampaign& campaign, int from, int to, std::function<void()> ended);
    bool IsRunning() const { return _run.isActive(); }
    void SetVisible(bool isVisible) { node().setActive(isVisible); }
    // None hides the button; above zero it waits.
    void SetWatchButton(std::optional<engine::TimeSpan> waitsFor);
    void created() override;

private:
    void SetValue(float value, int goal);
    // In place of the numbers it says that the goal is reached.
    void SetComplete(bool isComplete);

    engine::Ref<TillwickShared::UI::GenericUISkuItem> _reward;
    engine::Ref<engine::Text> _rvHeaderText, _barText, _watchButtonTimerText;
    engine::Ref<engine::Node> _barTextCompleted, _watchButtonText;
    engine::Ref<engine::Slider> _progress;
    engine::Ref<engine::Button> _watchButton;
    engine::Tween _run;
};

// In the window before a level, with a button to watch one more.
class RvProgressBarController final : public FeatureController<RvProgressBarFeature, RvProgressBarView> {
    ENGINE_TYPE(RvProgressBarController, engine::Component)

public:
    void created() override;

protected:
    void UpdateState() override;

private:
    void Watch();
};

// Comes down for a moment after a video that counts.
class RvProgressNotificationView final : public Marrowtap::GenericPopup<Presentation::PopupData> {
    ENGINE_TYPE(RvProgressNotificationView, Marrowtap::APopup)

protected:
    void OnShowing(const Presentation::PopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<RvProgressBarView> _view;
    engine::Tween _close;
};

class RvProgressBarAction final : public Marrowtap::PopupAction {
public:
    explicit RvProgressBarAction(Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::rv_progress_bar_notification, Presentation::PopupData{}, nullptr,
                      std::move(funnel)) {}
};

}  // namespace Kestrova::Tillwick
