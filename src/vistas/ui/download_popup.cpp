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
    _targetProgress = data ? std::clamp(data->StartProgress, 0.0f, 1.0f) : 0;
    _downloadProgressBar->setValue(_targetProgress);
}

void DownloadMissingContentPopup::Report(float progress) {
    _targetProgress = std::max(_targetProgress, std::min(progress, 1.0f));
}

void DownloadMissingContentPopup::update() {
    GenericPopup::update();
    constexpr float sharePerSecond = 6;
    const float step = std::min(1.0f, sharePerSecond * engine::Session::current().clock().deltaTime());
    const float value = _downloadProgressBar->value();
    _downloadProgressBar->setValue(value + (_targetProgress - value) * step);
}

}  // namespace Kestrova::Vistas
