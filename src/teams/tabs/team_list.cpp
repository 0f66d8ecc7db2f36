/*
 * Lists teams and lets the player open one to join it or cancel a pending request. TeamsListView
 * keeps the teams and fills a row whenever the scroll generates one; each row then works out its
 * own buttons from the feature's join requests, the player's level and his present team. The row
 * repeats this when the feature reports a change, so its state follows without a rebuild of the
 * list.
 */
#include "teams/tabs/team_list.h"

#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player2.h"
#include "teams/api/team_screens.h"
#include "teams/tabs/teams_tab_controller.h"
#include "teams/teams_texts.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/written_text.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(TeamTabItemController) {
    FIELD(_teamIconView);
    FIELD(_teamName);
    FIELD(_membersCount);
    FIELD(_levelRequiredText);
    FIELD(_levelRequiredGo);
    FIELD(_joinButton);
    FIELD(_cancelButton);
}
ENGINE_DESCRIBE(TeamsScroll) {}
ENGINE_DESCRIBE(TeamsListView) {
    FIELD(_scroll);
    FIELD(_teamsNotFoundMessage);
    FIELD(_failure);
    FIELD(_retryButton);
    FIELD(_loading);
}

void TeamTabItemController::created() {
    _joinButton->onClick.subscribe(life(), [this] { OnJoinClicked(); });
    _cancelButton->onClick.subscribe(life(), [this] { CancelJoinRequestAsync().forget(); });
    if (auto* feature = AM::Find<Teams::TeamsFeature>())
        feature->Changed.subscribe(life(), [this] { UpdateJoinState(); });
}

void TeamTabItemController::SetupItemData(Teams::TeamPtr team) {
    _team = std::move(team);
    _teamIconView->SetIcon(_team->Icon());
    SetLocalizedText(_teamName.get(), WrittenText(_team->Name(), LongestTeamName));
    _membersCount->setText(engine::formatShown("{0}/{1}", {_team->MembersCount(), _team->Capacity()}));
    UpdateJoinState();
}

// Shows at most one of three things: cancel if a request is pending, the required level if the
// player is below it, or else join, unless the team is his own. At level 150 and a minimum of 200
// the level label appears, but a request already sent brings up cancel instead.
void TeamTabItemController::UpdateJoinState() {
    const auto* feature = AM::Find<Teams::TeamsFeature>();
    if (!_team || !feature) return;
    // Starts from none, since the request may have ended or the row may now show another team.
    _currentJoinRequest = nullptr;
    for (const auto& request : feature->JoinRequests()) {
        if (request->TeamId() == _team->Id()) _currentJoinRequest = request;
    }
    const bool isTooLow = !_currentJoinRequest && AM::Get<Player2>().Level() < _team->MinLevel();
    _cancelButton->node().setActive(_currentJoinRequest != nullptr);
    const Teams::TeamPtr own = feature->TryGetTeam();
    const bool isOwn = own && own->Id() == _team->Id();
    _joinButton->node().setActive(!_currentJoinRequest && !isTooLow && !isOwn);
    _levelRequiredGo->setActive(isTooLow);
    _levelRequiredText->setText(engine::formatShown("{0:n0}", {_team->MinLevel()}));
}

// Opens the team's info popup; the row itself sends no join request.
void TeamTabItemController::OnJoinClicked() {
    AM::Get<PlacementCollection>().InvokeImmediate(
        std::make_shared<TeamsPopupAction>(Marrowtap::PopupID::teams_info_popup,
                                           TeamInfoPopupInData(_team, std::make_shared<Tracking::Funnel>()),
                                           nullptr, std::make_shared<Tracking::Funnel>()));
}

engine::Task<void> TeamTabItemController::CancelJoinRequestAsync() {
    // The local copy keeps hold of the request, as _currentJoinRequest may change while the
    // cancellation is running.
    const Teams::TeamJoinRequestPtr request = _currentJoinRequest;
    if (!request) co_return;
    // The row may be gone after the wait, so self is tested before its members are touched again.
    const engine::Ref<TeamTabItemController> self(this);
    // Prevents a second tap from cancelling the same request twice.
    _cancelButton->setInteractable(false);
    try {
        // The row's life token isn't passed, so the end of the row doesn't call off the
        // cancellation. The notification below doesn't depend on the row either.
        co_await request->CancelAsync({});
        if (self) UpdateJoinState();
        TeamsTexts::ShowNotification(TeamsTexts::JoinRequestCancelled());
    } catch (const engine::Error&) {
        TeamsTexts::ShowError();
    }
    // Reached after success and after an error alike, so the button doesn't stay locked.
    if (self) _cancelButton->setInteractable(true);
}

void TeamTabItemController::SetTutorialState(bool state) {
    // Rows are set up repeatedly, so the old pulse has to end before a new one starts on the same
    // button.
    _pulse.kill();
    engine::Node& button = _joinButton->node();
    if (state) {
        _pulse =
            glide::scale(button, 1.1f, 0.66f).ease(engine::Ease::InOutSine).loops(-1, engine::LoopType::Yoyo);
    } else {
        // The pulse may have been stopped anywhere between 1 and 1.1, so the button glides back to
        // its normal size.
        glide::scale(button, 1, 0.1f);
    }
}

void TeamsListView::created() {
    _retryButton->onClick.subscribe(life(), [this] { RetryClicked.raise(); });
    _scroll->ItemGenerated.subscribe(life(), [this](int index, TeamTabItemController* row) {
        // The scroll's index is checked against the current teams, which may be fewer than when it
        // was set up.
        if (!row || index >= static_cast<int>(_teams.size())) return;
        row->SetupItemData(_teams[static_cast<std::size_t>(index)]);
        row->SetTutorialState(TeamsPlayerVars::Current().IsTutorialActive);
    });
}

void TeamsListView::SetupData(std::vector<Teams::TeamPtr> teams) {
    // The teams are stored before the scroll is initialized, because generated rows read them from
    // here.
    _teams = std::move(teams);
    _scroll->Initialize(static_cast<int>(_teams.size()));
}
void TeamsListView::ShowTeamsNotFound(bool state) {
    _teamsNotFoundMessage->setActive(state);
}
void TeamsListView::ShowFailure(bool state) {
    _failure->setActive(state);
}
void TeamsListView::ShowLoading(bool state) {
    _loading->setActive(state);
}
// Takes away both messages and the rows. The loading sign is left as it is and has to be switched
// through ShowLoading().
void TeamsListView::Clear() {
    ShowTeamsNotFound(false);
    ShowFailure(false);
    _scroll->Clear();
}

}  // namespace Kestrova::Tillwick::Presentation
