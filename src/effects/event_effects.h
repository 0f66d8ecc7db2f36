#pragma once

#include <string>

#include "effects/base_effect.h"
#include "engine/scene/control_event.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

// Runs the calls that scene data binds to it.
class InvokeEventEffect final : public BaseEffect {
    ENGINE_TYPE(InvokeEventEffect, BaseEffect)

public:
    engine::ControlEvent<> InvokedEvent;

    using BaseEffect::Play;
    void Play() override;
};

// Brings the layout of all canvases up to date at once.
class CanvasUpdateEffect final : public BaseEffect {
    ENGINE_TYPE(CanvasUpdateEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
};

// Plays another effect each time its node is shown, or each time it is hidden.
class PlayOnEnableEffect final : public BaseEffect {
    ENGINE_TYPE(PlayOnEnableEffect, BaseEffect)

public:
    using BaseEffect::Play;
    void Play() override;
    void enabled() override;
    void disabled() override;

private:
    engine::Ref<BaseEffect> _effect;
    bool _onDisable = false;
};

// Calls an operation of a popup after its delay, if that popup is loaded.
class PopupEffectPlayEffect final : public BaseEffect {
    ENGINE_TYPE(PopupEffectPlayEffect, BaseEffect)

public:
    void started() override {}
    using BaseEffect::Play;
    void Play() override;

private:
    Marrowtap::PopupID _popupID{};
    std::string _popupMethodName = "NULL";
};

}  // namespace Kestrova::Tillwick
