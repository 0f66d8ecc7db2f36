#pragma once

#include "engine/ui/slider.h"
#include "ui/api/popup.h"

namespace Kestrova::Vistas {

struct DownloadMissingContentPopupInData {
    float StartProgress = 0;  // from 0 to 1
};

// How far the location is that the player waits for. Whoever loads it closes the pop-up.
class DownloadMissingContentPopup final : public Marrowtap::GenericPopup<DownloadMissingContentPopupInData> {
    ENGINE_TYPE(DownloadMissingContentPopup, Marrowtap::APopup)

public:
    // The bar follows smoothly, never goes back, and creeps on by itself while nothing is heard. Its last part belongs to what
    // follows the download.
    void Report(float progress);

    void update() override;

protected:
    void OnShowing(const DownloadMissingContentPopupInData* data, engine::Completion<> completion) override;

private:
    engine::Ref<engine::Slider> _downloadProgressBar;
    float _targetProgress = 0, _seconds = 0;
};

}  // namespace Kestrova::Vistas
