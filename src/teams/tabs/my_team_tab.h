/*
 * Declares the tab's parts from the inside out: the admin panel of a row, the row, the scrolling
 * list of rows, the header and the controller above them. Events lead upwards from panel to
 * controller, while data comes down through setters. Ranks are counted from 1 and follow the
 * sorted order of the list's members.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "teams/info/team_info.h"
#include "teams/tabs/teams_tab_controller.h"

// The player's team: who is in it, best first.

namespace Kestrova::Tillwick::Presentation {

// What an admin can do with a member. A tap on the row opens it.
class TeamUserItemAdminView final : public engine::Component {
    ENGINE_TYPE(TeamUserItemAdminView, engine::Component)

public:
    engine::Event<const std::string&> KickClicked, Shown;  // id of the member

    const std::string& MemberId() const { return _memberId; }
    // Must run before the panel can be used: until then the admin functions are off and taps do
    // nothing.
    void SetData(const std::string& memberId, bool isAdminFuncEnabled);
    void Show();
    void Hide();
    void created() override;

private:
    void SetPanelActive(bool isOn);

    engine::Ref<engine::Node> _panel, _figures;  // it lies where the member's figures are
    engine::Ref<engine::Button> _kickButton, _tapButton;
    std::string _memberId;
    bool _isAdminFuncEnabled = false;
};

// One row of the list, also used for the player's sticky row. It joins the member's figures with
// the admin panel, and AdminPanel() may be null.
class TeamUserItemView final : public engine::Component, public IStickyScrollItem {
    ENGINE_TYPE(TeamUserItemView, engine::Component)

public:
    void SetData(const Teams::TeamMemberPtr& member, int rank, engine::ScrollView* list);
    int Rank() const override { return _rank; }
    void SetRankText(int rank) override;
    void SetContainerActive(bool state) override;
    TeamInfoItemView* MemberView() const { return _memberView.get(); }
    TeamUserItemAdminView* AdminPanel() const { return _adminView.get(); }

private:
    engine::Ref<engine::Node> _container;
    engine::Ref<TeamInfoItemView> _memberView;
    engine::Ref<TeamUserItemAdminView> _adminView;
    // Rank 1 is the best; 0 means that the row hasn't been filled yet.
    int _rank = 0;
};

class MyTeamTabMembersScrollView final : public StickyScroller<TeamUserItemView>,
                                         public IUserProfileTutorialPopup {
    ENGINE_TYPE(MyTeamTabMembersScrollView, StickyScrollerBase)

public:
    engine::Event<const std::string&> KickMemberClicked;

    // Shown with the next frame, however often it is called before.
    void UpdateMembers(std::vector<Teams::TeamMemberPtr> members) { _pendingUpdate = std::move(members); }
    void ClearMembers();
    void HideAnyAdminPanel(const std::string& exceptMemberId = {});
    IUserProfileTutorialItem* GetTutorialItem(bool isPlayer) override;
    void created() override;
    void update() override;

private:
    void BindMember(int index, TeamUserItemView& row);

    engine::Ref<TeamUserItemView> _playerStickyView;
    // Sorted by update(), so the member of rank n stands at index n - 1.
    std::vector<Teams::TeamMemberPtr> _members;
    // Empty when nothing waits, which differs from a waiting list without members.
    std::optional<std::vector<Teams::TeamMemberPtr>> _pendingUpdate;
    bool _isPlayerAdmin = false;
    // The player's rank as of the last update that contained him, or -1 before the first.
    int _previousPlayerRank = -1;
};

class MyTeamHeaderTabView final : public engine::Component {
    ENGINE_TYPE(MyTeamHeaderTabView, engine::Component)

public:
    engine::Event<> TeamInfoClicked;

    // None without a team.
    void SetTeam(const Teams::Team* team);
    void created() override;

private:
    engine::Ref<TeamIconView> _teamIconView;
    engine::Ref<engine::Button> _teamInfoButton;
    engine::Ref<engine::TextGraphic> _teamName;
    engine::Ref<engine::Text> _onlineCounter;
};

class TeamsMyTeamTabController final
    : public TeamsTabControllerOf<MyTeamHeaderTabView, MyTeamTabMembersScrollView, engine::Component> {
    ENGINE_TYPE(TeamsMyTeamTabController, TeamsTabController)

public:
    void Initialize() override;
    void created() override;

private:
    // Reads the team afresh on each call, so callers needn't pass on what has changed.
    void UpdateState();
    engine::Task<void> KickAsync(std::string memberId);
};

}  // namespace Kestrova::Tillwick::Presentation
