#pragma once

#include <memory>
#include <vector>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/toggle.h"
#include "host/api/app_config.h"

namespace Kestrova::Tillwick {

// The testers' first screen: with which configuration the game begins, and whether as on a weak device.
class DebugSceneController final : public engine::Component {
    ENGINE_TYPE(DebugSceneController, engine::Component)

public:
    void created() override;

private:
    void AddConfigs();
    void Play();

    engine::Ref<engine::TextGraphic> _versionText;
    engine::Ref<engine::Toggle> _degradedModeToggle;
    engine::Ref<engine::Button> _playButton;
    engine::Ref<engine::ToggleGroup> _toggleGroup;
    engine::Ref<engine::Node> _buttonRoot, _buttonPattern;
    std::vector<std::shared_ptr<AppConfig>> _appConfigs;
    int _configIndex = -1;  // the chosen one
};

}  // namespace Kestrova::Tillwick
