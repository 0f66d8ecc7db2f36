#pragma once

#include "tournaments/screens/lobby_button.h"
#include "tournaments/screens/main_popup.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

struct TournamentsLevelRewardInData : PopupData {
    int PreviousRank = 0, CurrentRank = 0, Score = 0;
};

// The trophies of the last levels have lifted the player to a better place: they fly to his rank, one by one.
class TournamentsLevelRewardPopup final : public Marrowtap::GenericPopup<TournamentsLevelRewardInData> {
    ENGINE_TYPE(TournamentsLevelRewardPopup, Marrowtap::APopup)

protected:
    void OnShowing(const TournamentsLevelRewardInData* data, engine::Completion<> completionAware) override;

private:
    void Fly(float delay);
    void Arrive(int previousRank, int rank);
    void Leave();

    engine::Ref<engine::Text> _headerText;
    engine::Ref<engine::Node> _header, _flyItem;
    engine::Ref<TournamentLobbyButtonRank> _rank;
    engine::Ref<engine::Image> _medal;
    TournamentRankPictures _rankIcons;
    float _reactDelay = 0.25f, _longestFlight = 1.6f;
};

}  // namespace Kestrova::Tillwick::Presentation
