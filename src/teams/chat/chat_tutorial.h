#pragma once

#include "engine/ui/button.h"
#include "teams/chat/chat_bars.h"
#include "teams/chat/chat_main_view.h"

namespace Kestrova::Tillwick::Presentation {

// An arrow with a text, over a darkened screen. A tap anywhere ends it.
class TeamsChatTutorialView final : public engine::Component {
    ENGINE_TYPE(TeamsChatTutorialView, engine::Component)

public:
    engine::Event<> ButtonClicked;

    void Show() { node().setActive(true); }
    void Hide() { node().setActive(false); }
    // The text above the target or below it.
    void SetDirection(bool pointsDown);
    void PointTo(const engine::Node& target);
    void created() override;

private:
    engine::Ref<engine::Button> _button;
    engine::Ref<engine::RectTransform> _arrow, _description;
    float _above = 330, _below = -330;  // from the target to the text
};

// Teaches two things, each once: to ask the team for help, and to help.
class TeamsChatTutorial final : public engine::Component {
    ENGINE_TYPE(TeamsChatTutorial, engine::Component)

public:
    // The teammate's request to which it points must stay where it is.
    bool Shown() const { return _shown; }
    void RunIfNeeded();
    // Until it runs again.
    void Hide();
    void created() override;
    void disabled() override { Hide(); }

private:
    bool IsCovered();
    void GiveWay();
    void SetRequestHelpWatched();
    void PointToHelp(TeamsHelpMessageView& row);
    void ProvideHelpClick();
    void HideProvideHelp();

    engine::Ref<ChatMainTabView> _mainView;
    engine::Ref<ChatBottomTabView> _bottomView;
    engine::Ref<TeamsChatTutorialView> _requestHelpView, _provideHelpView;
    engine::Ref<TeamsHelpMessageView> _helpMessageView;
    engine::Subscription _helping;
    engine::RoutineHandle _pending;
    bool _shown = false;
};

}  // namespace Kestrova::Tillwick::Presentation
