/*
 * Lets the player edit the data of his team and sends it to the service. Each showing fills the
 * form from the team and keeps a copy of what the form then holds; confirming sends the new
 * values, reports the differences from that copy and closes the popup.
 */
#include "teams/info/edit_team_popup.h"

#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "teams/api/teams_feature.h"
#include "teams/teams_texts.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(EditTeamPopup) {
    FIELD(_editTeamView);
    FIELD(_loading);
    FIELD(_confirmButton);
}

void EditTeamPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const Teams::TeamPtr team = AM::Get<Teams::TeamsFeature>().TryGetTeam();
    // Without a team the form stays unfilled and the confirm button does nothing.
    if (!team) return;
    _editTeamView->SetIcon(team->Icon());
    _editTeamView->SetName(team->Name());
    _editTeamView->SetDescription(team->Description());
    _editTeamView->SetRequiredLevel(team->MinLevel());
    _editTeamView->SetJoinType(team->IsPrivate());
    // Read back from the view, not from the team, so that both sides of the later comparison come
    // from the same form.
    _previousData = _editTeamView->Data();
    _confirmButton->onClick.subscribe(whileShowing(), [this] { UpdateTeam(_editTeamView->Data()).forget(); });
}

engine::Task<void> EditTeamPopup::UpdateTeam(TeamsNewTeamData now) {
    const engine::Ref<EditTeamPopup> self(this);
    const engine::CancelToken showing = whileShowing().token();
    // Copied before the await, as another showing may replace the member meanwhile.
    const TeamsNewTeamData before = *_previousData;
    auto& feature = AM::Get<Teams::TeamsFeature>();
    const Teams::TeamPtr team = feature.TryGetTeam();
    if (!team) co_return;
    _loading->setActive(true);
    try {
        co_await team->UpdateMetadataAsync(now.Description, now.IsPrivate, now.MinimumLevel, {});
        const auto report = [&](const char* what, const std::string& old, const std::string& changed) {
            // If only the level goes from 5 to 10, a single event leaves, with "5" and "10".
            if (old != changed) feature.AnalyticsProvider().SendTeamInfoChanged(*team, what, old, changed);
        };
        report("team_description", before.Description, now.Description);
        report("team_type", before.IsPrivate ? "Private" : "Public", now.IsPrivate ? "Private" : "Public");
        report("team_required_level", std::to_string(before.MinimumLevel), std::to_string(now.MinimumLevel));
        if (!showing.isCancelled()) Hide(false);
    } catch (const engine::Error& error) {
        engine::logWarning("An exception occurred during updating team metadata. Exception = \n" +
                           error.text());
        if (!showing.isCancelled()) TeamsTexts::ShowError();
    }
    // Reached after success and failure alike, and also when the popup was closed during the
    // request.
    if (self) _loading->setActive(false);
}

}  // namespace Kestrova::Tillwick::Presentation
