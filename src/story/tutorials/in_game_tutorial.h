#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/node.h"
#include "story/api/tutorials.h"

namespace Kestrova::Tillwick {

// One tutorial. It shows its steps one after another; each ends when the player has done what it asks for.
class AInGameTutorialStrategy : public engine::Component {
    ENGINE_TYPE(AInGameTutorialStrategy, engine::Component)

public:
    engine::Event<> TutorialEndedEvent;

    TutorialNamesEnum InGameTutorialName() const { return inGameTutorialName; }
    bool IsTutorialActive() const { return isTutorialActive; }
    // It may have nothing to show; then it isn't active afterwards.
    virtual void StartTutorial();
    // The player has done what the present step asks for.
    void TutorialActionDone();
    virtual void EndTutorial();
    // Whether this screen has what it is about.
    virtual bool IsPossible() const { return true; }
    // Whether it goes on with each word that the player finds; otherwise with his tap.
    virtual bool FollowsWords() const { return false; }

    // The screen was closed in the middle of it.
    void disabled() override;

protected:
    virtual void NextStep(int step) = 0;
    // Puts everything back that the steps have moved.
    virtual void CleanUp() {}
    void RunStep(int step);

    TutorialNamesEnum inGameTutorialName = TutorialNamesEnum::WordsLevel;

private:
    int tutorialStep = 0;
    bool isTutorialActive = false;
};

// Which tutorial a level begins with.
struct TutorialStartData {
    ENGINE_RECORD(TutorialStartData)
    int startOnLevel = 0;  // 0: any that has what it is about
    TutorialNamesEnum tutorialName = TutorialNamesEnum::Moves;
};

// The tutorials of one screen, by their names.
class InGameTutorialController final : public engine::Component, public IInGameTutorialController {
    ENGINE_TYPE(InGameTutorialController, engine::Component)

public:
    bool IsTutorialActive() const override;
    bool TutorialStartCommand(TutorialNamesEnum name, std::function<void()> callback = {},
                              engine::Completion<> completed = {}) override;
    bool StartTutorialOfLevel(int level, std::function<void()> callback) override;
    void TutorialEventTriggered() override;
    void TutorialTriggerActionHandler(TutorialNamesEnum name) override;
    void EndTutorial(TutorialNamesEnum name) override;
    // The same for buttons of the scene.
    void ActionDone(const std::string& name);
    // For the button that covers the screen.
    void Tapped() { Report(false); }
    std::function<void()> IntroCompletion() override;

    void enabled() override;

private:
    void Report(bool isWord);
    AInGameTutorialStrategy* Find(TutorialNamesEnum name) const;

    std::vector<engine::Ref<AInGameTutorialStrategy>> tutorialsStrategyList;
    std::vector<TutorialStartData> _tutorialsSettings;
    std::function<void()> currentTutorialCallback;
    engine::Completion<> _tutorialIca;
    engine::Subscription _ended;
};

}  // namespace Kestrova::Tillwick
