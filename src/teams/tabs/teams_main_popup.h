#pragma once

#include <vector>

#include "engine/ui/toggle.h"
#include "teams/api/team_screens.h"
#include "teams/tabs/teams_tab_controller.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// The window around teams. Which pages it has depends on whether the player has a team. His first visit, and one on which he
// has to join a team, has only one, and no way out but to join or to go back.
class TeamsMainPopup final : public Marrowtap::GenericPopup<TeamsMainPopupInData> {
    ENGINE_TYPE(TeamsMainPopup, Marrowtap::APopup)

public:
    ENGINE_MEMBER_ENUM(FoldoutTab, int, Join, Create, Chat, MyTeam, Search)
    static constexpr const char* TutorialName = "teams_lobby_button_tutorial";
    // Above 0 while the player is expected to join a team.
    static constexpr const char* JoinAttempts = "teams_join_attempt_count";

    void created() override;

protected:
    void OnShowing(const TeamsMainPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void UpdateTabsBasedOnTeamStatus();
    void UpdateMainView();
    void CheckWasKicked();
    void OnFeatureChanged();

    std::vector<engine::Ref<engine::Toggle>> _tabs;  // in the order of FoldoutTab, as the next ones
    std::vector<engine::Ref<TeamsTabController>> _tabController;
    engine::Tween _pulse;
    FoldoutTab _currentTab = FoldoutTab::Join;
    bool _hasTeam = false, _forceJoin = false, _tutorJoinViewShown = false;
};

}  // namespace Kestrova::Tillwick::Presentation
