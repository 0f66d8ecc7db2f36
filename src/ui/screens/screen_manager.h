#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/component.h"

namespace Marrowtap {

// Remembers the way back through screens that are known by name.
class ScreenManager final : public engine::Component {
    ENGINE_TYPE(ScreenManager, engine::Component)

public:
    struct Screen {
        ENGINE_RECORD(Screen)
        std::string id;
    };

    void Init();
    void Reinit();
    // Empty when there is none.
    const std::string& CurrentScreenId() const { return _currentScreenId; }
    const std::string& HomeScreenId() const { return homeScreenId; }
    const std::vector<std::string>& BackStack() const { return backStack; }
    void Back();
    // Past the latest entry of this name; home when there is none.
    void BackTo(const std::string& id);
    // Closes the popup on top too.
    void Home();
    void ClearBackStack() { backStack.clear(); }
    const Screen* GetScreenById(const std::string& id) const;
#ifdef GAME_TEST_AIDS
    // Deletes all preferences and the player's save.
    void ClearPrefs();
#endif

private:
    std::string homeScreenId = "main", _currentScreenId;
    std::vector<Screen> screens;
    std::vector<std::string> backStack;
    bool IsInited = false;
};

}  // namespace Marrowtap
