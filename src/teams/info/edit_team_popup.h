#pragma once

#include <optional>

#include "teams/tabs/edit_team_view.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

// An admin changes his team: everything but its name and icon. It closes as not cancelled when that is done.
class EditTeamPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(EditTeamPopup, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Task<void> UpdateTeam(TeamsNewTeamData teamData);

    engine::Ref<TeamsEditTeamView> _editTeamView;
    engine::Ref<engine::Node> _loading;
    engine::Ref<engine::Button> _confirmButton;
    std::optional<TeamsNewTeamData> _previousData;
};

}  // namespace Kestrova::Tillwick::Presentation
