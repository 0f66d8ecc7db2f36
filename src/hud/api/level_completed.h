#pragma once

#include <functional>
#include <memory>

#include "engine/base/enum.h"
#include "hud/api/level_screen.h"
#include "ui/api/popup.h"

namespace Kestrova::Vistas {
struct TaskInfo;
}

namespace Kestrova::Tillwick::Presentation {

// What the player wants to do after a won level.
struct LevelCompletedPopupOutData : PopupData {
    ENGINE_MEMBER_ENUM(PlayNextActionType, int, None, GotoNextLevel, GotoLobby, RunTask,
                       RunTaskForVideoReward)
    PlayNextActionType PlayNextAction = PlayNextActionType::None;
    std::shared_ptr<Vistas::TaskInfo> PlayNextTask;  // for the last two
};

// The farm's next tasks in the window after a won level.
class IEndLevelTasks {
public:
    using NextAction = LevelCompletedPopupOutData::PlayNextActionType;
    using Choice = std::function<void(NextAction, std::shared_ptr<Vistas::TaskInfo>)>;

    virtual ~IEndLevelTasks() = default;
    virtual void ResetState() = 0;
    // False when there are none to offer.
    virtual bool Show(Choice chosen) = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
