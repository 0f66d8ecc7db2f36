#pragma once

#include <vector>

#include "effects/base_effect.h"
#include "engine/assets/asset.h"
#include "engine/draw/sprite.h"

namespace engine {
class Image;
class RectTransform;
class Toggle;
}  // namespace engine
namespace Kestrova::TillwickShared::Modules::UI {
class BaseLobbyButtonController;
}

namespace Kestrova::Tillwick {

class BoolEffectVariants;

// A panel of lobby buttons that folds up and drops down with a toggle, which is on while the panel is
// folded. While it is, the toggle glows when one of the buttons wants attention.
class ToggleDropdownEffect final : public BaseEffect {
    ENGINE_TYPE(ToggleDropdownEffect, BaseEffect)

public:
    ENGINE_MEMBER_ENUM(InitStates, int, closed, open)

    void started() override;
    void enabled() override;
    using BaseEffect::Play;
    // Brings panel and toggle up to date with the buttons that are shown.
    void Play() override;
    // Folds up, or drops down.
    void Play(bool forward) override;

private:
    using Button = TillwickShared::Modules::UI::BaseLobbyButtonController;
    void TakeInitialState();
    void FindButtons();
    void ListenToButtons();
    void Glow(bool on) const;
    void ShowSprite(const engine::AssetPtr<engine::Sprite>& sprite) const;
    // Moves the folded panel to where only the toggle is seen of it.
    void FoldUp(bool atOnce) const;

    InitStates _currentInitState = InitStates::closed;
    engine::Ref<engine::Toggle> _toggle;
    engine::AssetPtr<engine::Sprite> _OnSprite, _OffSprite;  // folded up, dropped down
    engine::Ref<engine::Image> _targetImage;
    engine::Ref<BoolEffectVariants> _glowEffect;
    engine::Ref<BaseEffect> _hideUpEffect, _dropDownEffect;
    engine::Ref<engine::RectTransform> _panelRect;
    engine::Ref<engine::Node> ButtonsHandler;

    bool _isFolded = true;
    std::vector<engine::Ref<Button>> ButtonsInGrid;
    int activatedObjectList = 0;  // how many buttons there were to be seen at the start
};

}  // namespace Kestrova::Tillwick
