/*
 * Keeps the progress bar, its text and the reward chest in step with the current location of the
 * active farm. UpdateView does the work: enabled runs it at once, and update repeats it when half
 * a second has passed. It also fills the tooltip that a click on the chest opens.
 */
#include "vistas/ui/location_progress_view.h"

#include <utility>

#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "rewards/api/location_reward.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/task_list.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(LocationProgressView) {
    FIELD(_progressBar);
    FIELD(_locationProgressText);
    FIELD(_view);
    FIELD(_locationRewardChest);
    FIELD(_chestButton);
    FIELD(_chestTooltip);
}

void LocationProgressView::created() {
    _chestButton->onClick.subscribe(life(), [this] { _chestTooltip->ShowTooltip(true); });
}

void LocationProgressView::update() {
    const double now = engine::Session::current().clock().realtime();
    if (now >= _nextUpdate) UpdateView();
}

void LocationProgressView::UpdateView() {
    constexpr double interval = 0.5;
    _nextUpdate = engine::Session::current().clock().realtime() + interval;
    auto* farm = Vistas::VistasSwitchController::ActiveFarm();
    const std::string location = farm ? Vistas::CurrentLocation(*farm) : "";
    _view->setActive(!location.empty());
    if (location.empty()) return;
    // The farm can't be null here, because without one the location is empty.
    const Primitives::IntProgress progress = farm->GetLocationProgress(location, true, true);
    _locationProgressText->setText(progress.ToString());
    _progressBar->setValue(progress.Normalized());
    // The reward is looked up only when the location differs from the last one shown, while bar
    // and text follow each run.
    if (std::exchange(_location, location) == location) return;
    auto* rewards = AM::Find<ILocationRewardFeature>();
    const auto reward = rewards ? rewards->TryGetRewardBundle(location) : std::nullopt;
    _locationRewardChest->setActive(reward.has_value());
    if (reward) _chestTooltip->SetSkuBundle(*reward);
}

}  // namespace Kestrova::Tillwick
