/*
 * Shows the player's team as a header and a ranked member list, and lets an admin kick members.
 * The controller reads the team from TeamsFeature and hands it to both views; the list stores the
 * members and sorts and binds them in its next update(). Kicks travel the other way: a row's admin
 * panel raises the member's id, the list passes it on, and the controller asks for confirmation,
 * kicks and refreshes. Initialize() clears the list before it requests new data, since clearing
 * also drops a waiting update.
 */
#include "teams/tabs/my_team_tab.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "engine/ui/recycling_list.h"
#include "engine/ui/scroll_view.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player2.h"
#include "teams/api/teams_feature.h"
#include "teams/info/notice_popups.h"
#include "teams/teams_texts.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/written_text.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(TeamUserItemAdminView) {
    FIELD(_panel);
    FIELD(_figures);
    FIELD(_kickButton);
    FIELD(_tapButton);
}
ENGINE_DESCRIBE(TeamUserItemView) {
    FIELD(_container);
    FIELD(_memberView);
    FIELD(_adminView);
}
ENGINE_DESCRIBE(MyTeamTabMembersScrollView) {
    FIELD(_playerStickyView);
}
ENGINE_DESCRIBE(MyTeamHeaderTabView) {
    FIELD(_teamIconView);
    FIELD(_teamInfoButton);
    FIELD(_teamName);
    FIELD(_onlineCounter);
}
ENGINE_DESCRIBE(TeamsMyTeamTabController) {
    FIELD(_viewHeader);
    FIELD(_viewMain);
}

// A member --------------------------------------------------------------------------------------------------------------

void TeamUserItemAdminView::created() {
    _tapButton->onClick.subscribe(life(), [this] {
        if (_isAdminFuncEnabled) _panel->isSelfActive() ? Hide() : Show();
    });
    _kickButton->onClick.subscribe(life(), [this] {
        if (_isAdminFuncEnabled) KickClicked.raise(_memberId);
    });
}

void TeamUserItemAdminView::SetData(const std::string& memberId, bool isAdminFuncEnabled) {
    // Rows are reused, so a panel left open for one member must not appear under another. A
    // refresh with the same id and admin rights leaves it open.
    if (memberId != _memberId || !isAdminFuncEnabled) SetPanelActive(false);
    _memberId = memberId;
    _isAdminFuncEnabled = isAdminFuncEnabled;
    _tapButton->setInteractable(isAdminFuncEnabled);
}

void TeamUserItemAdminView::Show() {
    if (_panel->isSelfActive()) return;
    SetPanelActive(true);
    // The panel unfolds sideways from zero width, so the scale has to be reset before each
    // opening.
    _panel->setLocalScale({0, 1, 1});
    glide::scaleX(*_panel, 1, 0.2f).ease(engine::Ease::OutBack);
    // Raised once the panel is open; the list answers by closing the others and spares this id.
    Shown.raise(_memberId);
}

void TeamUserItemAdminView::Hide() {
    SetPanelActive(false);
}

// Panel and figures share one place, so exactly one of them is switched on.
void TeamUserItemAdminView::SetPanelActive(bool isOn) {
    _panel->setActive(isOn);
    _figures->setActive(!isOn);
}

void TeamUserItemView::SetData(const Teams::TeamMemberPtr& member, int rank, engine::ScrollView* list) {
    _memberView->SetView(member, rank, IsBrillianceRanked(), list);
    SetRankText(rank);
}
void TeamUserItemView::SetRankText(int rank) {
    _rank = rank;
    _memberView->SetRank(rank);
}
void TeamUserItemView::SetContainerActive(bool state) {
    _container->setActive(state);
}

// All members -----------------------------------------------------------------------------------------------------------

void MyTeamTabMembersScrollView::created() {
    ItemGenerated.subscribe(life(), [this](int index, TeamUserItemView* row) {
        if (row) BindMember(index, *row);
    });
    ScrollInitialized.subscribe(life(), [this] {
        if (!TeamsPlayerVars::Current().IsTutorialActive) UserProfileTutorial::Run(*this);
    });
    if (engine::ScrollView* scroll = Scroll()) {
        // Scrolling closes an open panel.
        scroll->onDragBegan.subscribe(life(), [this] { HideAnyAdminPanel(); });
    }
}

// Somebody else is the one above the player.
IUserProfileTutorialItem* MyTeamTabMembersScrollView::GetTutorialItem(bool isPlayer) {
    if (isPlayer) return _playerStickyView->MemberView()->Picture();
    for (TeamUserItemView* row : GetAllDisplayedUsers()) {
        // update() has already stored the current rank in _previousPlayerRank, so with the player
        // on rank 4 this looks for the row with rank 3. If that row isn't displayed, the result is
        // null.
        if (row && row->Rank() == _previousPlayerRank - 1) return row->MemberView()->Picture();
    }
    return nullptr;
}

// Drops a waiting update too, or the old members would return with the next frame.
// _previousPlayerRank stays, so the next list can still start from the rank shown last.
void MyTeamTabMembersScrollView::ClearMembers() {
    _pendingUpdate.reset();
    _members.clear();
    Clear();
}

// An open panel belongs to a displayed row, so only those are searched. The default empty id
// matches no row that is bound to a member with an id.
void MyTeamTabMembersScrollView::HideAnyAdminPanel(const std::string& exceptMemberId) {
    for (TeamUserItemView* row : GetAllDisplayedUsers()) {
        if (row && row->AdminPanel() && row->AdminPanel()->MemberId() != exceptMemberId)
            row->AdminPanel()->Hide();
    }
}

// Takes over the latest waiting members, ranks them, and either rebuilds the list or refills the
// rows in place. Several calls of UpdateMembers() within a frame cost one pass, and the last one
// wins.
void MyTeamTabMembersScrollView::update() {
    if (!_pendingUpdate) return;
    // Has to be read before _members is replaced, as the comparison below needs the old count.
    const std::size_t previousCount = _members.size();
    _members = *std::exchange(_pendingUpdate, std::nullopt);
    const bool isBrilliance = IsBrillianceRanked();
    // Highest score first. The sort is stable, so members with equal scores keep the order in
    // which they were delivered and don't swap places between refreshes that deliver the same
    // order.
    std::ranges::stable_sort(_members, std::greater(),
                             [=](const auto& member) { return RankedScoreOf(*member, isBrilliance); });
    const auto player = std::ranges::find_if(_members, [](const auto& member) { return member->IsPlayer(); });
    // Without the player there is nothing to keep in sight.
    if (player == _members.end()) return;
    _isPlayerAdmin = (*player)->IsAdmin();
    const int index = static_cast<int>(player - _members.begin()), rank = index + 1;
    // In another team there may be fewer ranks.
    const int previousRank =
        _previousPlayerRank < 0 ? rank : std::min(_previousPlayerRank, static_cast<int>(_members.size()));
    _previousPlayerRank = rank;
    // A new count or a new rank for the player needs a rebuild. If he climbs from rank 5 to 3 in a
    // team of the same size, Initialize() receives index 2 as his place and 5 as the rank he had
    // before.
    if (_members.size() != previousCount || rank != previousRank) {
        Clear();
        // The sticky row is the player's own and is not among the generated ones, so it is filled
        // here before the list receives it.
        BindMember(index, *_playerStickyView);
        Initialize(static_cast<int>(_members.size()), _playerStickyView.get(), index, previousRank, 0);
        return;
    }
    // Nothing moved for the player, so the displayed rows keep their ranks and just take the
    // member who now holds each one. A row never filled has rank 0, which becomes index -1 and is
    // skipped by BindMember().
    for (TeamUserItemView* row : GetAllDisplayedUsers()) {
        if (row) BindMember(row->Rank() - 1, *row);
    }
    BindMember(index, *_playerStickyView);
}

// Fills a row with the member at a zero-based index of the sorted list; the rank shown is one
// higher. An index outside the list is ignored, which leaves the row as it was.
void MyTeamTabMembersScrollView::BindMember(int index, TeamUserItemView& row) {
    if (index < 0 || index >= static_cast<int>(_members.size())) return;
    const Teams::TeamMemberPtr& member = _members[static_cast<std::size_t>(index)];
    row.SetData(member, index + 1, Scroll());
    TeamUserItemAdminView* panel = row.AdminPanel();
    if (!panel) return;
    // An admin gets the panel for everybody but himself.
    panel->SetData(member->Id(), _isPlayerAdmin && !member->IsPlayer());
    // Rows are filled again and again, and listen once.
    if (panel->KickClicked.hasListeners()) return;
    panel->KickClicked.subscribe(life(), [this](const std::string& id) { KickMemberClicked.raise(id); });
    panel->Shown.subscribe(life(), [this](const std::string& id) { HideAnyAdminPanel(id); });
}

// The tab ---------------------------------------------------------------------------------------------------------------

void MyTeamHeaderTabView::created() {
    _teamInfoButton->onClick.subscribe(life(), [this] { TeamInfoClicked.raise(); });
}

// Without a team the name is empty, the icon is reset and the counter shows 0 of 0.
void MyTeamHeaderTabView::SetTeam(const Teams::Team* team) {
    SetLocalizedText(_teamName.get(), team ? WrittenText(team->Name(), LongestTeamName) : "");
    team ? _teamIconView->SetIcon(team->Icon()) : _teamIconView->ResetIcon();
    const auto members = team ? team->Members() : std::vector<Teams::TeamMemberPtr>();
    const auto online = std::ranges::count_if(members, [](const auto& member) { return member->IsOnline(); });
    SetLocalizedText(_onlineCounter.get(),
                     TeamsTexts::OnlineMembers(static_cast<int>(online), static_cast<int>(members.size())));
}

void TeamsMyTeamTabController::created() {
    if (HeaderView()) {
        HeaderView()->TeamInfoClicked.subscribe(life(), [this] {
            AM::Get<PlacementCollection>().InvokeImmediate(std::make_shared<TeamsPopupAction>(
                Marrowtap::PopupID::teams_my_team_info_popup, nullptr, std::make_shared<Tracking::Funnel>()));
            if (MainView()) MainView()->HideAnyAdminPanel();
        });
    }
    if (MainView()) {
        MainView()->KickMemberClicked.subscribe(life(),
                                                [this](const std::string& id) { KickAsync(id).forget(); });
    }
    if (auto* feature = AM::Find<Teams::TeamsFeature>()) {
        feature->Changed.subscribe(life(), [this] {
            // Changes that arrive while the list is inactive are passed over.
            if (MainView() && MainView()->node().isActive()) UpdateState();
        });
    }
}

void TeamsMyTeamTabController::Initialize() {
    if (MainView()) MainView()->ClearMembers();
    UpdateState();
}

// Without a team the header is emptied but the member list isn't touched; Initialize() therefore
// clears it beforehand.
void TeamsMyTeamTabController::UpdateState() {
    const Teams::TeamPtr team = AM::Get<Teams::TeamsFeature>().TryGetTeam();
    if (HeaderView()) HeaderView()->SetTeam(team.get());
    if (team && MainView()) MainView()->UpdateMembers(team->Members());
}

// The id is taken by value because the coroutine goes on after the event that delivered it has
// returned. The member is looked up anew, and if he has left by then nothing happens.
engine::Task<void> TeamsMyTeamTabController::KickAsync(std::string memberId) {
    const Teams::TeamPtr team = AM::Get<Teams::TeamsFeature>().TryGetTeam();
    // This local copy keeps the iterator below valid across the waits, even if the team's own list
    // changes meanwhile.
    const auto members = team ? team->Members() : std::vector<Teams::TeamMemberPtr>();
    const auto member =
        std::ranges::find_if(members, [&](const auto& each) { return each->Id() == memberId; });
    if (member == members.end()) co_return;
    // Fetched before the first wait: the tab may be gone when the coroutine resumes, and then this
    // local token can still be asked while the members can't.
    const engine::CancelToken life = lifeToken();
    const std::string question =
        Localized("teams.kick.description", "Do you really want to kick {0} of the team?");
    try {
        const bool isSure = co_await TeamsConfirmationPopup::AskAsync(
            engine::formatShown(question, {WrittenText((*member)->Name())}), life);
        if (!isSure) co_return;
        co_await (*member)->KickAsync(life);
        if (!life.isCancelled()) UpdateState();
    } catch (const engine::Error& error) {
        // With the tab gone, an error is dropped without a log entry or a message.
        if (life.isCancelled()) co_return;
        engine::logWarning("[Teams] An error occurred during kicking player. Error = " + error.text());
        TeamsTexts::ShowError();
    }
}

}  // namespace Kestrova::Tillwick::Presentation
