#pragma once

#include <map>
#include <string>
#include <vector>

#include "cloud/api/player_picture.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/toggle.h"
#include "tournaments/api/leaderboard.h"
#include "tournaments/api/tournament_views.h"
#include "ui/api/popup.h"
#include "ui/toolkit/sticky_scroller.h"

namespace Kestrova::Tillwick::Presentation {

// A place of the board.
class LeaderboardItemView final : public engine::Component, public IStickyScrollItem {
    ENGINE_TYPE(LeaderboardItemView, engine::Component)

public:
    // The small picture of the points was tapped: where, and how many there are.
    engine::Event<engine::Node&, int> TooltipClicked;

    // Places below the limit have no sign for their rank.
    void Setup(const Leaderboard::LeaderboardMember& member, int rankLimit,
               engine::AssetPtr<engine::Sprite> rankIcon, bool isBrilliance);
    int Rank() const override { return _rank; }
    void SetRankText(int rank) override;
    void SetContainerActive(bool state) override;
    PlayerPicture& Picture() const { return *_picture; }
    void created() override;

private:
    engine::Ref<engine::Node> _container, _levelGo, _brillianceGo;
    engine::Ref<engine::Image> _starRankIcon;
    engine::Ref<PlayerPicture> _picture;
    engine::Ref<engine::Text> _starRankText, _plainRankText, _levelText, _brilliancePointsText;
    engine::Ref<engine::TextGraphic> _nameText;
    engine::Ref<engine::Button> _tooltipButton;
    int _rank = 0, _rankLimit = 0, _brilliancePoints = 0;
};

class LeaderboardScroller final : public StickyScroller<LeaderboardItemView> {
    ENGINE_TYPE(LeaderboardScroller, StickyScrollerBase)
};

// The exact number of points, for a moment.
class LeaderboardItemTooltip final : public engine::Component {
    ENGINE_TYPE(LeaderboardItemTooltip, engine::Component)

public:
    // Hides it instead when it is there.
    void ShowAt(const engine::Node& place, const std::string& text);
    void Hide();

private:
    engine::Ref<engine::Node> _root;
    engine::Ref<engine::Text> _text;
    engine::Ref<BaseEffect> _showEffect, _hideEffect;
    float _showTime = 2;
    bool _isShown = false;
    engine::RoutineHandle _autoHide;
};

// One board at a time, with the player's own place in sight. Two tabs choose the time, three below them whom he is compared
// with.
class LeaderboardPopup final : public Marrowtap::GenericPopup<LeaderboardPopupInData>,
                               public IUserProfileTutorialPopup {
    ENGINE_TYPE(LeaderboardPopup, Marrowtap::APopup)

public:
    ENGINE_MEMBER_ENUM(FoldoutTab, int, ThisWeek, AllTime, ThisMonth)
    ENGINE_MEMBER_ENUM(FoldoutSubTab, int, World, Region, Teams)

    IUserProfileTutorialItem* GetTutorialItem(bool isPlayer) override;
    void created() override;

protected:
    void OnShowing(const LeaderboardPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    static Leaderboard::BoardPeriod PeriodOf(FoldoutTab tab, FoldoutSubTab subTab);
    void SelectTabs();
    void AddBoard(const Leaderboard::LeaderboardStatePtr& board);
    void UpdateMainView();
    // In the place of a board.
    void ShowText(const std::string& text);
    engine::Task<void> FetchBoard(Leaderboard::BoardPeriod period);
    void SetupList();
    void FillRow(int index, LeaderboardItemView& row);
    Leaderboard::LeaderboardStatePtr Board() const;

    engine::Ref<engine::Toggle> _allTimeTab, _recentTab;
    std::vector<engine::Ref<engine::Text>> _recentTabTexts;
    std::vector<engine::Ref<engine::Toggle>> _subTabs;  // in the order of FoldoutSubTab
    engine::Ref<LeaderboardScroller> _scroller;
    engine::Ref<LeaderboardItemView> _stickyItem;
    engine::Ref<engine::Text> _headerMonthText, _headerLevelText, _comingSoonText, _brillianceText;
    engine::Ref<engine::Node> _listPanel, _comingSoonPanel, _brillianceHeader, _locker;
    engine::Ref<TournamentsLoadingPopup> _loading;
    engine::Ref<LeaderboardItemTooltip> _itemTooltip;
    std::vector<engine::AssetPtr<engine::Sprite>> _rankIcons;

    FoldoutTab _currentTab = FoldoutTab::AllTime, _secondTab = FoldoutTab::ThisMonth;
    FoldoutSubTab _currentSubTab = FoldoutSubTab::World;
    Leaderboard::BoardPeriod _currentPeriod = Leaderboard::BoardPeriod::WorldAllTime;
    Leaderboard::BoardType _currentType = Leaderboard::BoardType::Levels;
    std::map<Leaderboard::BoardPeriod, Leaderboard::LeaderboardStatePtr> _boards;
};

}  // namespace Kestrova::Tillwick::Presentation
