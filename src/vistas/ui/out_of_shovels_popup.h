#pragma once

#include "ui/api/popup.h"
#include "vistas/ui/task_icon_view.h"

namespace Kestrova::Vistas {

// A task costs more shovels than the player has: it shows which one, and that he earns them in the next levels.
class OutOfShovelsPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(OutOfShovelsPopup, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completion) override;

private:
    void Close(const char* action);

    engine::Ref<engine::Node> levelText, levelsText;  // for one shovel, and for more
    engine::Ref<engine::Button> _closedButton, _playButton;
    engine::Ref<engine::Text> _taskName, _shovels;
    engine::Ref<VistasTaskOrChoiceIconView> _taskIcon;
};

}  // namespace Kestrova::Vistas
