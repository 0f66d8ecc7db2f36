/*
 * Two windows that show how far a download is, neither of which lets a later report move it back.
 * The first only collects reports and lets update glide the bar towards them, helped along by the
 * time that passes. The second shows each report at once and, after SetContentReady, offers the
 * button that sets up the farm.
 */
#include "vistas/ui/download_popup.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "ui/api/localized_text.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/loading/missing_content.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(DownloadMissingContentPopup) {
    FIELD(_downloadProgressBar);
}

void DownloadMissingContentPopup::OnShowing(const DownloadMissingContentPopupInData* data,
                                            engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    _seconds = 0;
    _targetProgress = data ? std::clamp(data->StartProgress, 0.0f, 1.0f) : 0;
    _downloadProgressBar->setValue(_targetProgress);
}

void DownloadMissingContentPopup::Report(float progress) {
    // Keeps the highest report so far, at most 1: after 0.5, a report of 0.3 changes nothing.
    _targetProgress = std::max(_targetProgress, std::min(progress, 1.0f));
}

void DownloadMissingContentPopup::update() {
    GenericPopup::update();
    constexpr float sharePerSecond = 2, secondsForAll = 60, most = 0.8f;
    const float elapsed = engine::Session::current().clock().deltaTime();
    _seconds += elapsed;
    // Time alone raises the goal by a sixtieth per second: after 30 seconds with only 0.2
    // reported, it is 0.5. The cap of 0.8 holds for reports too, so even a report of 1 doesn't
    // fill the bar.
    const float goal = std::min(std::max(_targetProgress, _seconds / secondsForAll), most);
    const float value = _downloadProgressBar->value();
    // Closes a share of the gap: in a frame of 0.05 seconds, a bar at 0.2 with a goal of 0.6 moves
    // by 0.04. The inner limit of 1 keeps a long frame from overshooting.
    if (goal > value)
        _downloadProgressBar->setValue(value + (goal - value) * std::min(1.0f, sharePerSecond * elapsed));
}

// On the way to a farm

ENGINE_DESCRIBE(Content_Download_Popup) {
    FIELD(_progressSlider);
    FIELD(_progressText);
    FIELD(_titleText);
    FIELD(_bodyText);
    FIELD(_instantiateFarmButton);
}

void Content_Download_Popup::OnShowing(const DownloadMissingContentPopupInData* data,
                                       engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    SetLocalizedTextId(_titleText.get(), "download.title", "One moment");
    SetLocalizedTextId(_bodyText.get(), "download.text", "The next part of your farm is being loaded.");
    _isContentReady = false;
    // Lies below the range, so that a start of 0 still counts as a change and SetProgress draws
    // it.
    _progress = -1;
    SetProgress(data ? data->StartProgress : 0);
    _progressSlider->node().setActive(true);
    _instantiateFarmButton->node().setActive(false);
    _instantiateFarmButton->onClick.subscribe(whileShowing(), [this] { InstantiateFarm(); });
}

void Content_Download_Popup::SetProgress(float progress) {
    progress = std::clamp(progress, std::max(_progress, 0.0f), 1.0f);
    if (progress == _progress) return;
    _progress = progress;
    _progressSlider->setValue(progress * 100);
    _progressText->setText(engine::formatShown("{0:0}", {progress * 100}));
}

void Content_Download_Popup::SetContentReady() {
    // A second call does nothing; otherwise it would bring back the button that InstantiateFarm
    // has hidden.
    if (std::exchange(_isContentReady, true)) return;
    SetProgress(1);
    SetLocalizedTextId(_titleText.get(), "content_download_popup.ready", "Your farm is ready");
    _bodyText->setText("");
    _instantiateFarmButton->node().setActive(true);
}

void Content_Download_Popup::InstantiateFarm() {
    _instantiateFarmButton->node().setActive(false);
    _progressSlider->node().setActive(false);
    SetLocalizedTextId(_titleText.get(), "content_download_popup.almost_there", "You're almost there!");
    SetLocalizedTextId(_bodyText.get(), "content_download_popup.please_wait",
                       "Please wait while your farm is being set up...");
    if (auto* farms = Tillwick::AM::Scene<VistasSwitchController>())
        LoadMissingContentController::SetUpPreparedFarm(farms->node().get<LoadMissingContentController>())
            .forget();
}

}  // namespace Kestrova::Vistas
