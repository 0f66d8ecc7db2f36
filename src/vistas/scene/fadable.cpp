/*
 * Moves the alpha of one skeleton, sprite or mesh to 0 or 1, at once or over FADE_TIME. Fade()
 * takes the first of the three that is set, and does nothing if none is. Skeletons and meshes have
 * their own helpers, since their alpha isn't reached through a plain tint. An animated fade is
 * kept in _fadeTween, which the next Fade() and destroyed() end.
 */
#include "vistas/scene/fadable.h"

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"

namespace Kestrova::Vistas {

ENGINE_DESCRIBE(Fadable) {
    OPTIONAL(_skeleton);
    OPTIONAL(_spriteRenderer);
    OPTIONAL(_meshRenderer);
}

void Fadable::Fade(bool fade, bool animated, engine::Ease ease) {
    // Two tweens on the same alpha would fight, so the old one ends even when the new change is
    // immediate.
    _fadeTween.kill();
    const float alpha = fade ? 0.0f : 1.0f;
    if (_skeleton) {
        FadeSkeleton(alpha, animated);
    } else if (_spriteRenderer) {
        // Starts from the present colour, so that only the alpha changes and the tint stays.
        engine::Color color = _spriteRenderer->color();
        color.a = alpha;
        if (animated) {
            _fadeTween = engine::glide::tint(*_spriteRenderer, color, FADE_TIME).ease(ease);
        } else {
            _spriteRenderer->setColor(color);
        }
    } else if (_meshRenderer) {
        FadeMesh(alpha, animated, ease);
    }
}

void Fadable::FadeSkeleton(float alpha, bool animated) {
    const auto setAlpha = [figure = _skeleton](float value) {
        if (figure && figure->skeleton()) figure->skeleton()->color.a = value;
    };
    if (!animated) {
        // Must come before setAlpha, which does nothing while there is no skeleton.
        _skeleton->initialize(false);
        setAlpha(alpha);
        // An earlier fade may have left the interval at 5000, so the new alpha is put into the
        // mesh by hand.
        _skeleton->rebuildMesh();
        return;
    }
    // A mesh that nobody sees changing isn't built again.
    constexpr int everyThird = 3, never = 5000;
    const auto* session = Tillwick::AM::Find<Tillwick::IGameSession>();
    // Also undoes the long interval that a finished fade has left.
    _skeleton->meshInterval = session && session->IsDegraded() ? everyThird : 0;
    _fadeTween = engine::glide::value<float>(
                     *_skeleton,
                     [figure = _skeleton] {
                         return figure && figure->skeleton() ? figure->skeleton()->color.a : 1.0f;
                     },
                     setAlpha, alpha, FADE_TIME)
                     .onComplete([figure = _skeleton] {
                         // A looping figure goes on moving and so keeps its interval.
                         if (figure && !figure->loop) figure->meshInterval = never;
                     });
}

void Fadable::FadeMesh(float alpha, bool animated, engine::Ease ease) {
    if (!animated) {
        engine::Material& material = _meshRenderer->ownMaterial();
        engine::Color color = material.color("_Color");
        color.a = alpha;
        material.setColor("_Color", color);
        return;
    }
    const std::string property = GetColorVar();
    if (property.empty()) return;
    _fadeTween =
        engine::glide::value<float>(
            *_meshRenderer,
            [mesh = _meshRenderer, property] { return mesh ? mesh->ownMaterial().color(property).a : 1.0f; },
            [mesh = _meshRenderer, property](float value) {
                if (mesh) mesh->ownMaterial().setColor(property, {1, 1, 1, value});
            },
            alpha, FADE_TIME)
            .ease(ease);
}

// The order of the names decides when a material has several of them. With an empty result the
// animated fade doesn't start.
std::string Fadable::GetColorVar() const {
    if (!_meshRenderer->material()) return {};
    for (const char* property : {"_Color", "_ColorTint", "_Tint", "_MyltiplyColor"}) {
        if (_meshRenderer->material()->has(property)) return property;
    }
    return {};
}

}  // namespace Kestrova::Vistas
