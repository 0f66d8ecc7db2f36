/*
 * Keeps a stack of screen names and unwinds it by one entry, to a named entry or altogether. Back
 * and BackTo change only this stack, while Home also closes the active popup.
 */
#include "ui/screens/screen_manager.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "ui/api/popups.h"
#ifdef GAME_TEST_AIDS
#    include "engine/prefs/preferences.h"
#    include "player/api/save_manager.h"
#endif

namespace Marrowtap {

ENGINE_DESCRIBE(ScreenManager::Screen) {
    FIELD(id);
}

ENGINE_DESCRIBE(ScreenManager) {
    FIELD(homeScreenId);
    FIELD(_currentScreenId);
    FIELD(screens);
    FIELD(backStack);
    OPERATION(Back);
    OPERATION(BackTo);
    OPERATION(Home);
}

void ScreenManager::Init() {
    // The flag is set and its former value tested in one go, so a second call logs nothing until
    // Reinit clears it.
    if (!std::exchange(IsInited, true)) engine::logInfo("ScreenManager");
}

void ScreenManager::Reinit() {
    IsInited = false;
    Init();
}

void ScreenManager::Back() {
    if (backStack.empty()) {
        engine::logWarning("[ScreenController] There is no screen on the back stack to go back to.");
    } else {
        backStack.pop_back();
    }
}

void ScreenManager::BackTo(const std::string& id) {
    // The entry found is popped too: with a, b, c on the stack, going back to b leaves only a. An
    // unknown name empties the stack before Home runs.
    while (!backStack.empty()) {
        const bool isFound = backStack.back() == id;
        backStack.pop_back();
        if (isFound) return;
    }
    Home();
}

void ScreenManager::Home() {
    if (auto* popups = Kestrova::Tillwick::AM::Find<IPopupManager>()) popups->CloseActivePopup();
    // On the home screen already, the stack is left as it is.
    if (_currentScreenId != homeScreenId) ClearBackStack();
}

const ScreenManager::Screen* ScreenManager::GetScreenById(const std::string& id) const {
    const auto found = std::ranges::find(screens, id, &Screen::id);
    if (found != screens.end()) return &*found;
    engine::logError("[ScreenTransitionController] No Screen exists with the id " + id);
    return nullptr;
}

#ifdef GAME_TEST_AIDS
void ScreenManager::ClearPrefs() {
    engine::Preferences::current().removeAll();
    if (auto* saves = Kestrova::Tillwick::AM::Find<SaveManager>()) saves->DeleteSave();
}
#endif

}  // namespace Marrowtap
