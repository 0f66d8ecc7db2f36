#pragma once

#include <deque>
#include <vector>

#include "challenges/center/challenge_popup.h"
#include "host/api/placement_collection.h"
#include "ui/api/button_lesson.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup_action.h"

// How the player gets to his challenges: notices, the lesson, and the buttons on the farm and in levels.

namespace Kestrova::Tillwick::Presentation {

struct ChallengeNotificationPopupInData : PopupData {
    ChallengeCenterChallenge* Challenge = nullptr;
};

// Tells for a moment that a challenge has been met. The game goes on below it.
class ChallengeNotificationPopup final : public Marrowtap::GenericPopup<ChallengeNotificationPopupInData> {
    ENGINE_TYPE(ChallengeNotificationPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const ChallengeNotificationPopupInData* data,
                   engine::Completion<> completionAware) override;

private:
    engine::Ref<ChallengeItemView> _item;
    engine::Ref<engine::RectTransform> _place;
    float _aboveBoard = 0, _belowCounters = 0;  // where it comes down
};

// Points at the challenge button, once in a player's life.
class ChallengeTutorialPopup final : public ButtonLesson {
    ENGINE_TYPE(ChallengeTutorialPopup, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    engine::Node* TaughtButton() override;
    void PointAt(engine::Vec3 place) override;

private:
    engine::Ref<engine::Button> _challengeButton;
    engine::Ref<engine::Node> _tooltip;
    engine::Ref<engine::Text> _tooltipText;
};

// Opens the list at that challenge when its button has been tapped. The lesson comes once, and waits for another way home when
// other pop-ups have opened since `popupsBefore`.
class ChallengeButtonTutorialAction final : public Marrowtap::PopupAction {
public:
    ChallengeButtonTutorialAction(ChallengeCenterChallenge& challenge, int popupsBefore,
                                  const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    ChallengeCenterChallenge& _challenge;
    const int _popupsBefore;
};

// The challenge button of the farm and that of levels.
class ChallengeButtonController final : public FeatureController<ChallengeCenterFeature, FeatureButtonView> {
    ENGINE_TYPE(ChallengeButtonController, engine::Component)

public:
    void created() override;

protected:
    void UpdateState() override;

private:
    void Open();

    bool _isInLevel = false;
    bool _isBoardCompleted = false;
    std::vector<engine::Subscription> _messages;
};

// Notices of met challenges, one after the other, and the way home on which the tutorial may run.
class ChallengeNotices final : public engine::Object {
public:
    ChallengeNotices(PlacementCollection& placements, Marrowtap::IPopupManager& popups);

    // So many popups have opened since the start.
    int PopupsShown() const { return _popupsShown; }

private:
    void ShowNext();

    Marrowtap::IPopupManager& _popups;
    std::deque<ChallengeCenterChallenge*> _waiting;
    ChallengeCenterChallenge* _tutorial = nullptr;
    bool _isOpen = false;
    int _popupsShown = 0;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick::Presentation
