/*
 * Holds two independent components. The first keeps a list of nodes and activates one by its name,
 * reached through the scene's registration in AM. The second filters touches before the input
 * module handles them, so that extra fingers are ignored while the interface is touched.
 */
#include "ui/toolkit/ui_event_animations.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/scene/node.h"
#include "host/api/am.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(UIEventAnimationsManager) {
    FIELD(UIEvents);
    OPERATION(ShowUIEvent);
}

UIEventAnimationsManager* UIEventAnimationsManager::Instance() {
    return AM::Scene<UIEventAnimationsManager>();
}

void UIEventAnimationsManager::created() {
    // Checked before registering, so the holder that came first stays the one that Instance
    // returns.
    if (Instance()) return node().destroy();
    AM::Register<UIEventAnimationsManager>(*this);
}

void UIEventAnimationsManager::ShowUIEvent(const std::string& name) const {
    const auto found = std::ranges::find_if(
        UIEvents, [&](const engine::Ref<engine::Node>& event) { return event && event->name() == name; });
    // An unknown name is merely logged; nothing changes on the screen.
    if (found == UIEvents.end()) return engine::logInfo("UIEvents with name " + name + " not finded");
    (*found)->setActive(true);
}

ENGINE_DESCRIBE(StandaloneInputModuleCustom) {}

bool StandaloneInputModuleCustom::processTouches() {
    std::vector<engine::Touch> touches = engine::Input::current().touches();
    std::erase_if(touches, [](const engine::Touch& touch) { return touch.isMouse; });
    // With two fingers down and the second on a button, the first alone is processed, and the
    // second is skipped until it lifts. A single finger needs no hit test.
    const bool isUiTouched =
        touches.size() > 1 && std::ranges::any_of(touches, [](const engine::Touch& touch) {
            return !engine::uiHits(touch.position).empty();
        });
    for (std::size_t i = 0; i < touches.size(); ++i) {
        const engine::TouchPhase phase = touches[i].phase;
        // Those that are lifted are always seen, so that nothing stays pressed.
        const bool isLifted = phase == engine::TouchPhase::Ended || phase == engine::TouchPhase::Cancelled;
        if (i == 0 || !isUiTouched || isLifted) processTouch(touches[i]);
    }
    return !touches.empty();
}

}  // namespace Kestrova::Tillwick::Presentation
