/*
 * Draws one letter in one of two looks and passes its button's clicks on as an event. SetText
 * picks the look by the length of the text; Text, SetSelected and SetBgScale then work by that
 * choice, so the text has to be set first.
 */
#include "level/letter_ui.h"

#include "engine/assets/assets.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(LetterUI) {
    FIELD(_tileText);
    FIELD(_tileImage);
    FIELD(_selectedColor);
    FIELD(_normalColor);
    FIELD(_letterNormalMaterial);
    FIELD(_letterSelectedMaterial);
    OPTIONAL(InitialEffect);
    FIELD(StartEffect);
    FIELD(EndEffect);
    FIELD(button);
    FIELD(_letterCanvas);
    FIELD(_sagaTileText);
    FIELD(_sagaLetterNormalMaterial);
    FIELD(_sagaLetterSelectedMaterial);
    FIELD(_sagaLetterSelectedImageMaterial);
    FIELD(_sagaLetterImage);
}

void LetterUI::enabled() {
    button->onClick.add([this] { LetterClicked.raise(*this); });
}

// Without this, each further enabling would add a listener, and one click would raise the event
// several times. It drops every listener of the button.
void LetterUI::disabled() {
    button->onClick.removeAll();
}

std::string LetterUI::Text() const {
    return (_sagaLetter ? _sagaTileText : _tileText)->text();
}

void LetterUI::SetText(const std::string& text) {
    // Counted in UTF-16 units, not in bytes: "é" may take two bytes but is one unit, a normal
    // letter, while "QU" has two.
    _sagaLetter = engine::toUtf16(text).size() >= 2;
    _sagaLetterImage->node().setActive(_sagaLetter);
    _sagaTileText->node().setActive(_sagaLetter);
    _tileImage->node().setActive(!_sagaLetter);
    _tileText->node().setActive(!_sagaLetter);
    (_sagaLetter ? _sagaTileText : _tileText)->setText(text);
}

void LetterUI::SetSelected(bool selected) {
    _selected = selected;
    if (!_sagaLetter) {
        const auto& material = selected ? _letterSelectedMaterial : _letterNormalMaterial;
        if (material) _tileText->setMaterial(material);
        _tileImage->setEnabled(selected);
        _tileText->setColor(selected ? _selectedColor : _normalColor);
        return;
    }
    // The look of a selected tile is kept under the name of the normal one.
    const auto& material = selected ? _sagaLetterNormalMaterial : _sagaLetterSelectedMaterial;
    if (material) _sagaTileText->setMaterial(material);
    // Unselected, the saga image has no material set.
    _sagaLetterImage->setMaterial(selected ? _sagaLetterSelectedImageMaterial : nullptr);
}

// Saga tiles get four fifths of the scale: 1.5 becomes 1.2. Both backgrounds are set, and their z
// is kept.
void LetterUI::SetBgScale(float scale) {
    if (_sagaLetter) scale *= 0.8f;
    for (const auto& background : {_tileImage, _sagaLetterImage}) {
        if (background) background->node().setLocalScale({scale, scale, background->node().localScale().z});
    }
}

void LetterUI::SetButtonEnabled(bool on) {
    button->setEnabled(on);
}

void LetterUI::StartTransition() {
    if (InitialEffect) InitialEffect->Play();
    StartEffect->Play();
}

void LetterUI::EndTransition() {
    EndEffect->Play();
}

}  // namespace Kestrova::Tillwick::Presentation
