#pragma once

#include <string>
#include <vector>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "teams/api/team_icon_view.h"
#include "teams/api/teams_feature.h"
#include "ui/toolkit/sticky_scroller.h"

namespace Kestrova::Tillwick::Presentation {

// A team that can be joined. Its button leads to the team's card, or takes back a request that waits there.
class TeamTabItemController final : public engine::Component {
    ENGINE_TYPE(TeamTabItemController, engine::Component)

public:
    void SetupItemData(Teams::TeamPtr team);
    // Draws the eye to the button.
    void SetTutorialState(bool state);
    void created() override;

private:
    void UpdateJoinState();
    void OnJoinClicked();
    engine::Task<void> CancelJoinRequestAsync();

    engine::Ref<TeamIconView> _teamIconView;
    engine::Ref<engine::TextGraphic> _teamName;
    engine::Ref<engine::Text> _membersCount, _levelRequiredText;
    engine::Ref<engine::Node> _levelRequiredGo;
    engine::Ref<engine::Button> _joinButton, _cancelButton;
    Teams::TeamPtr _team;
    Teams::TeamJoinRequestPtr _currentJoinRequest;
    engine::Tween _pulse;
};

class TeamsScroll final : public SimpleUnlimitedScroll<TeamTabItemController> {
    ENGINE_TYPE(TeamsScroll, UnlimitedScrollBase)
};

// Teams below each other, or the word that there are none, or that nobody knows.
class TeamsListView final : public engine::Component {
    ENGINE_TYPE(TeamsListView, engine::Component)

public:
    engine::Event<> RetryClicked;

    void SetupData(std::vector<Teams::TeamPtr> teams);
    void ShowTeamsNotFound(bool state);
    void ShowFailure(bool state);
    void ShowLoading(bool state);
    void Clear();  // says nothing either
    void created() override;

private:
    engine::Ref<TeamsScroll> _scroll;
    engine::Ref<engine::Node> _teamsNotFoundMessage, _failure, _loading;
    engine::Ref<engine::Button> _retryButton;
    std::vector<Teams::TeamPtr> _teams;
};

}  // namespace Kestrova::Tillwick::Presentation
