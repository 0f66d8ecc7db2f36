#pragma once

#include <string>
#include <vector>

#include "cloud/api/player_picture.h"
#include "teams/api/team_icon_view.h"
#include "teams/api/team_screens.h"
#include "ui/api/popup.h"
#include "ui/toolkit/sticky_scroller.h"

namespace Kestrova::Tillwick::Presentation {

// A team's card: what it is, who may join, and one button for what the player can do here.
class TeamInfoView final : public engine::Component {
    ENGINE_TYPE(TeamInfoView, engine::Component)

public:
    engine::Event<> ButtonClicked, EditButtonClicked;

    void SetData(const Teams::Team& team);
    // Nothing is known.
    void SetInvalidState();
    void SetEditButtonActive(bool on);
    void SetButtonActive(bool on);
    void SetButtonInteractable(bool state);
    void ShowTeamsNotFound(bool state);
    void ShowLoading(bool state);
    void created() override;

private:
    void SetActivityIndicator(int activity);

    engine::Ref<TeamIconView> _teamIconView;
    engine::Ref<engine::TextGraphic> _teamName, _description;
    engine::Ref<engine::Text> _membersCount, _teamScoreCount, _helpsCount, _requiredLevelCount,
        _activityIndicator, _joinType;
    engine::Ref<engine::Node> _loading, _noTeamMembers;
    engine::Ref<engine::Button> _mainButton, _editButton;
    engine::Color _activityHighColor{0, 1, 0, 1}, _activityMiddleColor{1, 0.92156863f, 0.015686275f, 1},
        _activityLowColor{1, 0, 0, 1};
};

// A member in a ranked list.
class TeamInfoItemView final : public engine::Component {
    ENGINE_TYPE(TeamInfoItemView, engine::Component)

public:
    // With his brilliance points in place of his level. The list is the one in which it stands.
    void SetView(const Teams::TeamMemberPtr& member, int rank, bool isBrilliance, engine::ScrollView* list);
    void SetRank(int rank);
    const std::string& UserId() const { return _userId; }
    PlayerPicture* Picture() const { return _picture.get(); }

private:
    engine::Ref<engine::Text> _rankNumber, _levelCount, _helpCount;
    engine::Ref<engine::TextGraphic> _nameText;
    engine::Ref<engine::Image> _rankImage, _frameImage;
    engine::Ref<PlayerPicture> _picture;
    engine::AssetPtr<engine::Sprite> _goldRankSprite, _silverRankSprite, _bronzeRankSprite, _normalRankSprite;
    engine::Color _itsMainColor, _itsNotmainColor;
    engine::Ref<engine::Node> _levelTextGo, _owlIconGo;
    std::string _userId;
};

class TeamInfoMembersScroll final : public SimpleUnlimitedScroll<TeamInfoItemView> {
    ENGINE_TYPE(TeamInfoMembersScroll, UnlimitedScrollBase)
};

// Whether members are ranked by their brilliance points.
bool IsBrillianceRanked();
// By which he is ranked: brilliance points, or levels won.
std::int64_t RankedScoreOf(const Teams::TeamMember& member, bool isBrilliance);

// Any team: who has none joins it here, and who has one leaves it for this one.
class TeamInfoPopup final : public Marrowtap::GenericPopup<TeamInfoPopupInData> {
    ENGINE_TYPE(TeamInfoPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const TeamInfoPopupInData* data, engine::Completion<> completionAware) override;

private:
    engine::Task<void> GetTeamInfoAsync();
    engine::Task<void> JoinAsync();

    engine::Ref<TeamInfoView> _teamInfoPopupView;
    engine::Ref<TeamInfoMembersScroll> _scroll;
    Teams::TeamPtr _team;
    std::vector<Teams::TeamMemberPtr> _members;
};

// The player's own team.
class MyTeamInfoPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(MyTeamInfoPopup, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Task<void> LeaveTeamAsync();
    void OnEditButtonClicked();

    engine::Ref<TeamInfoView> _teamInfoPopupView;
};

}  // namespace Kestrova::Tillwick::Presentation
