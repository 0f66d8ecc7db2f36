/*
 * Tells the player which task he can't pay yet and offers to play on. OnShowing fills in the
 * active farm's unpaid task and wires both buttons to Close, which reports the choice and hands it
 * back as out-data. The in-data decide who starts the next level: the popup itself on the farm, or
 * whoever receives the out-data after a level.
 */
#include "vistas/ui/out_of_shovels_popup.h"

#include "core/api/analytics_event.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "player/api/player.h"
#include "ui/api/audio.h"
#include "ui/api/localized_text.h"
#include "ui/toolkit/ui_safe_tool.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Vistas {

using Tillwick::AM;
using Tillwick::Event;
using Tillwick::Presentation::UISafeTool::SetSceneNodeActive;

ENGINE_DESCRIBE(OutOfShovelsPopup) {
    FIELD(levelText);
    FIELD(levelsText);
    FIELD(_closedButton);
    FIELD(_playButton);
    FIELD(_taskName);
    FIELD(_taskIcon);
    FIELD(_shovels);
}

void OutOfShovelsPopup::OnShowing(const OutOfShovelsPopupInData* data, engine::Completion<> completion) {
    GenericPopup::OnShowing(data, std::move(completion));
    _closedButton->onClick.subscribe(whileShowing(), [this] { Close(false); });
    // Missing data count as being on the farm. The answer is captured by value now, so the handler
    // doesn't need Data() once Close has hidden the popup.
    _playButton->onClick.subscribe(whileShowing(),
                                   [this, isOnFarm = !data || !data->LevelCompletedPlacement] {
                                       Close(true);
                                       auto* farms = AM::Scene<VistasSwitchController>();
                                       if (isOnFarm && farms) farms->PlayGame();
                                   });
    Sound::Play(Sound::AudioIndex::negative_sound);
    const FarmController* farm = VistasSwitchController::ActiveFarm();
    const TaskInfoPtr task = farm ? farm->UnpaidTask() : nullptr;
    _taskIcon->node().setActive(task != nullptr);
    if (task) {
        SetLocalizedTextId(_taskName.get(), task->name, task->description);
        _taskIcon->SetIcon(task->icon);
        const auto held = Tillwick::AM::Get<Tillwick::Player>().Shovels();
        // Holding 2 shovels for a task that costs 5 gives "2/5".
        _shovels->setText(engine::formatShown("{0}/{1}", {held, TasksUtility::ShovelCost(task.get())}));
    }
    // A need of 3 shows levelsText; a need of 1, or no farm at all, shows levelText.
    const bool isPlural = farm && farm->ShovelsNeed() > 1;
    SetSceneNodeActive(levelText, !isPlural);
    SetSceneNodeActive(levelsText, isPlural);
}

void OutOfShovelsPopup::Close(bool playsOn) {
    // After a level, playing on is what the player does anyway.
    const bool isAfterLevel = Data() && Data()->LevelCompletedPlacement;
    // Declining is reported in both cases, playing on only when the popup was opened outside the
    // end of a level.
    if (!playsOn || !isAfterLevel) {
        Event("out_of_shovels_dialog_close").AddParameter("action", playsOn ? "play" : "declined").Send();
    }
    Hide(false, OutOfShovelsPopupOutData{playsOn});
}

}  // namespace Kestrova::Vistas
