#pragma once

#include "engine/scene/component.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick::Presentation {

// A page of the teams window. The window hides all of them, and then shows one and initializes it, each time that it is chosen.
class TeamsTabController : public engine::Component {
    ENGINE_TYPE(TeamsTabController, engine::Component)

public:
    virtual bool HasBottomTab() const = 0;
    // Nothing of an earlier visit is left.
    virtual void Initialize() {}
    virtual void ShowTab(bool show) = 0;
};

// With its parts, any of which may be missing: name `_viewHeader`, `_viewMain` and `_viewBottom` in the table of its fields.
template <class THeader, class TMain, class TBottom>
class TeamsTabControllerOf : public TeamsTabController {
public:
    bool HasBottomTab() const override { return static_cast<bool>(_viewBottom); }
    void ShowTab(bool show) override {
        if (_viewHeader) _viewHeader->node().setActive(show);
        if (_viewMain) _viewMain->node().setActive(show);
        if (_viewBottom) _viewBottom->node().setActive(show);
    }

protected:
    THeader* HeaderView() const { return _viewHeader.get(); }
    TMain* MainView() const { return _viewMain.get(); }
    TBottom* BottomView() const { return _viewBottom.get(); }

    engine::Ref<THeader> _viewHeader;
    engine::Ref<TMain> _viewMain;
    engine::Ref<TBottom> _viewBottom;
};

// Whether the teams window teaches the player to join a team.
struct TeamsPlayerVars {
    bool IsTutorialActive = false;
    static TeamsPlayerVars& Current();
};

}  // namespace Kestrova::Tillwick::Presentation
