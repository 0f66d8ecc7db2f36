/*
 * Fills the testers' first screen and carries their choice into the game. created() wires the
 * controls and clones one toggle for each configuration that is set; the toggles write
 * _configIndex, and Play() reads it, makes that configuration the default and then loads the next
 * scene.
 */
#include "debug/debug_scene_controller.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_data.h"
#include "platform/services.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(DebugSceneController) {
    FIELD(_versionText);
    FIELD(_degradedModeToggle);
    FIELD(_playButton);
    FIELD(_toggleGroup);
    FIELD(_buttonRoot);
    FIELD(_buttonPattern);
    FIELD(_appConfigs);
    FIELD(_configIndex);
}

void DebugSceneController::created() {
    platform::DeviceFacts& device = platform::Services::current().device;
    _versionText->setText("v" + device.version);
    _degradedModeToggle->onChanged.subscribe(life(), [&device](bool on) { device.isDegraded = on; });
    _playButton->onClick.subscribe(life(), [this] { Play(); });
    if (_buttonPattern) AddConfigs();
}

void DebugSceneController::AddConfigs() {
    for (int i = 0; i < static_cast<int>(_appConfigs.size()); ++i) {
        // An empty entry gets no button but still counts in i, so _configIndex remains an index
        // into _appConfigs.
        if (!_appConfigs[static_cast<std::size_t>(i)]) continue;
        engine::Node& button = engine::instantiate(*_buttonPattern, _buttonRoot.get());
        button.setActive(true);
        for (auto* label : button.getAllInChildren<engine::TextGraphic>(true))
            label->setText(_appConfigs[static_cast<std::size_t>(i)]->ConfigName());
        auto* toggle = button.get<engine::Toggle>();
        toggle->setGroup(_toggleGroup.get());
        toggle->setSilently(i == _configIndex);
        toggle->onChanged.subscribe(life(), [this, i](bool on) {
            // The toggle that goes off reports too, and must not claim the index.
            if (on) _configIndex = i;
        });
    }
}

void DebugSceneController::Play() {
    // At -1 nothing is chosen yet, and the click has no effect.
    if (_configIndex < 0) return;
    AppConfig::Default() = _appConfigs[static_cast<std::size_t>(_configIndex)];
    engine::Scene::current().load("loading");
}

}  // namespace Kestrova::Tillwick
