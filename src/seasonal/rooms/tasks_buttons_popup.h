#pragma once

#include <string>
#include <utility>
#include <vector>

#include "core/api/primitives.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "seasonal/rooms/seasonal_room_tasks.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "vistas/ui/task_icon_view.h"

namespace Kestrova::Tillwick {
class PlacementCollection;
}

namespace Kestrova::Vistas {

// On the root of a room's location: where the buttons of its tasks hang. The nodes below it are named after the tasks.
class TaskButtonsLocations final : public engine::Component {
    ENGINE_TYPE(TaskButtonsLocations, engine::Component)

public:
    const engine::Node* TryGetTaskButtonPosition(const std::string& task) const { return node().find(task); }
};

}  // namespace Kestrova::Vistas

namespace Kestrova::Tillwick::Presentation {

// A task at its place in the room, with its price.
class TaskButton final : public engine::Component {
    ENGINE_TYPE(TaskButton, engine::Component)

public:
    engine::Event<Vistas::TaskInfoPtr> RunTaskButtonClicked;
    void Init(Vistas::TaskInfoPtr task, int cost);
    void SetGlow(bool on);
    void SetTutorialTooltipActive(bool on) { _tutorialTooltip->setActive(on); }
    // With what it says.
    float Width() const;

private:
    engine::AssetPtr<engine::Material> _glowMaterial;
    engine::Ref<engine::Node> _tutorialTooltip;
    engine::Ref<engine::Button> _runTaskButton;
    engine::Ref<engine::Text> _taskCostText;
    engine::Ref<Vistas::VistasTaskOrChoiceIconView> _icon;
};

struct TasksButtonsPopupInData : PopupData {
    Primitives::IntProgress Progress;
};
struct TasksButtonsPopupOutData {
    bool TaskStarted = false;
};

// In rooms that offer several tasks at once, each has a button where it is to be done.
class TasksButtonsPopup final
    : public Marrowtap::GenericPopup<TasksButtonsPopupInData, TasksButtonsPopupOutData> {
    ENGINE_TYPE(TasksButtonsPopup, Marrowtap::APopup)

public:
    void OnHideButton() override { Leave(false); }
    void update() override;

protected:
    void OnShowing(const TasksButtonsPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void PlaceButtons();
    // The very first task of a farm: it alone can be touched.
    static void Teach(TaskButton& button);
    void Run(const Vistas::TaskInfoPtr& task);
    void Leave(bool taskStarted) {
        if (IsShowing()) Hide(false, TasksButtonsPopupOutData{taskStarted});
    }

    engine::Ref<TaskButton> _taskButtonPrefab;
    engine::Ref<engine::Node> _taskButtonsContainerRect;
    engine::Ref<engine::Image> _tutorialBlackOut;  // over all but the task that the player is to begin with
    engine::Ref<SeasonalRoomTaskButtonView> _taskButtonView;
    engine::Ref<engine::Button> _playButton;
    engine::Ref<engine::Text> _playButtonText;
    std::vector<std::pair<engine::Ref<TaskButton>, engine::Ref<const engine::Node>>>
        _buttons;  // and their places
};

class TasksButtonsPopupAction final : public Marrowtap::PopupAction {
public:
    TasksButtonsPopupAction(TasksButtonsPopupInData inData, const Tillwick::Placement* placement,
                            Tracking::FunnelPtr funnel)
        : PopupAction(Marrowtap::PopupID::tasks_buttons_popup, std::move(inData), placement,
                      std::move(funnel)) {}
    static void RegisterPlacements(PlacementCollection& placements);
    static bool IsTaskAvailable();
    // At once, as when the player asks for it.
    static void Open();
};

}  // namespace Kestrova::Tillwick::Presentation
