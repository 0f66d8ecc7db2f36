#pragma once

#include <memory>

#include "level/word_game_result.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// What follows a won level. Some players see a celebration first. Then either the popup `level_complete` leads on, or the
// player comes back to the farm, where coins and shovels fly to their counters.
class EndLevelCelebrationPopupAction final : public Marrowtap::PopupAction {
public:
    using WordGameResult = TillwickShared::Game::WordGameResult;

    EndLevelCelebrationPopupAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                                   WordGameResult result);
    static void RegisterPlacements(PlacementCollection& placements);

    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    using SelfPtr = std::shared_ptr<EndLevelCelebrationPopupAction>;
    // `popupSkipped`: there was no celebration.
    static engine::Task<void> ScheduleNextActions(SelfPtr self, bool popupSkipped);
    SelfPtr Self() { return std::static_pointer_cast<EndLevelCelebrationPopupAction>(shared_from_this()); }
    void ScheduleLevelComplete(bool popupSkipped);
    void GoBackToFarm();

    const WordGameResult _result;
};

}  // namespace Kestrova::Tillwick
