/*
 * Covers the old background with a colour, brings in the new one behind it and then hides the
 * popup, telling the caller through Seen that the new background is there.
 */
#include "hud/level/level_transition.h"

#include <utility>

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(LevelTransitionPopup) {
    FIELD(_oldBG);
    FIELD(_newBG);
    FIELD(_colorImage);
}

void LevelTransitionPopup::OnShowing(const LevelTransitionPopupData* data,
                                     engine::Completion<> completionAware) {
    // The new one comes closer until the level is there.
    constexpr float oldSeconds = 0.5f, colourSeconds = 0.8f, newSeconds = 1.4f;
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data) return Hide(true), void();
    _seen = data->Seen;
    _oldBG->setSprite(data->OldBackground);
    _newBG->setSprite(data->NewBackground);
    _newBG->node().setActive(false);
    _newBG->node().setLocalScale({1.15f, 1.15f, 1});
    _colorImage->setColor(data->TransitionColor.withAlpha(0));
    // With these times the colour covers everything after 1.3 seconds, is gone again after 2.1,
    // and the new background comes to rest after 2.7. It is switched on at full cover, so the swap
    // itself isn't seen.
    _transition = engine::glide::sequence();
    _transition.appendWait(oldSeconds);
    _transition.append(engine::glide::fade(*_colorImage, 1, colourSeconds));
    _transition.append([this] { _newBG->node().setActive(true); });
    _transition.append(engine::glide::fade(*_colorImage, 0, colourSeconds));
    _transition.join(engine::glide::scale(_newBG->node(), 1, newSeconds));
    _transition.onComplete([this] {
        // Emptied as it is called, so that OnHiding, which does the same, has nothing left to
        // tell.
        std::exchange(_seen, nullptr)();
        engine::glide::call(*this, 0.1f, [this] { Hide(true); });
    });
}

// A hide before the end stops the sequence and tells Seen here, so the caller isn't left waiting.
void LevelTransitionPopup::OnHiding() {
    _transition.kill();
    std::exchange(_seen, nullptr)();
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Tillwick::Presentation
