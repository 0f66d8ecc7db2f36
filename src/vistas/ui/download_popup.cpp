#include "vistas/ui/download_popup.h"

#include <algorithm>

#include "engine/base/type_builder.h"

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
    _targetProgress = std::max(_targetProgress, std::min(progress, 1.0f));
}

void DownloadMissingContentPopup::update() {
    GenericPopup::update();
    constexpr float sharePerSecond = 2, secondsForAll = 60, most = 0.8f;
    const float elapsed = engine::Session::current().clock().deltaTime();
    _seconds += elapsed;
    const float goal = std::min(std::max(_targetProgress, _seconds / secondsForAll), most);
    const float value = _downloadProgressBar->value();
    if (goal > value) _downloadProgressBar->setValue(value + (goal - value) * std::min(1.0f, sharePerSecond * elapsed));
}

}  // namespace Kestrova::Vistas
