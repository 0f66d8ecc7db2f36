#pragma once

#include "ui/api/popup.h"
#include "vistas/ui/task_icon_view.h"

namespace Kestrova::Vistas {

struct OutOfShovelsPopupInData {
    bool LevelCompletedPlacement = false;  // the popup only says that the player wants to play on
};

struct OutOfShovelsPopupOutData {
    bool PlayNextLevelSelected = false;
};

// A task costs more shovels than the player has: it shows which one, and that he earns them in the next levels.
class OutOfShovelsPopup final
    : public Marrowtap::GenericPopup<OutOfShovelsPopupInData, OutOfShovelsPopupOutData> {
    ENGINE_TYPE(OutOfShovelsPopup, Marrowtap::APopup)

protected:
    void OnShowing(const OutOfShovelsPopupInData* data, engine::Completion<> completion) override;

private:
    void Close(bool playsOn);

    engine::Ref<engine::Node> levelText, levelsText;  // for one shovel, and for more
    engine::Ref<engine::Button> _closedButton, _playButton;
    engine::Ref<engine::Text> _taskName, _shovels;
    engine::Ref<VistasTaskOrChoiceIconView> _taskIcon;
};

}  // namespace Kestrova::Vistas
