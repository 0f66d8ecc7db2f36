/*
 * Fills the team windows: a card with a team's figures, a ranked list of its members, and the
 * popups for any team and for the player's own. The card only shows data and raises clicks; the
 * popups subscribe to these while they are showing and run the requests as coroutines. Each
 * coroutine takes the token of its showing before the first await, and asks it afterwards whether
 * the window may still be touched or closed. The list draws its rows from the sorted members, so
 * these must be in place before the scroll is initialised.
 */
#include "teams/info/team_info.h"

#include <algorithm>
#include <optional>

#include "core/api/messenger.h"
#include "engine/base/bidi.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player2.h"
#include "rewards/api/level_features.h"
#include "teams/api/team_errors.h"
#include "teams/api/team_messages.h"
#include "teams/api/teams_feature.h"
#include "teams/info/notice_popups.h"
#include "teams/teams_texts.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/written_text.h"

namespace Kestrova::Tillwick::Presentation {

using engine::formatShown;
using engine::Task;

ENGINE_DESCRIBE(TeamInfoView) {
    FIELD(_teamIconView);
    FIELD(_teamName);
    FIELD(_description);
    FIELD(_membersCount);
    FIELD(_teamScoreCount);
    FIELD(_helpsCount);
    FIELD(_requiredLevelCount);
    FIELD(_activityIndicator);
    FIELD(_joinType);
    // These four may be missing from a layout, so each use of them tests for null first.
    OPTIONAL(_loading);
    OPTIONAL(_noTeamMembers);
    OPTIONAL(_mainButton);
    OPTIONAL(_editButton);
    FIELD(_activityHighColor);
    FIELD(_activityMiddleColor);
    FIELD(_activityLowColor);
}
ENGINE_DESCRIBE(TeamInfoItemView) {
    FIELD(_rankNumber);
    FIELD(_levelCount);
    FIELD(_helpCount);
    FIELD(_nameText);
    FIELD(_rankImage);
    FIELD(_frameImage);
    FIELD(_picture);
    FIELD(_goldRankSprite);
    FIELD(_silverRankSprite);
    FIELD(_bronzeRankSprite);
    FIELD(_normalRankSprite);
    FIELD(_itsMainColor);
    FIELD(_itsNotmainColor);
    FIELD(_levelTextGo);
    FIELD(_owlIconGo);
}
ENGINE_DESCRIBE(TeamInfoMembersScroll) {}
ENGINE_DESCRIBE(TeamInfoPopup) {
    FIELD(_teamInfoPopupView);
    FIELD(_scroll);
}
ENGINE_DESCRIBE(MyTeamInfoPopup) {
    FIELD(_teamInfoPopupView);
}

namespace {

void SetText(const engine::Ref<engine::Text>& label, const std::string& text) {
    SetLocalizedText(label.get(), text);
}

// Tells the player what has gone wrong, unless he has left the window meanwhile. An answer that never came looks like a
// cancelled request, too.
void Report(const char* what, const engine::Error& error, const engine::CancelToken& showing) {
    // Both halves are needed. A cancelled request in an open window is a lost answer and is
    // reported; any other failure is reported even when the window has gone, since joining or
    // leaving goes on without it.
    if (error.isCancelled() && showing.isCancelled()) return;
    engine::logWarning(std::string("[Teams] An exception occurred during ") + what + ". Exception = \n" +
                       error.text());
    TeamsTexts::ShowError();
}

}  // namespace

// False when the feature is absent as well as when it has no current campaign.
bool IsBrillianceRanked() {
    auto* brilliance = AM::Find<IBrilliancePointsFeature>();
    return brilliance && brilliance->CurrentCampaign();
}

std::int64_t RankedScoreOf(const Teams::TeamMember& member, bool isBrilliance) {
    if (!isBrilliance) return member.Level();
    // The service learns of the player's points later.
    return member.IsPlayer() ? AM::Get<Player2>().Inventory()[SkuId::Brilliance] : member.BrilliancePoints();
}

// The card --------------------------------------------------------------------------------------------------------------

void TeamInfoView::created() {
    if (_mainButton) _mainButton->onClick.subscribe(life(), [this] { ButtonClicked.raise(); });
    if (_editButton) _editButton->onClick.subscribe(life(), [this] { EditButtonClicked.raise(); });
}

void TeamInfoView::SetData(const Teams::Team& team) {
    _teamIconView->SetIcon(team.Icon());
    SetLocalizedText(_teamName.get(), WrittenText(team.Name(), LongestTeamName));
    SetLocalizedText(_description.get(), WrittenText(team.Description(), 200, 4));
    // The direction is taken from the full description, not from the shortened text in the label.
    _description->setRightToLeft(engine::startsRightToLeft(team.Description()));
    const std::vector<Teams::TeamMemberPtr> members = team.Members();
    int helps = 0;
    for (const auto& member : members) helps += member->HelpAmount();
    // A team whose members haven't been fetched has an empty list, and its own count stands in.
    // With no members loaded, a count of 12 and a capacity of 30, the label reads "12/30"; the
    // helps are then 0 until the list is there.
    const std::size_t count =
        members.empty() ? static_cast<std::size_t>(team.MembersCount()) : members.size();
    SetText(_membersCount, std::to_string(count) + "/" + std::to_string(team.Capacity()));
    SetText(_teamScoreCount, formatShown("{0:n0}", {team.Score()}));
    SetText(_helpsCount, formatShown("{0:n0}", {helps}));
    SetText(_requiredLevelCount, formatShown("{0:n0}", {team.MinLevel()}));
    SetText(_joinType, TeamsTexts::JoinType(team.IsPrivate()));
    SetActivityIndicator(team.ActivityLevel());
}

// 2 is high, 1 is middle, and any other number counts as low. The colour and the word are chosen
// by separate tests, so a new level has to be added to both.
void TeamInfoView::SetActivityIndicator(int activity) {
    _activityIndicator->setColor(activity == 2   ? _activityHighColor
                                 : activity == 1 ? _activityMiddleColor
                                                 : _activityLowColor);
    SetText(_activityIndicator, activity == 2   ? Localized("teams.activity.high", "high")
                                : activity == 1 ? Localized("teams.activity.middle", "middle")
                                                : Localized("teams.activity.low", "low"));
}

void TeamInfoView::SetInvalidState() {
    SetLocalizedText(_teamName.get(), "N/A");
    for (const auto& label : {_activityIndicator, _teamScoreCount, _requiredLevelCount, _membersCount})
        SetText(label, "N/A");
}

void TeamInfoView::SetEditButtonActive(bool on) {
    if (_editButton) _editButton->node().setActive(on);
}
void TeamInfoView::SetButtonActive(bool on) {
    if (_mainButton) _mainButton->node().setActive(on);
}
// Locks both buttons together, so that a team can't be edited while a request to leave it is under
// way.
void TeamInfoView::SetButtonInteractable(bool state) {
    if (_mainButton) _mainButton->setInteractable(state);
    if (_editButton) _editButton->setInteractable(state);
}
void TeamInfoView::ShowTeamsNotFound(bool state) {
    if (_noTeamMembers) _noTeamMembers->setActive(state);
}
void TeamInfoView::ShowLoading(bool state) {
    if (_loading) _loading->setActive(state);
}

// A member --------------------------------------------------------------------------------------------------------------

namespace {

// As his card shows him, if he is in the player's own team.
std::optional<Tillwick::Teammate> TeammateOf(const Teams::TeamMember& member) {
    const auto* teams = AM::Find<Teams::TeamsFeature>();
    const auto team = teams ? teams->TryGetTeam() : nullptr;
    if (!team) return {};
    return Tillwick::Teammate{member.Name(), member.Level(), member.AvatarIndex(), member.HelpAmount(),
                              team->Name()};
}

}  // namespace

void TeamInfoItemView::SetView(const Teams::TeamMemberPtr& member, int rank, bool isBrilliance,
                               engine::ScrollView* list) {
    _userId = member->Id();
    SetRank(rank);
    _picture->Show(_userId, member->AvatarIndex(), "teams_main_popup", list, TeammateOf(*member));
    _frameImage->setColor(member->IsPlayer() ? _itsMainColor : _itsNotmainColor);
    // Exactly one of the two marks is on, by the same flag that picks the score below, so the
    // number always stands beside the right one.
    _levelTextGo->setActive(!isBrilliance);
    _owlIconGo->setActive(isBrilliance);
    SetLocalizedText(_nameText.get(), WrittenText(member->Name()));
    SetText(_levelCount, formatShown("{0:n0}", {RankedScoreOf(*member, isBrilliance)}));
    SetText(_helpCount, formatShown("{0:n0}", {member->HelpAmount()}));
}

// Ranks count from 1. The first three get a sprite of their own, all others share the normal one,
// and the number is written in every case.
void TeamInfoItemView::SetRank(int rank) {
    _rankImage->setSprite(rank == 1   ? _goldRankSprite
                          : rank == 2 ? _silverRankSprite
                          : rank == 3 ? _bronzeRankSprite
                                      : _normalRankSprite);
    _rankNumber->setText(std::to_string(rank));
}

// Any team --------------------------------------------------------------------------------------------------------------

void TeamInfoPopup::created() {
    GenericPopup::created();
    // Rows ask for their data by index, so row 0 shows rank 1. The test of the index guards
    // against a row that is generated when the list is shorter than the scroll believes.
    _scroll->ItemGenerated.subscribe(life(), [this](int index, TeamInfoItemView* row) {
        if (row && index < static_cast<int>(_members.size()))
            row->SetView(_members[static_cast<std::size_t>(index)], index + 1, IsBrillianceRanked(),
                         _scroll->Scroll());
    });
}

void TeamInfoPopup::OnShowing(const TeamInfoPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // A showing without data goes on with the team of the last one.
    if (data) _team = data->Team;
    if (!_team) return;
    // The card appears at once with what is already known; GetTeamInfoAsync fills it again when
    // the answer is there.
    _teamInfoPopupView->SetData(*_team);
    const Teams::TeamPtr own = AM::Get<Teams::TeamsFeature>().TryGetTeam();
    // Hidden only for the player's own team. The ids are compared, as the same team may be held in
    // two objects.
    _teamInfoPopupView->SetButtonActive(!own || own->Id() != _team->Id());
    _teamInfoPopupView->ButtonClicked.subscribe(whileShowing(), [this] { JoinAsync().forget(); });
    GetTeamInfoAsync().forget();
}

Task<void> TeamInfoPopup::GetTeamInfoAsync() {
    const engine::CancelToken showing = whileShowing().token();
    // A copy of its own, because a new showing may put another team into the member during the
    // await.
    const Teams::TeamPtr team = _team;
    bool isKnown = true;
    _teamInfoPopupView->ShowTeamsNotFound(false);
    _teamInfoPopupView->ShowLoading(true);
    try {
        // This request only reads, so it may end with the window. Those that join or leave are
        // given an empty token instead.
        co_await team->FetchStateAsync(showing);
    } catch (const engine::Error& error) {
        isKnown = false;
        if (!showing.isCancelled()) Report("getting the team", error, showing);
    }
    // Has to come before anything is written: by now the popup may be showing another team, whose
    // list and card would be overwritten.
    if (showing.isCancelled()) co_return;
    _members = team->Members();
    // Highest level first; equal levels keep the order in which they came. Levels 10, 30, 30
    // become 30, 30, 10 with ranks 1, 2 and 3, so equals don't share a rank.
    std::ranges::stable_sort(_members, std::greater(), [](const auto& member) { return member->Level(); });
    _teamInfoPopupView->ShowLoading(false);
    // After a failed request an empty list proves nothing, so the notice appears only when the
    // answer did come.
    _teamInfoPopupView->ShowTeamsNotFound(isKnown && _members.empty());
    _teamInfoPopupView->SetData(*team);
    _scroll->Initialize(static_cast<int>(_members.size()));
}

// Whoever has a team is asked, and leaves it first. When the new one is full, or refuses him, he goes back.
Task<void> TeamInfoPopup::JoinAsync() {
    const engine::Ref<TeamInfoPopup> self(this);
    const engine::CancelToken showing = whileShowing().token();
    const Teams::TeamPtr team = _team;
    auto& feature = AM::Get<Teams::TeamsFeature>();
    // Set only once the leaving has succeeded, so it also tells whether there is a team to go back
    // to.
    Teams::TeamPtr left;
    // C++ allows no co_await inside a catch block, so the error is carried out of it and dealt
    // with below.
    std::optional<engine::Error> failure;
    try {
        if (const Teams::TeamPtr own = feature.TryGetTeam()) {
            // A closed one takes its time, and may say no.
            const std::string question =
                team->IsPrivate()
                    ? Localized(
                          "teams_search.confirmation_ask_new_team",
                          "{0} first decides who may join. Leave your current team all the same, and ask?")
                    : Localized("teams_search.confirmation_join_new_team",
                                "Leave your current team and join {0}?");
            // Stops at the first part that fails: nobody is asked about the team he is already in,
            // and both cases end like a no.
            const bool isSure =
                own->Id() != team->Id() && own->Player() &&
                co_await TeamsConfirmationPopup::AskAsync(
                    formatShown(question, {WrittenText(team->Name(), LongestTeamName)}), showing);
            if (!isSure) co_return;
            _teamInfoPopupView->SetButtonInteractable(false);
            co_await own->Player()->LeaveAsync({});
            left = own;
        }
        // Also covers the player without a team, who skipped the whole block above.
        if (!showing.isCancelled()) _teamInfoPopupView->SetButtonInteractable(false);
        // The empty token lets the request finish when the window is closed; the player may have
        // given up his old team for it.
        co_await feature.JoinAsync(team->Id(), {});
        if (!showing.isCancelled()) Hide(false);
        // The request went through, yet there is no team: the new one decides first, and the
        // player is told so even if the window has closed.
        if (!feature.HasTeam()) TeamsTexts::ShowNotification(TeamsTexts::JoinRequestSent());
    } catch (const engine::Error& error) {
        failure = error;
    }
    // Goes back only after a definite refusal. When no answer came, the player may have been
    // accepted after all, and joining the old team would work against that.
    if (failure && left && !Teams::IsUnanswered(*failure)) {
        try {
            co_await feature.JoinAsync(left->Id(), {});
        } catch (const engine::Error& error) {
            // Only logged, because the player hears of the first failure just below.
            engine::logWarning("[Teams] The team that was left doesn't take the player back: " +
                               error.message());
        }
    }
    if (failure) Report("Join to team", *failure, showing);
    // Asks for the popup, not for the showing: the same object may be shown again, and its buttons
    // must not stay locked.
    if (self) _teamInfoPopupView->SetButtonInteractable(true);
}

// The own team ----------------------------------------------------------------------------------------------------------

void MyTeamInfoPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto& feature = AM::Get<Teams::TeamsFeature>();
    const Teams::TeamPtr team = feature.TryGetTeam();
    _teamInfoPopupView->SetButtonInteractable(team != nullptr);
    _teamInfoPopupView->SetEditButtonActive(team && team->Player() && team->Player()->IsAdmin());
    // Returns before the subscriptions, so without a team the window shows its placeholders and
    // its buttons lead nowhere.
    if (!team) return _teamInfoPopupView->SetInvalidState();
    _teamInfoPopupView->SetData(*team);
    _teamInfoPopupView->ButtonClicked.subscribe(whileShowing(), [this] { LeaveTeamAsync().forget(); });
    _teamInfoPopupView->EditButtonClicked.subscribe(whileShowing(), [this] { OnEditButtonClicked(); });
    // He may have been thrown out, or have left when the answer got lost.
    feature.Changed.subscribe(whileShowing(), [this, &feature] {
        if (!feature.HasTeam()) Hide(false);
    });
}

Task<void> MyTeamInfoPopup::LeaveTeamAsync() {
    const engine::Ref<MyTeamInfoPopup> self(this);
    const engine::CancelToken showing = whileShowing().token();
    const Teams::TeamPtr team = AM::Get<Teams::TeamsFeature>().TryGetTeam();
    const Teams::TeamMemberPtr player = team ? team->Player() : nullptr;
    if (!player) co_return;
    // For anyone but an admin the first half is already true, so he leaves without being asked.
    try {
        // A founder's team is lost to him.
        const bool isSure = !player->IsAdmin() || co_await TeamsConfirmationPopup::AskAsync(
                                                      Localized("teams_my_team_tab.leave_confirmation",
                                                                "Do you really want to leave your team?"),
                                                      showing);
        if (!isSure) co_return;
        // Locked only after the question, so a no leaves the buttons as they were.
        _teamInfoPopupView->SetButtonInteractable(false);
        co_await player->LeaveAsync({});
        if (!showing.isCancelled()) Hide(false);
    } catch (const engine::Error& error) {
        Report("Leave from team", error, showing);
    }
    if (self) _teamInfoPopupView->SetButtonInteractable(true);
}

// The edit popup closes as not cancelled once the changes are saved, and then this one closes,
// too; a cancelled edit leaves it open. The callback may come late, so it first makes sure that
// this popup still exists and is showing.
void MyTeamInfoPopup::OnEditButtonClicked() {
    AM::Get<Marrowtap::IPopupManager>().Show(
        Marrowtap::PopupID::teams_edit_team_popup, {}, {.Name = "teams_edit_team_popup"},
        {.Closed = [self = engine::Ref<MyTeamInfoPopup>(this)](bool cancelled, const std::any&) {
            if (!cancelled && self && self->IsShowing()) self->Hide(false);
        }});
}

}  // namespace Kestrova::Tillwick::Presentation
