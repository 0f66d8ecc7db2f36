#pragma once

#include <functional>

#include "core/api/primitives.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

// The button of a seasonal room's next task, with how much of the room is done.
class SeasonalRoomTaskButtonView final : public engine::Component {
    ENGINE_TYPE(SeasonalRoomTaskButtonView, engine::Component)

public:
    engine::Event<> TaskShovelsButtonClick;

    void UpdateProgress(Primitives::IntProgress progress);
    void SetParentActive(bool isActive);
    // Pictures that the configuration names; those without an address stay as they are.
    void AssignImages();

    void created() override;

private:
    engine::Ref<engine::Node> _parent;
    engine::Ref<engine::Button> _taskButton;
    engine::Ref<engine::Text> _progressText;
    engine::Ref<engine::Slider> _progressBar;
    engine::Ref<ImageLoader> _mainBGLoader, _taskOverlayLoader, _taskFrameLoader;
};

// That button over the farm, while the player is in a room. The room's controller decides what it shows.
class SeasonalRoomTaskButtonController final : public engine::Component {
    ENGINE_TYPE(SeasonalRoomTaskButtonController, engine::Component)

public:
    engine::Event<>& TaskShovelsButtonClick() { return _view->TaskShovelsButtonClick; }
    void UpdateProgress(Primitives::IntProgress progress) { _view->UpdateProgress(progress); }
    void SetParentActive(bool isActive) { _view->SetParentActive(isActive); }

    void created() override;
    void update() override;

private:
    engine::Ref<SeasonalRoomTaskButtonView> _view;
};

struct SeasonalRoomTaskPopupInData : PopupData {
    std::function<void()> Action;  // of the task button
    Primitives::IntProgress Progress;
};

// After a task: the next one, or a level for more shovels.
class SeasonalRoomTaskPopup final : public Marrowtap::GenericPopup<SeasonalRoomTaskPopupInData> {
    ENGINE_TYPE(SeasonalRoomTaskPopup, Marrowtap::APopup)

protected:
    void OnShowing(const SeasonalRoomTaskPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    engine::Ref<SeasonalRoomTaskButtonView> _taskButtonView;
    engine::Ref<engine::Button> _playButton;
    engine::Ref<engine::Text> _playButtonText;
};

class SeasonalRoomTaskPopupAction final : public Marrowtap::PopupAction {
public:
    SeasonalRoomTaskPopupAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                                SeasonalRoomTaskPopupInData inData)
        : PopupAction(Marrowtap::PopupID::seasonal_room_tasks_popup, std::move(inData), placement,
                      std::move(funnel)) {}
};

}  // namespace Kestrova::Tillwick::Presentation
