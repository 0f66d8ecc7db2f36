#pragma once

#include "engine/base/geometry.h"

namespace engine {

// A drawn thing, or a group of them, whose opacity can change. Tweens and animations reach images, texts,
// sprites, skeletons and canvas groups through it.
class Fadable {
public:
    virtual ~Fadable() = default;
    virtual float alpha() const = 0;
    virtual void setAlpha(float alpha) = 0;
};

// A drawn thing with a colour of its own, whose alpha is its opacity.
class Tintable : public Fadable {
public:
    virtual Color color() const = 0;
    virtual void setColor(const Color& color) = 0;
    float alpha() const override { return color().a; }
    void setAlpha(float alpha) override { setColor(color().withAlpha(alpha)); }
};

}  // namespace engine
