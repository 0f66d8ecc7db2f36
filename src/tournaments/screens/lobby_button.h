#pragma once

#include <vector>

#include "effects/move_by_arc_effect.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/canvas_group.h"
#include "features/api/feature_controller.h"
#include "tournaments/screens/tournament_actions.h"
#include "ui/api/feature_button.h"

namespace Kestrova::Tillwick::Presentation {

// A rank that counts to a better or worse one, with arrows that say which it is.
class TournamentLobbyButtonRank final : public engine::Component {
    ENGINE_TYPE(TournamentLobbyButtonRank, engine::Component)

public:
    void UpdateRankInstantly(int rank);
    void UpdateRankAnimated(int currentRank, int newRank);
    void BounceEffect();
    bool RankIsChanging() const { return _rankIsChanging; }
    engine::Event<> EndedRank;

    void update() override;

private:
    float _animationDuration = 0.4f;  // for each rank, within these
    float _minArrowAnimationTime = 1.2f, _maxAnimationDuration = 5;
    float _arrowAnimationDuration = 0.2f;
    float _punchMagnitude = 0.22f, _punchDuration = 0.8f;
    engine::Ref<engine::CanvasGroup> _canvas;  // of the arrows
    engine::Ref<engine::Text> _rankText;
    std::vector<engine::Ref<engine::Image>> _arrows;

    std::vector<float> _arrowTimers;
    bool _rankIsChanging = false;
};

// The button on the farm: the player's rank, and the time that is left.
class TournamentLobbyButtonView : public FeatureButtonView {
    ENGINE_TYPE(TournamentLobbyButtonView, FeatureButtonView)

public:
    void SetRankText(int rank);
    // The score flies to the button, which then counts to the new rank.
    void UpdateRankAnimated(int oldRank, int newRank, int addedScore);

private:
    engine::Ref<TournamentLobbyButtonRank> _rank;
    engine::Ref<MoveByArcEffect> _flyFX;
    engine::Ref<engine::Node> _flyItem;
    engine::Ref<engine::Text> _flyText;
};

class TournamentsInVistasController final
    : public Features::FeatureController<TournamentsFeature, TournamentLobbyButtonView> {
    ENGINE_TYPE(TournamentsInVistasController, engine::Component)

public:
    // Shows what was won since the player looked, once no window lies over the farm.
    engine::Task<void> StartAwardingTrophiesAsync(engine::CancelToken token);

protected:
    void OnViewLoaded() override;
    void OnUpdateState() override;

private:
    TournamentPtr Shown() const;
    void UpdateView();
    void ShowTutorialPopup(const TournamentPtr& tournament);
    void OnPressed();
    void OpenTournament();
    // The collected tournament stays for three seconds, then the next one is joined.
    void HoldCompletedTournament();

    bool _isAwarding = false, _tutorialInited = false;
    int _quietUpdates = 0;  // since something else has last had the player's attention
};

}  // namespace Kestrova::Tillwick::Presentation
