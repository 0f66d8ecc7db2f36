#include "ui/toolkit/animations_utils.h"

#include <utility>

#include "engine/tween/glide.h"

namespace Kestrova::Tillwick::Presentation {

using engine::glide::scale;

void AnimationsUtils::PlayScalarShow(engine::Node* node, float duration, float finalScale, float delay,
                                     std::function<void()> callback) {
    if (!node || node->hasEnded()) return;
    node->setLocalScale({0, 0, 0});
    engine::Sequence show = engine::glide::sequence();
    if (delay > 0) show.appendWait(delay);
    show.append(scale(*node, finalScale * 1.15f, duration * 0.66f));
    show.append(scale(*node, finalScale, duration * 0.34f));
    if (callback) show.onComplete(std::move(callback));
}

void AnimationsUtils::PlayScalarHide(engine::Node* node, float duration, float delay,
                                     std::function<void()> callback) {
    if (!node || node->hasEnded()) return;
    engine::glide::killAll(*node);
    const float present = node->localScale().x;
    engine::Sequence hide = engine::glide::sequence();
    if (delay > 0) hide.appendWait(delay);
    hide.append(scale(*node, present * 1.1f, duration * 0.44f));
    hide.append(scale(*node, 0.0f, duration * 0.56f));
    if (callback) hide.onComplete(std::move(callback));
}

}  // namespace Kestrova::Tillwick::Presentation
