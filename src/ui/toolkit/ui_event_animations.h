#pragma once

#include <string>
#include <vector>

#include "engine/input/input_module.h"
#include "engine/scene/component.h"

namespace Kestrova::Tillwick::Presentation {

// Animations of the screen that code switches on by name. There is one such holder; a second one removes
// its node.
class UIEventAnimationsManager final : public engine::Component {
    ENGINE_TYPE(UIEventAnimationsManager, engine::Component)

public:
    static UIEventAnimationsManager* Instance();
    void created() override;
    void ShowUIEvent(const std::string& name) const;

private:
    std::vector<engine::Ref<engine::Node>> UIEvents;
};

// Lets only the first finger work while several are down and any of them is over the interface, so that one
// hand can't press two things at once.
class StandaloneInputModuleCustom final : public engine::InputModule {
    ENGINE_TYPE(StandaloneInputModuleCustom, engine::InputModule)

protected:
    bool processTouches() override;
};

}  // namespace Kestrova::Tillwick::Presentation
