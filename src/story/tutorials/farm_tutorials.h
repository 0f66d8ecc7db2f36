#pragma once

#include <string>
#include <vector>

#include "story/tutorials/in_game_tutorial.h"
#include "story/tutorials/tutorial_popup.h"
#include "ui/toolkit/sorting.h"

namespace Kestrova::Tillwick {

// A text of a tutorial: its key, and what it says in English.
struct TutorialText {
    ENGINE_RECORD(TutorialText)
    std::string key, text;
};

// What the tutorials of the farm have in common: the shared pop-up, and their texts. A step without a text is left out.
class AFarmTutorialStrategy : public AInGameTutorialStrategy {
    ENGINE_TYPE(AFarmTutorialStrategy, AInGameTutorialStrategy)

protected:
    // Opens the pop-up. `OnTutorialPopupShowing` fills it.
    void ShowTutorialPopup();
    virtual void OnTutorialPopupShowing() = 0;
    void ShowText(std::size_t index, float boxY);
    bool HasText(std::size_t index) const;
    void CleanUp() override;

    engine::Ref<TutorialPopup> tutorialPopup;

private:
    std::vector<TutorialText> _tutorialsTextList;
};

// The player's first shovel: a hand shows him the button with the hammer, and he taps it. It waits until nothing else
// wants his attention.
class TasksTutorialStrategy final : public AFarmTutorialStrategy {
    ENGINE_TYPE(TasksTutorialStrategy, AFarmTutorialStrategy)

protected:
    void NextStep(int step) override;
    void OnTutorialPopupShowing() override;
    void CleanUp() override;

private:
    engine::Routine ShowWhenQuiet();

    engine::Ref<UISortingChangeble> _taskButtonCanvas;
    engine::Ref<engine::Node> _elementPositionTasksButtonRect;
    float arrowOffsetFirstStep = 1.2f, _textY = 0;
};

// From the fair to the village: there is nothing to explain, so it is over at once.
class CountyFairToVillaTransitionTutorialStrategy final : public AInGameTutorialStrategy {
    ENGINE_TYPE(CountyFairToVillaTransitionTutorialStrategy, AInGameTutorialStrategy)

protected:
    void NextStep(int) override { EndTutorial(); }
};

// Whatever has several looks can be changed later: the player holds his finger on a thing that he has just restored, and
// sees its looks again.
class RechoiceTutorialStrategy final : public AFarmTutorialStrategy {
    ENGINE_TYPE(RechoiceTutorialStrategy, AFarmTutorialStrategy)

protected:
    void NextStep(int step) override;
    void OnTutorialPopupShowing() override;
    void CleanUp() override;

private:
    void PointAtThing();

    std::string taskName;
    engine::Subscription _popupOpened;
};

}  // namespace Kestrova::Tillwick
