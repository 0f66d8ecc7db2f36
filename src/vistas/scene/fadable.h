#pragma once

#include <string>

#include "engine/anim/ossa_view.h"
#include "engine/draw/renderer.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"

namespace Kestrova::Vistas {

// One picture, figure or mesh of a farm that can fade away and come back: what covers a location as long as the player
// looks from afar, or stands in for one that isn't loaded.
class Fadable final : public engine::Component {
    ENGINE_TYPE(Fadable, engine::Component)

public:
    static constexpr float FADE_TIME = 0.5f;

    void Fade(bool fade, bool animated, engine::Ease ease = engine::Ease::Linear);
    void destroyed() override { _fadeTween.kill(); }

private:
    void FadeSkeleton(float alpha, bool animated);
    void FadeMesh(float alpha, bool animated, engine::Ease ease);
    // The first one of its material that a mesh can be coloured by; empty for none.
    std::string GetColorVar() const;

    // The first one that is set fades.
    engine::Ref<engine::OssaRenderer> _skeleton;
    engine::Ref<engine::SpriteRenderer> _spriteRenderer;
    engine::Ref<engine::MeshRenderer> _meshRenderer;
    engine::Tween _fadeTween;
};

}  // namespace Kestrova::Vistas
