/*
 * Declares the views and windows for a tournament between teams. Two row classes, one for a team
 * and one for a teammate, implement the same interface, IStickyScrollItem, so one scroller
 * template serves both lists. The main window holds a scroller of either kind, the tabs to switch
 * between them, and separate rows for the player's own team and for himself. Winning and losing
 * have windows of their own. Each of the three windows takes its own type of data, which reaches
 * it through OnShowing.
 */
#pragma once

#include <functional>

#include "engine/ui/toggle.h"
#include "teams/api/team_icon_view.h"
#include "tournaments/screens/main_popup.h"
#include "tournaments/screens/teams_actions.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

// A team's place.
class TeamsTournamentRankingItemView final : public engine::Component, public IStickyScrollItem {
    // The macro names the engine's base class; IStickyScrollItem is a plain C++ base beside it and
    // isn't mentioned here.
    ENGINE_TYPE(TeamsTournamentRankingItemView, engine::Component)

public:
    // `chestUrl` is the address of a picture for prizes of more than one item; it may be empty.
    void Setup(const TeamsTournaments::TournamentTeam& team, bool isOwn,
               const engine::AssetPtr<engine::Sprite>& rankPicture, const std::string& chestUrl);
    void ShowTopState(bool isTop);

    // Gives back the stored place, which is 0 as long as nothing has set it.
    int Rank() const override { return _rank; }
    void SetRankText(int rank) override;
    void SetContainerActive(bool state) override;

    // Both callbacks are empty until the owner of the row sets them. Calling an empty
    // std::function throws std::bad_function_call, so a call needs a check first.
    std::function<void(engine::Node&)> ChestPressed;  // with the chest
    std::function<void()> InfoPressed;

    void created() override;

private:
    engine::Ref<engine::Node> _container, _ownBackground, _topBackground, _topFiveText;
    engine::Ref<TeamIconView> _teamIcon;
    engine::Ref<engine::Image> _starRankIcon;
    engine::Ref<engine::TextGraphic> _teamName;
    engine::Ref<engine::Text> _starRank, _score;
    engine::Ref<TillwickShared::UI::UISkuItem> _reward;  // of a single item
    // The counterpart of `_reward`, for a prize of several items: its picture comes from an
    // address and not as a ready sprite.
    engine::Ref<ImageLoader> _chest;
    engine::Ref<engine::Button> _chestButton, _infoButton;
    int _rank = 0;
};

// A teammate's place, by what he has won for the team.
class TeamsTournamentTeammateItemView final : public engine::Component, public IStickyScrollItem {
    ENGINE_TYPE(TeamsTournamentTeammateItemView, engine::Component)

public:
    void Setup(const TeamsTournaments::TournamentTeammate& teammate, bool isPlayer,
               const engine::AssetPtr<engine::Sprite>& rankPicture);
    // Nothing is checked here, so `_picture` has to be set before the first call.
    PlayerPicture& Picture() { return *_picture; }

    int Rank() const override { return _rank; }
    void SetRankText(int rank) override;
    void SetContainerActive(bool state) override;

private:
    engine::Ref<engine::Node> _container, _ownBackground;
    engine::Ref<PlayerPicture> _picture;
    engine::Ref<engine::Image> _starRankIcon;
    engine::Ref<engine::TextGraphic> _playerName;
    engine::Ref<engine::Text> _starRank, _score;
    int _rank = 0;
};

// The C++ base is the template with its row type filled in, but the macro names StickyScrollerBase
// as the parent. The teammates' scroller below follows the same pattern, and a third list would
// need a class like these.
class TeamsTournamentRankingScroller final : public StickyScroller<TeamsTournamentRankingItemView> {
    ENGINE_TYPE(TeamsTournamentRankingScroller, StickyScrollerBase)
};
class TeamsTournamentTeammateScroller final : public StickyScroller<TeamsTournamentTeammateItemView> {
    ENGINE_TYPE(TeamsTournamentTeammateScroller, StickyScrollerBase)
};

// The standings of the teams, and what each teammate has won. When the tournament is over, the reward is collected here.
class TeamsTournamentPopup final : public Marrowtap::GenericPopup<TeamsTournamentPopupInData>,
                                   public IUserProfileTutorialPopup {
    ENGINE_TYPE(TeamsTournamentPopup, Marrowtap::APopup)

public:
    IUserProfileTutorialItem* GetTutorialItem(bool isPlayer) override;
    void OnHideButton() override;
    void created() override;

protected:
    void OnShowing(const TeamsTournamentPopupInData* data, engine::Completion<> completionAware) override;

private:
    void SetupButton(bool canCollect);
    void ShowTab();
    void BuildRanking();
    void BuildTeammates();
    void FillTeam(int index, TeamsTournamentRankingItemView& row);
    void FillTeammate(int index, TeamsTournamentTeammateItemView& row);
    bool CanCollect() const;
    void OnContinueClick();
    // This and Refresh are static and take the window as a parameter. A coroutine copies its
    // parameters into its frame, so the Ref is still there after a wait, where a member coroutine
    // would have kept no more than the bare `this`.
    static engine::Task<void> Collect(engine::Ref<TeamsTournamentPopup> self);
    static engine::Task<void> Refresh(engine::Ref<TeamsTournamentPopup> self);

    engine::Ref<engine::Toggle> _rankingTab, _teammatesTab;
    engine::Ref<engine::RectTransform> _listArea;
    engine::Ref<engine::Node> _rankingArea, _teammatesArea;
    // Two distances for the bottom of the list. The one for the time when the button is shown is
    // 166 larger (190 - 24).
    float _listBottom = 24, _listBottomWithButton = 190;
    engine::Ref<TeamsTournamentRankingScroller> _ranking;
    // Of the same class as the rows in `_ranking` but held apart from them, so a change to the row
    // class shows in both places. `_ownRow` stands in the same relation to `_teammates`.
    engine::Ref<TeamsTournamentRankingItemView> _ownTeam;
    engine::Ref<TeamsTournamentTeammateScroller> _teammates;
    engine::Ref<TeamsTournamentTeammateItemView> _ownRow;
    engine::Ref<engine::Button> _continueButton, _refreshButton, _infoButton;
    engine::Ref<engine::Text> _continueButtonText;
    engine::Ref<engine::Node> _locker;
    engine::Ref<ImageLoader> _headerImage;
    engine::Ref<TeamsTournamentTimerController> _timer;
    engine::Ref<TournamentsLoadingPopup> _loadingPopup;
    engine::Ref<GenericPrizeTooltip> _prizeBundleHint;
    engine::Ref<TournamentSkinView> _skinView;
    engine::Ref<TournamentsInfoPopup> _infoPopup, _topInfoPopup;
    TournamentRankPictures _rankIcons;

    TeamTournamentPtr _tournament;
    int _previousTeamRank = 0, _previousPlayerRank = 0;
    // The lists have a flag each, so one can be built while the other isn't yet.
    bool _isRankingBuilt = false, _areTeammatesBuilt = false, _isCollecting = false;
};

// The team's place was good enough for a prize. The button works when the window has arrived.
class TeamsTournamentWinPopup final : public Marrowtap::GenericPopup<TeamsTournamentWinPopupInData> {
    ENGINE_TYPE(TeamsTournamentWinPopup, Marrowtap::APopup)

protected:
    void OnShowing(const TeamsTournamentWinPopupInData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Text> _description;
    // For the first three places, and for all others.
    std::vector<engine::Ref<engine::Node>> _rankItems;
    // A vector of its own: the class doesn't tie its length to that of `_rankItems`, so an index
    // that fits one says nothing about the other.
    std::vector<engine::Ref<engine::Text>> _rankTexts;
};

// It wasn't, or the player has won nothing for his team.
class TeamsTournamentLosePopup final : public Marrowtap::GenericPopup<TeamsTournamentLosePopupInData> {
    ENGINE_TYPE(TeamsTournamentLosePopup, Marrowtap::APopup)

protected:
    void OnShowing(const TeamsTournamentLosePopupInData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Image> _rankIcon;
    engine::Ref<engine::Text> _rankText;
    TournamentRankPictures _rankIcons;
};

}  // namespace Kestrova::Tillwick::Presentation
