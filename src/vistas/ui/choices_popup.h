#pragma once

#include <vector>

#include "engine/ui/scroll_view.h"
#include "player/api/task_status.h"
#include "ui/api/popup.h"
#include "vistas/ui/choice.h"
#include "vistas/ui/choices_data.h"

namespace Kestrova::Tillwick::Presentation {
class IDesignPointsPanel;
}

namespace Kestrova::Vistas {

class LocationBehaviour;

// Lets the player choose how a thing looks. A tapped card shows its look on the thing itself; OK pays for it. A first
// choice has to be made, a later one can be cancelled.
class ChoicesPopup final : public Marrowtap::GenericPopup<ChoicesPopupInData> {
    ENGINE_TYPE(ChoicesPopup, Marrowtap::APopup)

public:
    ENGINE_MEMBER_ENUM(ScrollEndPositions, int, FirstElement, CenterOfContent)

    void CancelButtonClickHandler();
    const std::string& CurrentTaskName() const { return _task->name; }
    // As if the player had tapped that card, counted from 0, or the one after the selected one.
    void SetChoiceIfExists(int index);
    void SetNextChoice() { SetChoiceIfExists(SelectedIndex() + 1); }
    bool IsLastChoiceSelected() const { return SelectedIndex() + 1 == static_cast<int>(_choices.size()); }
    void OnHideButton() override {
        if (CanCancel()) CancelButtonClickHandler();
    }
    void enabled() override;
    void update() override;
    void destroyed() override { StopBlinking(); }

protected:
    void OnShowing(const ChoicesPopupInData* data, engine::Completion<> completion) override;
    void OnHiding() override;

private:
    void CreateChoices();
    void RememberLocation();
    // With the row's end in view first, so that the player sees that there is more.
    void ScrollIn();
    void Select(Choice& card);
    int SelectedIndex() const;  // -1 for none
    void OkButtonClickHandler();
    // Where a video may pay for the look; false where only coins do.
    bool OfferVideo();
    static engine::Task<void> PayWithVideo(engine::Ref<ChoicesPopup> self);
    void Finish();
    void StopBlinking();
    void ShowSavedStates(const std::string& exceptObject) const;
    // Only the first look of a thing has to be chosen.
    static bool CanCancel();

    ScrollEndPositions _scrollEndPosition = ScrollEndPositions::FirstElement;
    // Pays the points of the chosen look before it closes.
    static engine::Task<void> AwardAndFinish(engine::Ref<ChoicesPopup> self);
    Tillwick::Presentation::IDesignPointsPanel* DesignPoints() const;

    engine::Ref<engine::Button> _okButton, _cancelButton;
    engine::Ref<engine::Node> _choicesCanvas;
    engine::Ref<Choice> _choiceTemplate;
    engine::Ref<engine::ScrollView> _scrollRect;
    float _delayToPick = 0.1f, _scrollTweenDurationMax = 0.6f, _scrollTweenDurationItem = 0.2f,
          _scrollDelay = 1;
    float _waitBlink = 5, _blinkDelay = 1, _delayRow = 2;

    TaskInfoPtr _task;
    std::vector<engine::Ref<Choice>> _choices;
    std::shared_ptr<ChoiceInfo> _selectedChoice, _previousChoice;
    engine::Ref<LocationBehaviour> _location;
    std::vector<Tillwick::StateData> _allTasksForLocation;  // as they were saved at the opening
    float _currentTime = 0;
    bool _okButtonClicked = false, _startTrackScroll = false;
    bool _offersVideos = false;  // the cards say so
    engine::Tween _waitTween, _waitRowTween, _scrollTween;
};

}  // namespace Kestrova::Vistas
