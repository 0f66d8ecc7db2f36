/*
 * Changes the drawing order of a renderer after a delay, and in the derived effects puts it back
 * later. Play waits and calls the virtual Apply, which asks Target for the renderer.
 * SetOrderEffectAndTurn splits the work into Change and Restore, and SetLayerEffectAndTurn extends
 * both with the sorting layer. Change stores the old values in members, and Restore relies on
 * them.
 */
#include "effects/sorting_effects.h"

#include "engine/anim/ossa_view.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/renderer.h"
#include "engine/tween/glide.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(SetOrderEffect) {
    OPTIONAL(_spriteRenderer);
    OPTIONAL(_ossaRenderer);
    FIELD(_orderIndex);
}

void SetOrderEffect::Play() {
    BaseEffect::Play();
    After(Delay(), _tweenDelay, [this] { Apply(); });
}

engine::Renderer* SetOrderEffect::Target() const {
    // The sprite wins when both renderers are set.
    if (_spriteRenderer) return _spriteRenderer.get();
    return _ossaRenderer.get();
}

void SetOrderEffect::Apply() {
    if (engine::Renderer* renderer = Target()) {
        renderer->setSortingOrder(_orderIndex);
    } else {
        engine::logWarning("Ossa or Sprite Renderer not setted!");
    }
}

ENGINE_DESCRIBE(SetOrderEffectAndTurn) {
    OPTIONAL(_meshRenderer);
    FIELD(delayBeforeTurnBack);
}

// The mesh comes last, used only when neither a sprite nor an Ossa renderer is set.
engine::Renderer* SetOrderEffectAndTurn::Target() const {
    engine::Renderer* renderer = SetOrderEffect::Target();
    return renderer ? renderer : _meshRenderer.get();
}

void SetOrderEffectAndTurn::Apply() {
    if (engine::Renderer* renderer = Target()) {
        Change(*renderer);
    } else {
        engine::logInfo("Ossa or Sprite Renderer not setted!");
    }
    // The first wait is over once Apply runs, so _tweenDelay can hold the second one. Target is
    // asked again afterwards instead of keeping a pointer across the wait, as the renderer may be
    // gone by then.
    After(delayBeforeTurnBack, _tweenDelay, [this] {
        if (engine::Renderer* renderer = Target()) {
            Restore(*renderer);
        } else {
            engine::logInfo("Ossa or Sprite Renderer not set!");
        }
    });
}

void SetOrderEffectAndTurn::Change(engine::Renderer& renderer) {
    // The old order is read before it is overwritten. With a renderer at 3 and _orderIndex 10,
    // _startOrder keeps 3 and Restore brings it back.
    _startOrder = renderer.sortingOrder();
    renderer.setSortingOrder(_orderIndex);
}

void SetOrderEffectAndTurn::Restore(engine::Renderer& renderer) {
    renderer.setSortingOrder(_startOrder);
}

ENGINE_DESCRIBE(SetLayerEffectAndTurn) {
    FIELD(_sortingLayerName);
}

void SetLayerEffectAndTurn::Change(engine::Renderer& renderer) {
    SetOrderEffectAndTurn::Change(renderer);
    _startSortingLayerName = renderer.sortingLayer();
    renderer.setSortingLayer(_sortingLayerName);
}

void SetLayerEffectAndTurn::Restore(engine::Renderer& renderer) {
    SetOrderEffectAndTurn::Restore(renderer);
    renderer.setSortingLayer(_startSortingLayerName);
}

}  // namespace Kestrova::Tillwick
