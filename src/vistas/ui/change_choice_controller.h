#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/slider.h"
#include "vistas/api/farm_records.h"

namespace Kestrova::Vistas {

class ChangeChoiceCustomTaskHandler;

// Lets the player choose another look for a thing that is restored: he holds his finger on it until a bar is full. The
// present look costs nothing then.
class ChangeChoiceController final : public engine::Component {
    ENGINE_TYPE(ChangeChoiceController, engine::Component)

public:
    // A choice is under way: what else could be tapped waits.
    bool RechoicesBlokerActive() const { return _rechoicesBlockerActive; }
    // For the tutorial that shows how it is done.
    bool ForceEnableRechoice = false;
    // The player is done with it.
    void SetCompleted();

    void created() override;

private:
    bool IsOtherWorkUnderWay() const;
    void Begin();
    void Press(std::string task, engine::Ref<ChangeChoiceCustomTaskHandler> custom);
    engine::Routine Hold(std::string task, engine::Ref<ChangeChoiceCustomTaskHandler> custom);
    bool IsLetGo(engine::Vec2 cameraStart) const;
    void Cancel();
    void SetProgress(float progress);
    void ChangeChoice(const std::string& task);
    void ChangeCustomChoice(ChangeChoiceCustomTaskHandler& custom);
    void Open(TaskInfoPtr task, ChoiceSelectionMode mode, bool hasNoTask);

    engine::Ref<engine::Slider> _slider;
    engine::RoutineHandle _press;
    std::string _fadedLocation;
    bool _rechoicesBlockerActive = false;
};

}  // namespace Kestrova::Vistas
