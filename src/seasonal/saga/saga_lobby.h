#pragma once

#include "engine/ui/canvas_group.h"
#include "features/api/feature_controller.h"
#include "features/api/game_manager.h"
#include "host/api/placement_collection.h"
#include "host/api/window_action.h"
#include "seasonal/saga/saga_feature.h"
#include "ui/api/feature_button.h"

namespace Kestrova::Tillwick::Presentation {

// Tells of the saga when its first levels have opened and the player comes home.
class SagaUnlockAction final : public PlacementAction, public IWindowAction {
public:
    static constexpr const char* Lesson = "saga_lobby_button";
    using PlacementAction::PlacementAction;
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    bool HasOpened() const override { return _hasOpened; }
    // A new subscriber waits for it; whoever comes home may see it another time.
    bool IsInvitation() const override { return Placement() && Placement()->Id() == "BackToLobby"; }

private:
    bool _hasOpened = false;
};

// The dark around the saga's button, as long as the farm tells of it: a tap on it, or the back key, is enough.
class SagaLessonNight final : public engine::Component, public IFarmWindow {
    ENGINE_TYPE(SagaLessonNight, engine::Component)

public:
    engine::Event<> Closed;
    void Close() override { Closed.raise(); }
    void created() override;
};

// There are two such buttons, and a player sees one of them: the second stands where the day's chase has its place.
class SagaLobbyButtonController final
    : public Features::FeatureButtonController<SagaFeature, SagaCampaign, FeatureButtonView> {
    ENGINE_TYPE(SagaLobbyButtonController, engine::Component)

public:
    // The first levels have opened: the farm goes dark around the button until the player taps. Who knows it already sees it
    // jump.
    engine::Task<void> ShowUnlockAnimation(engine::CancelToken token);
    void disabled() override;

protected:
    SagaCampaign* TryGetCampaign() override;
    void OnUpdateState(SagaCampaign& campaign) override;
    void OnButtonPressed(SagaCampaign& campaign) override;

private:
    void Jump();
    void ShowTooltip();
    // The player has seen it, and won't see it again.
    void FinishLesson();
    void EndLesson();
    void LeaveLesson();

    bool _isOriginalButton = true;
    engine::Ref<engine::CanvasGroup> _blackBG;  // the template of the dark
    engine::Ref<engine::CanvasGroup> _night;
    bool _isLesson = false, _isLessonDue = false;
    engine::CompletionSource<void> _lesson;
    engine::RoutineHandle _telling;
};

// "Saga" leads to the map, or tells when it opens. So does a new subscription.
void AddSagaPlacements(PlacementCollection& placements, SagaFeature& feature);

}  // namespace Kestrova::Tillwick::Presentation
