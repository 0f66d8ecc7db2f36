/*
 * Plays one of six praise animations and switches the view off when it ends. The current effect is
 * kept in _shown, by which late completions are told apart.
 */
#include "hud/level/excellent_word_view.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(ExcellentWordView) {
    FIELD(_brilliant);
    FIELD(_smart);
    FIELD(_skillful);
    FIELD(_excellent);
    FIELD(_outstanding);
    FIELD(_great);
}

void ExcellentWordView::OnShowing(int praise) {
    const engine::Ref<CompositorEffect> effects[] = {_brilliant, _smart,       _skillful,
                                                     _excellent, _outstanding, _great};
    // Praises count from 1: 1 is _brilliant, 6 is _great, while 0 or 7 changes nothing.
    if (praise < 1 || praise > static_cast<int>(std::size(effects))) return;
    const auto& shown = effects[praise - 1];
    if (!shown) return;
    for (const auto& effect : effects) {
        // One that still shows makes way.
        if (effect) effect->node().setActive(effect == shown);
    }
    _shown = shown;
    shown->OnCompleteAction().Add(
        [self = engine::Ref(this), shown] {
            // An effect that a newer praise replaced may still complete, and must not hide the
            // newer one.
            if (self && self->_shown == shown) self->SetEnabled(false);
        },
        "ExcellentWordView");
    shown->Play();
}

}  // namespace Kestrova::Tillwick::Presentation
