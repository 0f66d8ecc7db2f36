#pragma once

#include <functional>
#include <memory>

#include "engine/base/enum.h"
#include "hud/api/level_screen.h"
#include "player/api/sku_bundle.h"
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

// Shows what a won level has brought, with the brilliance points. The player has all of it already; a subscription
// multiplies it before his eyes. `from` is where it lies, the middle of the screen when there is none.
void ShowLevelReward(SkuBundle reward, const Tracking::FunnelPtr& funnel, engine::Node* from = nullptr);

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

// Banners and offers in the same window.
class IEndLevelPromotions {
public:
    virtual ~IEndLevelPromotions() = default;
    // Some have their turn, also while their pictures are still on their way.
    virtual bool HasAny() const = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
