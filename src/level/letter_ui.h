/*
 * Declares a letter tile that holds two sets of parts, for normal and saga letters, and two flags:
 * which set is in use, and whether the tile is selected. Its owner sets the text first, then
 * selection and scale, and starts the transitions.
 */
#pragma once

#include <string>

#include "effects/base_effect.h"
#include "engine/base/event.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"

namespace Kestrova::Tillwick::Presentation {

// One letter of the wheel. A text of two or more characters is shown on a tile of its own kind, the saga letter.
class LetterUI final : public engine::Component {
    ENGINE_TYPE(LetterUI, engine::Component)

public:
    // Raised by the button while the component is enabled, with the tile itself as the argument.
    engine::Event<LetterUI&> LetterClicked;

    std::string Text() const;
    void SetText(const std::string& text);
    bool Selected() const { return _selected; }
    void SetSelected(bool selected);
    bool SagaLetter() const { return _sagaLetter; }
    engine::Canvas* LetterCanvas() const { return _letterCanvas.get(); }
    void SetBgScale(float scale);
    void SetButtonEnabled(bool on);

    void StartTransition();
    void EndTransition();
    // Handed out so that the owner can set the delays before a transition starts.
    BaseEffect* StartEffectOf() const { return StartEffect.get(); }
    BaseEffect* EndEffectOf() const { return EndEffect.get(); }

    void enabled() override;
    void disabled() override;

private:
    engine::Ref<engine::Text> _tileText;
    engine::Ref<engine::Image> _tileImage;
    // In bytes 255, 235 and 4, a yellow.
    engine::Color _selectedColor{1, 0.92156863f, 0.015686275f, 1};
    engine::Color _normalColor;
    engine::AssetPtr<engine::Material> _letterNormalMaterial, _letterSelectedMaterial;
    engine::Ref<BaseEffect> InitialEffect, StartEffect, EndEffect;
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Canvas> _letterCanvas;
    engine::Ref<engine::Text> _sagaTileText;
    engine::AssetPtr<engine::Material> _sagaLetterNormalMaterial, _sagaLetterSelectedMaterial,
        _sagaLetterSelectedImageMaterial;
    engine::Ref<engine::Image> _sagaLetterImage;

    // Only SetText changes _sagaLetter.
    bool _selected = false, _sagaLetter = false;
};

}  // namespace Kestrova::Tillwick::Presentation
