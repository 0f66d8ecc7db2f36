#pragma once

#include "engine/draw/text.h"
#include "engine/ui/button.h"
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

// On the way to a farm that isn't all there: how far its rest is on the device. Then the player lets it be set up.
class Content_Download_Popup final : public Marrowtap::GenericPopup<DownloadMissingContentPopupInData> {
    ENGINE_TYPE(Content_Download_Popup, Marrowtap::APopup)

public:
    // From 0 to 1; never goes back.
    void SetProgress(float progress);
    void SetContentReady();

protected:
    void OnShowing(const DownloadMissingContentPopupInData* data, engine::Completion<> completion) override;

private:
    void InstantiateFarm();

    engine::Ref<engine::Slider> _progressSlider;
    engine::Ref<engine::Text> _progressText, _titleText, _bodyText;
    engine::Ref<engine::Button> _instantiateFarmButton;
    bool _isContentReady = false;
    float _progress = 0;
};

}  // namespace Kestrova::Vistas
